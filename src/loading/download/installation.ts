import { AbortError } from '../../core/errors/abort-error';
import type {
  ArrivedUpdate,
  ExperienceRecord,
  ResourceDownloadItem,
} from '../../core/storage/database-records';
import type { ExperiencesDatabase } from '../../core/storage/databases';
import { finishUpdate } from './arrived-updates';
import type { DownloadProgressListener } from './download-progress';
import { ExperienceCache } from './experience-cache';
import { recordVersion } from './recorded-version';
import { transferResources } from './resource-transfer';
import { ResourcesMap } from './resources-map';

/** A version of an experience whose stored file has been read and cached. */
type Version = Omit<ArrivedUpdate, 'arrived'>;

/** Brings the files of a version to the device, and makes it the one that plays. */
export class Installation {
  private readonly experienceId: string;
  private readonly cache: ExperienceCache;

  constructor(
    private readonly version: Version,
    private readonly database: ExperiencesDatabase,
    /** Only an update leaves the old version whole while the new one is on its way. */
    private readonly isUpdate: boolean,
  ) {
    this.experienceId = version.record.experienceId;
    this.cache = new ExperienceCache(this.experienceId);
  }

  /** Gives the addresses of those that have been fetched. Its end is the last moment at which a cancel acts. */
  async fetchFiles(signal: AbortSignal, onProgress?: DownloadProgressListener): Promise<string[]> {
    const { experienceId, isUpdate } = this;
    const items = isUpdate ? await this.findNeededItems() : this.version.items;
    const cache = isUpdate ? new ExperienceCache(experienceId, true) : this.cache;
    const arrived = await transferResources(items, { experienceId, cache, signal, onProgress });
    if (signal.aborted) {
      throw new AbortError('Cancelled');
    }
    return arrived;
  }

  /** Power may go at any moment. Once an update is noted, the next start finishes it. */
  async complete(arrived: readonly string[]): Promise<void> {
    const { experienceId, database } = this;
    const arrivedUpdate: ArrivedUpdate = { ...this.version, arrived };
    if (!this.isUpdate) {
      await recordVersion(arrivedUpdate, database);
    } else if (await database.experiences.update(experienceId, { arrivedUpdate })) {
      await finishUpdate(experienceId);
    } else {
      throw new Error(`Experience '${experienceId}' was deleted during its update.`);
    }
  }

  /** The new files, then those that have changed or got lost. */
  private async findNeededItems(): Promise<ResourceDownloadItem[]> {
    const { experienceId, database } = this;
    const { items, record } = this.version;
    const former = await database.experiences.get(experienceId);
    const stored = await database.resources.get(experienceId);
    const missing = new Set(await this.findMissingItems(former?.missingResource));
    const isRepair = former?.missingResource && stored && isSameVersion(former, record);
    const map = new ResourcesMap(experienceId, stored);
    const changed = items.filter(
      (item) =>
        !missing.has(item) &&
        !map.isUnchanged(item) &&
        // A file without a date always counts as changed, and would take with it what visitors have entered.
        !(isRepair && !item.lastModificationDate),
    );
    return [...missing, ...changed];
  }

  /** To open each copy takes long. It is done when a start has found that some are lost. */
  private async findMissingItems(isAnyLost = false): Promise<ResourceDownloadItem[]> {
    const { cache } = this;
    const { items } = this.version;
    if (isAnyLost) {
      return cache.findMissing(items);
    }
    const places = await cache.listPlaces();
    return items.filter(({ url }) => !places.has(cache.getPlace(url)));
  }
}

function isSameVersion(first: ExperienceRecord, second: ExperienceRecord): boolean {
  const [firstDate, secondDate] = [first, second].map(({ experienceInfo }) =>
    new Date(experienceInfo.lastModificationDate ?? NaN).getTime(),
  );
  return firstDate === secondDate;
}
