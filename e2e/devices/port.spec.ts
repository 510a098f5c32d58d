/*
 * Starts the device script as a process of its own, reads the port from what it prints, and checks
 * that it is not 4300. The process is stopped before its temporary folder is removed.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { projectFolder, typeScriptOption } from '../../scripts/tools.js';

it('serves a display on another port than "npm start" its cloud', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'korvel-device-'));
  const script = join(projectFolder, 'dev', 'devices', 'start.ts');
  const device = spawn('node', [typeScriptOption, script, 'tizen', folder]);
  onTestFinished(() => {
    device.kill();
    rmSync(folder, { recursive: true });
  });
  let output = '';
  for (const stream of [device.stdout, device.stderr]) {
    // Output comes in pieces that may split the address, so both streams are gathered into one
    // text and searched as a whole.
    stream.on('data', (text) => (output += text));
  }
  // The address that it prints, or the one in its complaint: somebody may be running it already.
  const readPort = () => /(?:localhost|127\.0\.0\.1|::1):(\d+)/.exec(output)?.[1];
  await expect.poll(readPort).toBeDefined();
  expect(readPort()).not.toBe('4300');
});
