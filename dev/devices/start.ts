/*
 * Starts a device of the kind given on the command line, and an authoring tool with an example,
 * then prints where to find them. The device comes first, because the example's address is made
 * from its address and the tool's port.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { projectFolder } from '../../scripts/tools.js';
import { playAddress, startAuthoringTool } from '../authoring-tool/authoring-tool';
import { dataFolders, type DeviceKind, startDevice } from './device';

const [kind = '', givenFolder] = process.argv.slice(2);
// A missing kind is the empty string and ends here too. Inherited names such as "toString" don't
// pass.
if (!Object.hasOwn(dataFolders, kind)) {
  console.error(`npm run device -- <${Object.keys(dataFolders).join('|')}> [folder]`);
  process.exit(1);
}

/**
 * Without a given folder, each run begins with an empty disk.
 */
const folder = resolve(givenFolder ?? mkdtempSync(join(tmpdir(), 'korvel-device-')));
const device = await startDevice(kind as DeviceKind, folder, {
  // Always the same, since the browser keeps the player's databases by its origin. "npm start" takes lower ones.
  port: 4500 + Object.keys(dataFolders).indexOf(kind),
  onCall: (call) => console.log(JSON.stringify(call).slice(0, 200)),
});
const tool = await startAuthoringTool(join(projectFolder, 'dev', 'examples', 'planetarium'));
console.log(
  `  Player:  ${device.address} (asks the maker's cloud, whose accounts nobody here has)`,
);
console.log(`  Example: ${playAddress(device.address, tool.port)}`);
console.log(`  Disk:    ${folder}`);
