import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { typeScriptOption } from '../scripts/tools.js';

/** The text of a folder's "kvx.json", or what its script "kvx.ts" prints now. */
export async function readStoredFile(folder: string): Promise<string> {
  const script = join(folder, 'kvx.ts');
  if (!existsSync(script)) return readFile(join(folder, 'kvx.json'), 'utf8');
  // In a process of its own, because this one would read each module only once.
  const parameters = [typeScriptOption, script];
  return (await promisify(execFile)(process.execPath, parameters, { maxBuffer: Infinity })).stdout;
}
