import { PlayerAPIService } from '../../core/cloud/endpoints/player-api-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import type {
  ResourceDownloadItem,
  ResourceEntry,
  ResourceRecord,
} from '../../core/storage/database-records';
import { decodeText } from '../../core/utils/decode-text';

/** What is stored of an experience's files, beside the files that its new version lists. */
export class ResourcesMap {
  private readonly entries: Map<string, ResourceEntry>;

  constructor(
    private readonly experienceId: string,
    stored: ResourceRecord = {},
  ) {
    this.entries = new Map(Object.entries(stored));
  }

  /** By the declared length and date, never by content. */
  isUnchanged(item: ResourceDownloadItem): boolean {
    const entry = this.entries.get(item.url) ?? this.findEarlierEntry(item.url);
    return hasSameDeclaration(entry, item);
  }

  /**
   * The entries of the new version, and those of the files that it no longer uses. What the running
   * experience has saved into a file survives as long as the file is unchanged.
   */
  update(
    items: readonly ResourceDownloadItem[],
    arrived: readonly string[],
  ): { current: ResourceRecord; dropped: ResourceRecord } {
    const arrivedUrls = new Set(arrived);
    const current = new Map<string, ResourceEntry>();
    const dropped = new Map(this.entries);
    for (const item of items) {
      const { url, length, lastModificationDate } = item;
      const own = this.entries.get(url);
      const earlier = this.findEarlierEntry(url);
      if (this.isUnchanged(item)) {
        current.set(url, { ...own, ...earlier, length, lastModificationDate });
      } else if (arrivedUrls.has(url)) {
        current.set(url, { length, lastModificationDate });
      } else if (own || earlier) {
        current.set(url, { ...own, ...earlier });
      }
      [url, ...this.getEarlierKeys(url)].forEach((key) => dropped.delete(key));
    }
    return { current: Object.fromEntries(current), dropped: Object.fromEntries(dropped) };
  }

  private findEarlierEntry(url: string): ResourceEntry | undefined {
    return this.getEarlierKeys(url)
      .map((key) => this.entries.get(key))
      .find(Boolean);
  }

  /** The keys under which earlier versions of the player knew the file. */
  private getEarlierKeys(url: string): string[] {
    const { experienceId } = this;
    const start = url.indexOf(experienceId);
    if (start < 0) {
      return [];
    }
    const segments = url.slice(start + experienceId.length).split('/');
    const path = encodeURI(segments.map((segment) => decodeText(segment)).join('/'));
    const api = PlayerAPIService.getPlayerAPIEndpoint(
      '/experience',
      EnvironmentService.environment,
    );
    return [path, decodeURI(path), `${api}/${experienceId}${path}`];
  }
}

type Declaration = Pick<ResourceDownloadItem, 'length' | 'lastModificationDate'>;

export function hasSameDeclaration(known: Declaration | undefined, item: Declaration): boolean {
  return (
    known !== undefined &&
    known.length === item.length &&
    toInstant(known.lastModificationDate) === toInstant(item.lastModificationDate)
  );
}

/** A file without a date equals none. */
function toInstant(date: string | undefined): number {
  return new Date(date ?? NaN).getTime();
}
