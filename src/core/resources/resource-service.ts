import type { ElementLike } from '../declaration/brands';
import type { ResourceConfiguration } from '../element-json/records';
import { EnvironmentService } from '../environment/environment-service';
import { isPresent } from '../utils/is-present';
import { withoutQuery } from '../utils/without-query';
import type { Resource } from './resource';
import {
  getResourceOriginalUrl,
  readStoredResources,
  saveUpdatedResourceToIndexedDB,
} from './updated-resources';
import { clearCredentials, setCredentials, signUrl, unsignUrl } from './url-signing';

/** A file of the experience; its dependencies and other sizes are files too. */
export interface RegisteredResource {
  korvelId?: number | string;
  uri?: string;
  length?: number;
  width?: number;
  height?: number;
  lastModificationDate?: string;
  /** Where a resource of the experience's list describes its own file. */
  properties?: Pick<
    RegisteredResource,
    'length' | 'width' | 'height' | 'lastModificationDate'
  > | null;
  dependencies?: RegisteredResource[] | null;
  /** The same medium in other sizes. */
  alternates?: RegisteredResource[] | null;
}

export interface UpdatedResource {
  lastModificationDate?: string | number;
  /** Only when the experience changed the file after it was published. */
  fileContent?: Blob;
}

type AssetSource = Resource | string | null | undefined;

const resources = new Map<number | string, RegisteredResource>();
const sourcesByAsset = new Map<ElementLike, AssetSource>();

/** The files of the running experience, the assets that show them, and the way to protected ones. */
export class ResourceService {
  static readonly setCredentials = setCredentials;
  static readonly clearCredentials = clearCredentials;
  static readonly signUrl = signUrl;
  static readonly unsignUrl = unsignUrl;
  static readonly saveUpdatedResourceToIndexedDB = saveUpdatedResourceToIndexedDB;
  static readonly getResourceOriginalUrl = getResourceOriginalUrl;

  static register(resource: ResourceConfiguration): void {
    resources.set(resource.korvelId, resource as RegisteredResource);
  }

  static unregister(resource: Pick<ResourceConfiguration, 'korvelId'>): void {
    resources.delete(resource.korvelId);
  }

  /** Forgets resources and assets; the credentials stay. */
  static clear(): void {
    resources.clear();
    sourcesByAsset.clear();
  }

  static getResource(identifier: number | string): RegisteredResource | undefined {
    return resources.get(identifier);
  }

  /** With `deep`, the dependencies and other sizes of the resources count too. */
  static searchResourceByUri(uri: string, deep = false): RegisteredResource | undefined {
    for (const resource of resources.values()) {
      const files = deep
        ? [resource, ...(resource.dependencies ?? []), ...(resource.alternates ?? [])]
        : [resource];
      const found = files.find((file) => file.uri === uri);
      if (found) {
        return found;
      }
    }
    return undefined;
  }

  /** Assets call it whenever their source changes. */
  static registerAsset(asset: ElementLike, source: AssetSource): void {
    sourcesByAsset.set(asset, source);
  }

  static unregisterAsset(asset: ElementLike): void {
    sourcesByAsset.delete(asset);
  }

  static findAssetsByResource(address: string): ElementLike[] {
    return [...sourcesByAsset]
      .filter(([, source]) => isSourceAt(source, address))
      .map(([asset]) => asset);
  }

  /** What the running experience has made of one of its files; nothing when none is stored. */
  static async getUpdatedResource(address: string): Promise<UpdatedResource | undefined> {
    const stored = await readStoredResources();
    if (!stored || !Object.hasOwn(stored, address)) {
      return undefined;
    }
    const { lastUpdateDate, updatedContent, lastModificationDate } = stored[address];
    const published = lastModificationDate ?? findModificationDate(address);
    const isChanged =
      isPresent(lastUpdateDate) &&
      isPresent(published) &&
      lastUpdateDate > new Date(published).getTime();
    return EnvironmentService.isClosedFileSystem() && updatedContent && isChanged
      ? { lastModificationDate: lastUpdateDate, fileContent: updatedContent }
      : { lastModificationDate: published };
  }
}

/** When the file was published. */
export function findModificationDate(address: string): string | undefined {
  const resource = ResourceService.searchResourceByUri(address, true);
  return resource?.lastModificationDate ?? resource?.properties?.lastModificationDate;
}

function isSourceAt(source: AssetSource, address: string): boolean {
  if (!isResource(source)) {
    return source === address || unsignUrl(source) === address;
  }
  const { url } = source;
  return (
    [source.getOriginalSource(), source.getAlternateFromPropertyOwner(), url].includes(address) ||
    // Addresses that differ in their signatures only.
    ([address, url].some((text) => text.includes('?')) &&
      withoutQuery(address) === withoutQuery(url))
  );
}

function isResource(source: AssetSource): source is Resource {
  return typeof source === 'object' && source !== null && 'getOriginalSource' in source;
}
