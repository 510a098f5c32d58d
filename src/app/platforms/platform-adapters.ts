import { Platform } from '../../core/platform/platform';
import type { CommonSystemInfoService } from '../../core/platform/system-info-service';

/** What a platform puts in the place of the common services. */
export interface PlatformAdapters {
  /** Absent on phones, whose service answers for plain browsers too. */
  createSystemInfoService?(): CommonSystemInfoService;
  /** Fills the locators of the other services that the platform offers. */
  installServices(): void;
}

type AdapterLoader = () => Promise<PlatformAdapters>;

/** The adapter set of each platform but the browser: a module in its own folder, loaded only there. */
export const platformAdapters = new Map<string, AdapterLoader>(
  Object.entries({
    [Platform.Tizen]: () => import('./tizen/adapters'),
    [Platform.BrightSign]: () => import('./brightsign/adapters'),
    [Platform.Desktop]: () => import('./desktop/adapters'),
    [Platform.Android]: () => import('./phone/adapters'),
    [Platform.IOS]: () => import('./phone/adapters'),
  } satisfies Record<Exclude<Platform, Platform.Web>, AdapterLoader>),
);
