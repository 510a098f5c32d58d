import { init } from '@module-federation/runtime';
import { PluginDeclarations } from '../core/declaration/plugin-declarations';
import { LogLevel } from '../core/logging/log-level';
import { LoggerService } from '../core/logging/logger-service';
import { PromiseUtils } from '../core/utils/promise-utils';
import * as core from './core-namespace';

/** How long an experience waits for one of its plug-ins. */
const patience = 30_000;

const host = init({
  name: '@korvel/player',
  remotes: [],
  shared: {
    '@korvel/core': {
      lib: () => core,
      shareConfig: { singleton: true, strictVersion: false, requiredVersion: false },
    },
  },
});

/** By name, where the code that is on the page came from; nothing after a failed load. */
const loadedOrigins = new Map<string, string | undefined>();
/**
 * One plug-in after the other: an entry script hands over its module in a global of the plug-in's name,
 * and what is declared meanwhile is the plug-in's.
 */
let queue: Promise<unknown> = Promise.resolve();

/**
 * Loads plug-ins, given as the addresses of their entry scripts by name, and skips those that fail.
 * The revision tells an updated experience, whose addresses stay the same, from the one before.
 */
export async function loadRemoteModules(
  entries: ReadonlyMap<string, string>,
  revision: string | undefined,
): Promise<void> {
  const loadAll = async () => {
    forgetDeliveredChunks();
    for (const [name, entry] of entries) {
      await load(name, entry, revision);
    }
  };
  queue = queue.then(loadAll);
  await queue;
}

async function load(name: string, entry: string, revision: string | undefined): Promise<void> {
  const origin = `${entry} ${revision}`;
  if (loadedOrigins.get(name) === origin) {
    return;
  }
  try {
    // The library would take the page's global for the plug-in, and delete it at the next attempt.
    if (!loadedOrigins.has(name) && name in globalThis) {
      throw new Error(`The page has a global of its own that is named '${name}'.`);
    }
    loadedOrigins.set(name, undefined);
    // No alias: it would say the same as the name, and be refused where another name begins with it.
    const isLoaded = await PluginDeclarations.load(name, () => {
      host.registerRemotes([{ name, entry }], { force: true });
      const loading = host.loadRemote(`${name}/${name}`).then(() => true);
      return PromiseUtils.waitUntil(loading, patience, false);
    });
    if (isLoaded) {
      loadedOrigins.set(name, origin);
    } else {
      LoggerService.warn(
        'player',
        `Plug-in '${name}' does not answer. The experience goes on without it.`,
      );
    }
  } catch (failure) {
    LoggerService.debug(LogLevel.Warning, 'player', `Plug-in '${name}' is skipped.`, failure);
  }
}

/**
 * The files of a plug-in made with webpack stay in a global list, where the entry script of its next
 * version would take them for its own. Plug-ins that are running have read theirs already.
 */
function forgetDeliveredChunks(): void {
  for (const name of Object.keys(globalThis).filter((key) => key.startsWith('webpackChunk'))) {
    const chunks: unknown = Reflect.get(globalThis, name);
    if (Array.isArray(chunks)) {
      chunks.length = 0;
    }
  }
}
