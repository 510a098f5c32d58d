/*
 * Synchronises HCMS bases through one protocol object per base id, shared by the assets that show
 * the base. The manifests are held once, while each asset's configuration has its own root
 * wrapper. A synchronisation moves the old cache, downloads the manifests, asks for the refresh
 * period, starts the media and then fills the roots. The roots are told of start, completion and
 * failure. When the last one is disposed, the protocol leaves the registry, so a later asset
 * begins with a new one.
 */
import { Wrapper } from '../../core/binding/wrapper';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { AgentWorkerClient } from '../../core/cloud/agent-worker-client';
import type { ElementLike } from '../../core/declaration/brands';
import type {
  HCMSConfiguration,
  InterfaceAssetConfiguration,
} from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { HCMSMediasService } from '../../loading/download/hcms-medias-service';
import { FetchService } from '../../loading/fetch/fetch-service';
import type { DownloadProgress } from '../../loading/fetch/watched-body';
import { HCMSComponentGroupWrapper } from '../../runtime/interface-assets/hcms-component-group-wrapper';
import type { HCMSComponentWrapper } from '../../runtime/interface-assets/hcms-component-wrapper';
import {
  collectionComponentType,
  type ComponentRecord,
  type ElementRecord,
  groupComponentType,
  isMedia,
  mediaType,
} from '../../runtime/interface-assets/hcms-records';
import { type DataProtocol, Protocol } from '../../runtime/interface-assets/protocol-registry';
import { BaseManifests, logSync } from './base-manifests';
import { HCMSBaseWrapper, type SynchronizingProtocol } from './hcms-base-wrapper';
import { HCMSCollectionWrapper } from './hcms-collection-wrapper';

type Configuration = InterfaceAssetConfiguration & { interfaceAsset?: ElementLike };

const protocolsByBase = new Map<string, HCMSProtocol>();

/** Keeps one base in step with the cloud, for all assets that show it. */
@Protocol({ name: 4, managerDelegate: (record) => HCMSProtocol.getProtocol(record) })
export class HCMSProtocol implements DataProtocol, SynchronizingProtocol {
  static readonly MEDIA_TYPE = mediaType;
  static readonly COMPONENT_GROUP = groupComponentType;
  static readonly COMPONENT_COLLECTION = collectionComponentType;
  static readonly REFRESH_RATE_LIMIT = 900_000;
  /** Milliseconds between two refreshes of any base; the cloud may set another time. */
  static refreshRateLimit = 900_000;

  /**
   * Keyed by the configuration object itself, so two assets with equal settings still have
   * separate roots.
   */
  private readonly roots = new Map<Configuration, HCMSBaseWrapper>();
  private readonly manifests: BaseManifests;
  /** Those that have yet to fill the root wrappers. */
  private pendingSyncs = 0;
  /**
   * Number of the newest media download, by which the end of an older one is recognised.
   */
  private latestDownload = 0;
  private isDisposed = false;

  private constructor(private readonly baseId: string) {
    this.manifests = new BaseManifests(baseId);
    HCMSMediasService.addHcmsProtocol(baseId, this);
    // Runs up to its first wait before any root exists. `pendingSyncs` is already 1 then, so the
    // first root does not start a second synchronisation.
    void this.updateHCMSBaseInstances();
  }

  static getProtocol(configuration: InterfaceAssetConfiguration): HCMSProtocol {
    // A missing id becomes an empty one, which the synchronisation turns down as a failure.
    const baseId = String((configuration as HCMSConfiguration).hcmsBaseId ?? '');
    const protocol = protocolsByBase.get(baseId) ?? new HCMSProtocol(baseId);
    protocolsByBase.set(baseId, protocol);
    return protocol;
  }

  static removeProtocol(baseId: string): void {
    protocolsByBase.delete(baseId);
  }

  /**
   * Reads the static value, so a period from the cloud applies to all bases at once.
   */
  get refreshRateLimit(): number {
    return HCMSProtocol.refreshRateLimit;
  }

  getBaseId(): string {
    return this.baseId;
  }

  getRootWrapper(configuration?: Configuration | null): HCMSBaseWrapper | undefined {
    if (configuration && !this.roots.has(configuration)) {
      const root = new HCMSBaseWrapper(this, configuration.interfaceAsset ?? null);
      this.roots.set(configuration, root);
      // An asset that comes after the base's synchronisation would stay empty.
      if (this.pendingSyncs === 0) {
        // While a synchronisation is pending this is not needed, as its last step fills the roots
        // that exist by then.
        void this.updateHCMSBaseInstances();
      }
    }
    return configuration ? this.roots.get(configuration) : undefined;
  }

  /**
   * Follows names separated by slashes from the root of the configuration. The result is undefined
   * without a configuration, or as soon as a step before the last gives no wrapper.
   */
  getWrapper(path: string, configuration?: Configuration | null): unknown {
    return path
      .split('/')
      .reduce<unknown>(
        (owner, name) => (owner instanceof Wrapper ? owner.getMember(name) : undefined),
        this.getRootWrapper(configuration),
      );
  }

  /** A base is loaded by its synchronisation. */
  load(): never {
    throw new Error('Method not implemented.');
  }

  /** Completes when the wrappers are filled; the media follow. It never fails. */
  async updateHCMSBaseInstances(): Promise<void> {
    // A count and not a flag, because synchronisations can overlap and the first to end must not
    // hide the other.
    this.pendingSyncs++;
    try {
      await this.synchronize();
    } catch (failure) {
      LoggerService.error('hcms', `Base ${this.baseId}: Sync failed.`, failure);
      this.tellRoots('raiseRefreshFailed');
    } finally {
      this.pendingSyncs--;
    }
  }

