import { createServer } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { projectFolder, start } from '../scripts/tools.js';
import { playAddress, startAuthoringTool } from './authoring-tool/authoring-tool';

const example = join(projectFolder, 'dev', 'examples', 'planetarium');
const tool = await startAuthoringTool(example, await freePort(8000));
const port = await freePort(4200);
const player = start('ng', ['serve', '--port', String(port)]);

// The player's own address alone would play nothing.
createInterface({ input: player.stdout }).on('line', (line) => {
  const address = playAddress(`http://localhost:${port}/`, tool.port);
  console.log(line.includes('Local:') ? `  Local: ${address}` : line);
});
player.on('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => player.kill());

/** The first free port from this one on, so that several copies of the project can be served at once. */
function freePort(port: number): Promise<number> {
  return new Promise((resolve) => {
    const server = createServer();
    server.once('error', () => resolve(freePort(port + 1)));
    server.listen(port, 'localhost', () => server.close(() => resolve(port)));
  });
}
