import { Factory } from '../core/declaration/factory';
import { PluginDeclarations } from '../core/declaration/plugin-declarations';
import type { ExperienceConfiguration } from '../core/element-json/records';
import { EnvironmentService } from '../core/environment/environment-service';
import { ExperienceService } from '../core/experience/experience-service';
import { CachedDataType } from '../core/storage/cached-data-type';
import { FetchService } from '../loading/fetch/fetch-service';

/** Counts the experiences, so that one that was left while it loaded can tell. */
let latestExperience = 0;

/**
 * Loads the plug-ins that lie in the experience's own folder; they register their types and converters,
 * which count until the next experience. Completes when each has loaded or failed.
 */
export async function importPlugins(configuration: ExperienceConfiguration): Promise<void> {
  const experience = ++latestExperience;
  Factory.keepOwnTypes();
  const entries = await findPlugins(configuration);
  if (entries.size > 0) {
    const { loadRemoteModules } = await import('./remote-modules');
    await loadRemoteModules(entries, configuration.lastModificationDate);
  }
  if (experience === latestExperience) {
    PluginDeclarations.ship(entries.keys());
  }
}

/** The addresses of the entry scripts by the plug-ins' names. */
async function findPlugins({
  resources,
  experienceId,
}: ExperienceConfiguration): Promise<Map<string, string>> {
  // Several interface assets may be of one plug-in.
  const entries = new Map<string, string>();
  const candidates = resources?.filter(({ type }) => type === 'interface-asset') ?? [];
  if (candidates.length === 0) {
    return entries;
  }
  const folder = EnvironmentService.isCachingOnFileSystem()
    ? await FetchService.getCacheURI('', CachedDataType.Experience, experienceId ?? '')
    : ExperienceService.getInstance().experienceUrl;

  for (const { name, uri } of candidates) {
    if (name && uri && folder && liesIn(folder, uri)) {
      entries.set(name, uri);
    }
  }
  return entries;
}

/** Judges the address as the browser will read it, with "." and ".." resolved. */
function liesIn(folder: string, address: string): boolean {
  try {
    const [inner, outer] = [address, folder].map((text) => new URL(text, document.baseURI).href);
    const start = `${outer.replace(/\/$/, '')}/`;
    // The browser leaves "..%2F" alone, but a server may decode it and climb out.
    return inner.startsWith(start) && !/^[^?#]*%(2f|5c)/i.test(inner.slice(start.length));
  } catch {
    // What is no address lies nowhere.
    return false;
  }
}