  /**
   * The order matters: values reach a collection's items by id, so the items have to exist before
   * the elements are applied. Without a variant or component manifest, that step is left out.
   */
  updateRootWrapper(configuration: Configuration): void {
    const root = this.roots.get(configuration);
    const { Variant, Component, Item, Element } = this.manifests.held;
    if (Variant) {
      root?.updateVariants(Variant, configuration.properties);
    }
    if (Component) {
      root?.injectComponents(Component);
    }
    root?.updateItems(Item);
    root?.update(Element);
  }

  generateWrapper(
    root: HCMSBaseWrapper,
    component: ComponentRecord,
    parent: HCMSComponentWrapper,
  ): HCMSComponentWrapper {
    const { id, componentType, subProperties, subComponents } = component;
    // Every type other than a group is treated as a collection.
    if (componentType === groupComponentType) {
      return new HCMSComponentGroupWrapper(this, root, id, subProperties, subComponents);
    }
    const collection = new HCMSCollectionWrapper(this, root, component, parent);
    root.addCollection(collection);
    return collection;
  }

  updateDownloadProgress(progress: DownloadProgress): void {
    for (const root of this.roots.values()) {
      root.updateDownloadProgress(progress);
    }
  }

  /**
   * A null configuration removes no root, but still ends a protocol that has none.
   */
  dispose(configuration: Configuration | null): void {
    if (configuration) {
      this.roots.get(configuration)?.dispose();
      this.roots.delete(configuration);
    }
    // Disposal happens once. A second call would take a successor with the same id out of the
    // registry and end its media service.
    if (this.roots.size === 0 && !this.isDisposed) {
      this.isDisposed = true;
      HCMSProtocol.removeProtocol(this.baseId);
      HCMSMediasService.dispose(this.baseId);
    }
  }

  private async synchronize(): Promise<void> {
    const { baseId } = this;
    if (!isFolderName(baseId)) {
      // By then the asset has its root wrapper.
      await Promise.resolve();
      throw new Error('The identifier names no base.');
    }
    logSync(baseId, 'start base sync');
    // Noted before the first wait. A first synchronisation has no roots yet and announces its
    // start after the manifests; a later one has done so already and must not do it twice.
    const isAnnounced = this.roots.size > 0;
    this.tellRoots('raiseRefreshStarted');
    // A failed move is only logged, and the manifests are downloaded all the same.
    await FetchService.migrateOldCache(CachedDataType.HCMS, baseId, 'move').catch(() => {
      LoggerService.warn('hcms', `Base ${baseId}: fail to migrate old cache of HCMS base`);
    });
    const entries = await this.manifests.downloadManifests();
    await updateRefreshRateLimit();
    if (!isAnnounced) {
      this.tellRoots('raiseRefreshStarted');
    }
    const elements = this.manifests.held.Element;
    if (elements) {
      await this.obtainMedia(elements, entries);
    } else {
      this.tellRoots('raiseRefreshFailed');
      logSync(baseId, 'Sync failed. No manifest for elements.');
    }
    // Also reaches roots that were added while the synchronisation was waiting.
    for (const configuration of this.roots.keys()) {
      this.updateRootWrapper(configuration);
    }
  }

  /** After the disposal, the media service may serve the base for a successor. */
  private async obtainMedia(elements: ElementRecord[], entries: CacheEntry[]): Promise<void> {
    const { baseId } = this;
    logSync(baseId, 'parsing elements manifest.');
    if (!this.isDisposed) {
      await HCMSMediasService.getSignedUrlForMedias(baseId);
    }
    // Asked again because the last asset may have gone during the wait for the signed address.
    if (this.isDisposed) {
      return;
    }
    // Outside the player and play mode no media are downloaded, so completion is told at once.
    if (EnvironmentService.applicationKind !== 'player' && !EnvironmentService.isScrivelPlayMode) {
      this.tellRoots('raiseRefreshCompleted');
      logSync(baseId, 'Sync completed.');
      return;
    }
    logSync(baseId, 'Start downloading medias');
    // If a refresh starts download 2 while 1 is running, the end of 1 finds 2 here and tells
    // nothing; only the end of 2 counts.
    const download = ++this.latestDownload;
    HCMSMediasService.downloadMedias(baseId, elements.filter(isMedia), entries, ({ ok }) => {
      // One that a later download has taken over has not failed.
      if (download === this.latestDownload) {
        this.tellRoots(ok ? 'raiseRefreshCompleted' : 'raiseRefreshFailed');
        logSync(baseId, ok ? 'Download media finished. Sync completed.' : 'Sync failed.');
      }
    });
  }

  /**
   * The type spells out three method names, so the call by name below is still checked by the
   * compiler.
   */
  private tellRoots(trigger: `raiseRefresh${'Started' | 'Completed' | 'Failed'}`): void {
    for (const root of this.roots.values()) {
      root[trigger]();
    }
  }
}

/** The identifier names folders, of which an old one is deleted. */
function isFolderName(baseId: string): boolean {
  // Turns down an empty id, `.` and `..`, and any id with a slash or backslash, such as `a/b`.
  // `B1` passes.
  return !/^\.{0,2}$|[/\\]/.test(baseId);
}

async function updateRefreshRateLimit(): Promise<void> {
  try {
    const limit = await AgentWorkerClient.sendRequestToWorker<number>({
      action: AgentActionType.GetHCMSRefreshRate,
      environment: EnvironmentService.environment,
    });
    // An answer of 0 or none keeps the period in force.
    HCMSProtocol.refreshRateLimit = limit || HCMSProtocol.refreshRateLimit;
  } catch (failure) {
    // The period is not essential, so a failure here must not stop the synchronisation.
    LoggerService.warn('hcms', 'Fail to get the refresh period.', failure);
  }
}
