import { decodeText } from '../../src/core/utils/decode-text';
import type { StoredFile } from '../../src/loading/conversion/stored-experience';
import { demoAccount, type Account } from './services/accounts';

/** By their paths under "player://data/". */
export type Files = Record<string, string | Uint8Array>;

/** How an experience appears in the lists. */
export interface Listing {
  /** In place of the stored one. */
  name?: string;
  description?: string;
  thumbnail?: { fileName: string; content: string | Uint8Array };
  /** The demo account, unless another is given. */
  owner?: Account;
  sharedWith?: Account[];
  /** Staff accounts find it among the examples. */
  isExample?: boolean;
  /** Now, unless another is given; always after that of the version before. */
  date?: Date;
}

interface PublishedFile {
  bytes: Uint8Array<ArrayBuffer>;
  lastModificationDate: string;
}

const filesPrefix = 'player://data/';

/** One version of an experience, as the authoring tool hands it to the cloud. */
export class Publication {
  readonly id: string;
  readonly name: string;
  readonly owner: Account;
  readonly lastModificationDate: string;
  readonly files = new Map<string, PublishedFile>();
  readonly storedFile: string;

  /** A file that is the same as in the version before keeps its date, so that updates leave it out. */
  constructor(
    stored: StoredFile,
    files: Files,
    readonly listing: Listing,
    previous?: Publication,
  ) {
    this.id = stored.presentation.id;
    this.name = listing.name ?? stored.presentation.name;
    this.owner = listing.owner ?? demoAccount;
    const earliest = previous ? Date.parse(previous.lastModificationDate) + 1000 : 0;
    const time = Math.max(listing.date?.getTime() ?? Date.now(), earliest);
    const lastModificationDate = new Date(time).toISOString();
    this.lastModificationDate = lastModificationDate;
    for (const [path, content] of Object.entries(files)) {
      const bytes = toBytes(content);
      const before = previous?.files.get(path);
      const isSame = before && areEqual(before.bytes, bytes);
      this.files.set(path, isSame ? before : { bytes, lastModificationDate });
    }
    this.storedFile = this.complete(stored);
  }

  /** A player downloads only what `resources` lists. */
  private complete(stored: StoredFile): string {
    // Every path of an element begins with the name of the experience.
    const toRoot = (name: string) => JSON.stringify(`player://visuals/${name}/`).slice(0, -1);
    const text = JSON.stringify(stored).replaceAll(toRoot(stored.presentation.name), () =>
      toRoot(this.name),
    );
    const file = JSON.parse(text) as StoredFile;
    const { name, lastModificationDate } = this;
    const resources = (Object.assign(file.presentation, {
      name,
      lastModificationDate,
    }).resources ??= []);

    const unlisted = new Set(this.files.keys());
    const describe = (entry: object, address = '') => {
      const written = address.replace(filesPrefix, '');
      const path = this.files.has(written) ? written : decodeText(written);
      const found = this.files.get(path);
      if (!found) return;
      const { bytes, lastModificationDate } = found;
      Object.assign(entry, { length: bytes.length, lastModificationDate });
      unlisted.delete(path);
    };
    for (const resource of resources) {
      describe(resource, resource.defaultValue);
      resource.dependencies?.forEach((entry) => describe(entry, entry.URI));
      resource.alternates?.forEach((entry) => describe(entry, entry.value));
    }
    for (const path of unlisted) {
      const resource = { type: 'uri', defaultValue: filesPrefix + path };
      describe(resource, resource.defaultValue);
      resources.push(resource);
    }
    return JSON.stringify(file);
  }
}

export function toBytes(content: string | Uint8Array): Uint8Array<ArrayBuffer> {
  return typeof content === 'string' ? new TextEncoder().encode(content) : new Uint8Array(content);
}

function areEqual(first: Uint8Array, second: Uint8Array): boolean {
  return first.length === second.length && first.every((byte, index) => byte === second[index]);
}
