import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Those of the shipped copies that are written for newer engines than the oldest of `.browserslistrc`. */
const scripts = ['assets/pdf/pdf.worker.min.mjs'];

/** @param {string} folder holds the built player */
export async function compileCopiedScripts(folder) {
  // Not before the packages are installed.
  const { transformSync } = await import('esbuild');
  for (const script of scripts) {
    const file = join(folder, script);
    const { code } = transformSync(readFileSync(file, 'utf8'), {
      target: 'chrome85',
      minify: true,
    });
    writeFileSync(file, code);
  }
}
