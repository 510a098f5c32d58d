/*
 * Turns what a caller hands over as a medium, a resource or a text, into a queue item with
 * address, size and content type, together with its category and the assets that show it.
 * Registered assets give the category, and a resource record or the media service gives the size.
 * Only when both of those know nothing is the content read, from disk where a file exists and
 * otherwise over the network. A failed read still yields an item, with size 0.
 */
import type { ElementLike } from '../../core/declaration/brands';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { Resource } from '../../core/resources/resource';
import { ResourceService } from '../../core/resources/resource-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { HCMSMediasService } from '../../loading/download/hcms-medias-service';
import { FetchService } from '../../loading/fetch/fetch-service';
import { SharingQueueItem } from './sharing-queue';

/** What designates a medium for a sharing queue. */
export type SharedData = Resource | string | null | undefined;

export interface SharedMedium {
  item: SharingQueueItem;
  /** "image", "video", "application", "model" or "excel" for what a queue takes. */
  category: string | undefined;
  /** Those that show the medium. */
  assets: ElementLike[];
}

interface Content {
  uri: string;
  bytes: Blob;
}

const categoryByAssetType = new Map<string | undefined, string>([
  ['Image', 'image'],
  ['Video', 'video'],
  ['Document', 'application'],
  ['Book', 'application'],
  ['MeshModel', 'model'],
  ['Excel', 'excel'],
]);

const unknownMediaType = 'application/octet-stream';

export function isSpreadsheet(asset: ElementLike): boolean {
  return asset.type === 'Excel';
}

/** The unsigned address of the medium's full-size file. */
export function getSharedAddress(data: SharedData): string {
  return ResourceService.unsignUrl(getFullSizeAddress(data));
}

/** Finds the size and the kind of a medium. Its content is read only when nobody knows them. */
export async function describeMedium(data: SharedData): Promise<SharedMedium> {
  const address = getSharedAddress(data);
  // Assets may be found under the unsigned or the full-size address, so both are tried; the Set
  // drops those that both lookups give.
  const found = [address, getFullSizeAddress(data)].flatMap((text) =>
    ResourceService.findAssetsByResource(text),
  );
  const assets = [...new Set(found)];
  // The first asset alone decides. Without assets, or with a type outside the map, the category
  // stays undefined.
  const category = categoryByAssetType.get(assets.at(0)?.type);
  const contentType = deriveContentType(category, address);

  const record = ResourceService.searchResourceByUri(address);
  const mediaSize = HCMSMediasService.getMediaSizeFromUrl(address);
  if (record || mediaSize !== null) {
    // A recorded length of 0 counts as unknown and gives way to the media service's size, hence ||
    // and not ??.
    const size = record?.properties?.length || mediaSize || 0;
    return { item: new SharingQueueItem(address, size, contentType), category, assets };
  }

  try {
    const read = category === 'excel' ? readSpreadsheet : readMedium;
    const { uri, bytes } = await read(address, data);
    const { size, type } = bytes;
    // A Blob has an empty type when none was given, and the generic binary type says no more, so
    // in both cases the asset's category is kept.
    const isTypeKnown = type !== '' && type !== unknownMediaType;
    // After a read from disk, uri is the file's path. The last argument keeps the address, so that
    // the item can still be found by it on removal.
    return {
      item: new SharingQueueItem(uri, size, type || contentType, address),
      category: isTypeKnown ? type.split('/')[0] : (category ?? 'application'),
      assets,
    };
  } catch (failure) {
    LoggerService.debug(LogLevel.Warning, 'player', 'Cannot read the shared medium.', failure);
    return { item: new SharingQueueItem(address, 0, contentType), category, assets };
  }
}

function getFullSizeAddress(data: SharedData): string {
  // A resource without an original source falls back to its own text form; null and undefined
  // become the empty text.
  return String((data instanceof Resource && data.getOriginalSource()) || (data ?? ''));
}

function deriveContentType(category: string | undefined, address: string): string | undefined {
  // Takes the first dot-free stretch that ends at a query, a fragment or the end: "a.b.png" gives
  // "png" and "a.mp4?v=1.2" gives "mp4". A host such as "files.test/" is passed over because a
  // slash follows it.
  const extension = /\.([^./?#]+)(?:[?#]|$)/.exec(address)?.[1];
  return category && extension && `${category}/${extension === 'glb' ? 'gltf-binary' : extension}`;
}

/** What the running experience has made of the file comes first. */
async function readSpreadsheet(address: string, data: SharedData): Promise<Content> {
  const key = (await ResourceService.getResourceOriginalUrl(address)) ?? address;
  const updated = await ResourceService.getUpdatedResource(key);
  if (updated?.fileContent) {
    return { uri: address, bytes: updated.fileContent };
  }
  const experienceId = ExperienceService.getInstance().experienceId ?? '';
  const path = FetchService.getCachePath(key, CachedDataType.Experience, experienceId);
  const file = await readFile(path);
  return file ?? { uri: address, bytes: await request(String(data)) };
}

async function readMedium(address: string, data: SharedData): Promise<Content> {
  // Addresses that start with "https" or "data:" go straight to the request; others are tried as
  // file paths first.
  const file = /^(https|data:)/.test(address) ? undefined : await readFile(address);
  return file ?? { uri: address, bytes: await request(getFullSizeAddress(data)) };
}

async function readFile(path: string): Promise<Content | undefined> {
  if (!EnvironmentService.isFileSystemEnabled()) {
    return undefined;
  }
  const fileSystem = FileSystemService.getInstance();
  // A failed check counts as a missing file, so the caller goes on to the request. A failing
  // readFile is not caught here and ends in describeMedium's catch.
  const exists = await fileSystem.existsFile(path).catch((failure: unknown) => {
    LoggerService.error('player', 'Cannot check if file exists on disk.', failure);
    return false;
  });
  return exists ? { uri: path, bytes: await fileSystem.readFile(path, 'blob') } : undefined;
}

async function request(address: string): Promise<Blob> {
  const response = await fetch(address);
  // fetch also resolves for error statuses; without this check the body of a 403 page would be
  // measured as the medium.
  if (!response.ok) {
    throw new Error(`The server answered with the status ${response.status}.`);
  }
  return response.blob();
}
