import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const name = 'TicketMachine';

/** The descriptor and the entry script of the plug-in, by their paths under "player://data/". */
export async function buildPlugin(): Promise<Record<string, string>> {
  const { outputFiles } = await build({
    entryPoints: [fileURLToPath(new URL('ticket-machine.page.ts', import.meta.url))],
    external: ['@korvel/core'],
    tsconfigRaw: {
      compilerOptions: { experimentalDecorators: true, useDefineForClassFields: false },
    },
    bundle: true,
    write: false,
    format: 'cjs',
    target: 'es2022',
  });
  return {
    [`InterfaceAssets/${name}/${name}.kvd`]: JSON.stringify({ protocol: 'ts', name }),
    [`InterfaceAssets/${name}/${name}.js`]: toEntryScript(outputFiles[0].text),
  };
}

/** A Module Federation container: `init` receives what the player shares, `get` gives the module. */
function toEntryScript(code: string) {
  return `var ${name} = {
  init(shared) {
    [this.sharedCore] = Object.values(shared['@korvel/core']);
  },
  async get(path) {
    if (path !== './${name}') throw new Error('No module ' + path);
    const require = await this.sharedCore.get();
    return () => {
      const module = {};
      ${code}
      return module.exports;
    };
  },
};`;
}
