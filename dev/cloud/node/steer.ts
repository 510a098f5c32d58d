/*
 * Posts the command-line words as a JSON array to a local HTTP endpoint and prints the reply, or
 * lists the commands when the first word is not a known one. Both branches give a boolean that
 * decides the exit code.
 */
import { readFile } from 'node:fs/promises';
import { commands, findCommand, portFile } from './commands';

// What `npm run cloud` runs: it hands its words to the cloud of a running `npm start`.
const words = process.argv.slice(2);
const succeeded = findCommand(words[0]) ? await send() : listCommands();
if (!succeeded) process.exitCode = 1;

async function send(): Promise<boolean> {
  try {
    const address = `http://localhost:${await readFile(portFile, 'utf8')}/command`;
    const response = await fetch(address, { method: 'POST', body: JSON.stringify(words) });
    console.log(await response.text());
    // An error status doesn't throw in fetch, so its text is printed above and the failure is
    // passed on here.
    return response.ok;
  } catch {
    console.error('The cloud is not running. Start it with "npm start" in another terminal.');
    return false;
  }
}

function listCommands(): boolean {
  if (words.length > 0) console.error(`There is no command "${words[0]}".\n`);
  console.log('Steers the cloud of a running "npm start": npm run cloud -- <command>\n');
  for (const { usage, description } of commands) console.log(`  ${usage}\n      ${description}`);
  // Without words the listing counts as success; after an unknown command the process ends with
  // exit code 1.
  return words.length === 0;
}
