import type { Platform } from '../../core/platform/platform';
import type { CommonSystemInfoService } from '../../core/platform/system-info-service';

/** What a platform puts in the place of the common services. */
export interface PlatformAdapters {
  /** Absent on phones, whose service answers for plain browsers too. */
  createSystemInfoService?(): CommonSystemInfoService;
  /** Fills the locators of the other services that the platform offers. */
  installServices(): void;
}

/**
 * The adapter set of each platform that has one: a module in the platform's own folder, which is loaded
 * only there, as in `[Platform.Tizen, () => import('./tizen/adapters')]`.
 */
export const platformAdapters = new Map<Platform, () => Promise<PlatformAdapters>>();
