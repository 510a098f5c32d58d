import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'esbuild';
import ts from 'typescript';
import { serve } from './serve.js';
import { projectFolder } from './tools.js';

/**
 * Serves an empty page and, as "main.js" beside it, one file with all that it imports, optimised as the
 * player that ships. Templates are not compiled: views run in the built player only.
 * @param {string} file
 * @param {{ keepsNames?: boolean }} [options]
 * @returns {Promise<{ address: string, close: () => void }>}
 */
export async function serveBundle(file, { keepsNames = false } = {}) {
  const { version } = JSON.parse(readFileSync(join(projectFolder, 'package.json'), 'utf8'));
  const { outputFiles } = await build({
    entryPoints: [file],
    plugins: [compileTypeScript()],
    bundle: true,
    write: false,
    format: 'esm',
    target: 'es2022',
    minifySyntax: true,
    minifyWhitespace: true,
    minifyIdentifiers: !keepsNames,
    define: { 'process.env.NODE_ENV': '"production"', KORVEL_VERSION: JSON.stringify(version) },
  });
  const folder = mkdtempSync(join(tmpdir(), 'korvel-bundle-'));
  cpSync(join(projectFolder, 'public'), folder, { recursive: true });
  writeFileSync(join(folder, 'main.js'), outputFiles[0].contents);
  writeFileSync(join(folder, 'index.html'), '<!doctype html><link rel="icon" href="data:,">');
  const server = await serve(folder);
  return {
    address: server.address,
    close: () => {
      server.close();
      rmSync(folder, { recursive: true });
    },
  };
}

/**
 * As in the build of the player. The bundler's own translation would turn the private fields of
 * decorated classes into weak maps, which take time and memory that the player doesn't.
 * @returns {import('esbuild').Plugin}
 */
function compileTypeScript() {
  const { config } = ts.readConfigFile(join(projectFolder, 'tsconfig.json'), ts.sys.readFile);
  const { options } = ts.convertCompilerOptionsFromJson(config.compilerOptions, projectFolder);
  return {
    name: 'typescript',
    setup(bundler) {
      bundler.onLoad({ filter: /\.ts$/ }, ({ path }) => {
        const source = readFileSync(path, 'utf8');
        const compiled = ts.transpileModule(source, { fileName: path, compilerOptions: options });
        return { contents: compiled.outputText, loader: 'js' };
      });
    },
  };
}
