import { deploymentSettings } from '../core/environment/deployment-settings';
import { EnvironmentService } from '../core/environment/environment-service';
import { CrashReportService } from '../core/diagnostics/crash-report-service';
import { LoggerService } from '../core/logging/logger-service';
import { OS } from '../core/platform/os';
import { SystemInfoService } from '../core/platform/system-info-service';

export interface CrashReportOptions {
  /** Where the reports are sent. */
  dsn: string;
  release: string;
  environment: string;
  /** The platform that this build runs on. */
  dist: string;
}

/** The client is loaded only by players that report, and the first screen doesn't wait for it. */
export function initCrashReporting(): void {
  const options = getCrashReportOptions();
  if (options) {
    import('./crash-report-client').then(
      ({ startCrashReportClient }) => {
        CrashReportService.initialize(startCrashReportClient(options));
      },
      (failure: unknown) => {
        LoggerService.error('player', 'Fail to start crash reporting.', failure);
      },
    );
  }
}

/** Nothing when this player sends no reports. */
export function getCrashReportOptions(): CrashReportOptions | undefined {
  const dsn = deploymentSettings.crashReports;
  const environment = EnvironmentService.getApplicationEnvironment();
  if (!dsn || environment === 'local') {
    return undefined;
  }
  const { traits, platform, os } = EnvironmentService;
  const isLinuxBuild = traits.hasBuildPerSystem && os === OS.Linux;
  return {
    dsn,
    release: `korvel-player@${SystemInfoService.getInstance().getApplicationVersion(true)}`,
    environment,
    dist: isLinuxBuild ? `${platform}-linux` : platform,
  };
}
