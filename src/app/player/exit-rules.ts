import { AnalyticsService } from '../../core/diagnostics/analytics-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { EExitPreference, ESettingName } from '../../core/settings/setting-names';
import { SettingsService } from '../../core/settings/settings-service';
import { PromiseUtils } from '../../core/utils/promise-utils';

const longestFlushMilliseconds = 1000;

/** What leaving an experience does on this device; nothing when that can't be found out. */
export async function findExitPreference(): Promise<EExitPreference | undefined> {
  const { closesAfterExperience } = EnvironmentService.traits;
  if (closesAfterExperience === 'never') {
    return EExitPreference.Panel;
  }
  try {
    return (
      (await SettingsService.getSettingValue(ESettingName.ExitPreference)) ||
      (closesAfterExperience === 'by default' ? EExitPreference.Close : EExitPreference.Panel)
    );
  } catch (failure) {
    LoggerService.error('player', 'Fail to retrieve exit preference setting.', failure);
    return undefined;
  }
}

/** The author doesn't wait long for the usage records, and not at all for those that can't be sent. */
export async function closePlayModeWindow(): Promise<void> {
  await Promise.allSettled([
    PromiseUtils.waitUntil(AnalyticsService.flush(), longestFlushMilliseconds),
  ]);
  window.close();
}
