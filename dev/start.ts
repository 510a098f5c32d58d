/*
 * Starts the whole development setup in one process: the authoring tool, the cloud, the order
 * service of the example shop and, as a child process, the Angular server of the player. The cloud
 * comes before the player, because its port is compiled into the player. Ending either the child
 * or this process ends both.
 */
import { createServer } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { start } from '../scripts/tools.js';
import { playAddress, startAuthoringTool } from './authoring-tool/authoring-tool';
import { takeCommands } from './cloud/node/commands';
import { examplesFolder, publishExamples } from './cloud/node/examples';
import { serveCloud } from './cloud/node/served-cloud';
import { demoAccount, staffAccount } from './cloud/services/accounts';
import { orderServiceAddress, orderServicePort } from './examples/shop/order-service';
import { startRestService } from './rest-service/rest-service';

const tool = await startAuthoringTool(join(examplesFolder, 'planetarium'), await freePort(8000));

const cloud = await serveCloud(await freePort(4300));
cloud.keepsRequests = false;
cloud.report = (line) => console.log(`${new Date().toLocaleTimeString()} cloud: ${line}`);
cloud.storage.secondsPerDownload = 4;
takeCommands({ cloud, examples: await publishExamples(cloud) });

// The address of this service is fixed, so the next free port would be of no use: any other number
// than the one asked for means that it is taken.
if ((await freePort(orderServicePort)) === orderServicePort) {
  await startRestService(orderServicePort);
} else {
  console.warn(
    `Port ${orderServicePort} is taken: the shop's orders go to whatever listens there.`,
  );
}

const port = await freePort(4200);
const address = `http://localhost:${port}/`;
/**
 * The cloud may have moved on from port 4300, so the player is told the actual one.
 */
const constant = `KORVEL_CLOUD_PORT=${cloud.port}`;
const player = start('ng', ['serve', '--port', String(port), '--define', constant]);

const welcome = `  Local: ${address}

  Sign in as ${demoAccount.email} with the password "${demoAccount.password}",
  or as ${staffAccount.email} with "${staffAccount.password}" (Examples tab, may switch environments).
  "npm run cloud" in a second terminal steers the cloud.

  The example as the authoring tool plays it: ${playAddress(address, tool.port)}
  The orders of the example shop: ${orderServiceAddress}orders
`;
// The Angular server prints its "Local:" line once it can be reached, so the welcome takes its
// place there.
createInterface({ input: player.stdout }).on('line', (line) => {
  console.log(line.includes('Local:') ? welcome : line);
});
// The code is null when a signal ended the child, which counts as a normal end.
player.on('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => player.kill());

/** The first free port from this one on, so that several copies of the project can be served at once. */
function freePort(port: number): Promise<number> {
  // Tries a port by listening on it: with 8000 and 8001 taken, the result is 8002. The port is let
  // go before the promise resolves, so nothing is reserved, and a caller should listen on it
  // before asking for another from the same number.
  return new Promise((resolve) => {
    const server = createServer();
    server.once('error', () => resolve(freePort(port + 1)));
    server.listen(port, 'localhost', () => server.close(() => resolve(port)));
  });
}
