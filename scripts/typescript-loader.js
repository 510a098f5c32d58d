import { existsSync, readFileSync } from 'node:fs';
import { registerHooks } from 'node:module';
import { fileURLToPath } from 'node:url';
import { transformSync } from 'esbuild';

// Lets Node run the project's TypeScript as it is written: with enumerations, and imports without ending.
registerHooks({
  resolve(specifier, context, next) {
    const isTypeScript =
      specifier.startsWith('.') && existsSync(new URL(`${specifier}.ts`, context.parentURL));
    return next(isTypeScript ? `${specifier}.ts` : specifier, context);
  },
  load(url, context, next) {
    if (!url.endsWith('.ts')) return next(url, context);
    const sourcefile = fileURLToPath(url);
    const { code } = transformSync(readFileSync(sourcefile), { loader: 'ts', sourcefile });
    return { format: 'module', source: code, shortCircuit: true };
  },
});
