import { Platform } from '../../core/platform/platform';
import type { CommonSystemInfoService } from '../../core/platform/system-info-service';

/** What a platform puts in the place of the common services. */
export interface PlatformAdapters {
  /** Absent on phones, whose service answers for plain browsers too. */
  createSystemInfoService?(): CommonSystemInfoService;
  /** Fills the locators of the other services that the platform offers. */
  installServices(): void;
}

/** The adapter set of each platform that has one: a module in its own folder, loaded only there. */
export const platformAdapters = new Map<Platform, () => Promise<PlatformAdapters>>([
  [Platform.Tizen, () => import('./tizen/adapters')],
  [Platform.BrightSign, () => import('./brightsign/adapters')],
  [Platform.Desktop, () => import('./desktop/adapters')],
  [Platform.Android, () => import('./phone/adapters')],
  [Platform.IOS, () => import('./phone/adapters')],
]);
