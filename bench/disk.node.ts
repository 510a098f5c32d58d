/*
 * Compares the memory needed to write 1,000 MB and 250 MB to disk. Each run starts a Node process
 * of its own, which gets the folder and the size as parameters and prints its figure, so memory
 * taken by an earlier run can't count.
 */
import { execFile } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { typeScriptOption } from '../scripts/tools.js';
import { compare } from './support/compare';
import type { Surroundings } from './support/surroundings';

const script = fileURLToPath(new URL('../e2e/devices/disk-process.ts', import.meta.url));

export default async function (surroundings: Surroundings): Promise<void> {
  const folder = surroundings.makeFolder();
  const write = (megabytes: number) => async () => {
    const parameters = [typeScriptOption, script, folder, String(megabytes)];
    // A process that ends with an error rejects the promise, so the run gives no figure.
    return Number((await promisify(execFile)(process.execPath, parameters)).stdout);
  };
  await compare({
    title: "The most memory of a process that writes a download to a device's disk",
    aim: 'the same for both',
    unit: 'MB',
    runs: 3,
    warmUps: 0,
    contenders: { '1,000 MB': write(1000), '250 MB': write(250) },
  });
}
