import { onTestFinished, vi } from 'vitest';
import { deploymentSettings } from '../core/environment/deployment-settings';
import { EnvironmentService } from '../core/environment/environment-service';
import { OS } from '../core/platform/os';
import { Platform } from '../core/platform/platform';
import { useDevice } from '../testing/stand-ins/device';
import { getCrashReportOptions } from './crash-reporting';

const dsn = 'https://key@reports.example/1';

it.each([
  { address: dsn, kind: 'production', platform: Platform.Web, dist: 'web' },
  { address: dsn, kind: 'integration', platform: Platform.Desktop, dist: 'electron-linux' },
  { address: dsn, kind: 'local', platform: Platform.Web, dist: undefined },
  { address: '', kind: 'production', platform: Platform.Web, dist: undefined },
] as const)(
  'a $kind build on "$platform" with the address "$address" reports as "$dist"',
  ({ address, kind, platform, dist }) => {
    const { os } = EnvironmentService;
    const environment = vi
      .spyOn(EnvironmentService, 'getApplicationEnvironment')
      .mockReturnValue(kind);
    onTestFinished(() => {
      environment.mockRestore();
      EnvironmentService.os = os;
      deploymentSettings.crashReports = '';
    });
    useDevice(platform).completeVersion = '8.0.2+71';
    EnvironmentService.os = OS.Linux;
    deploymentSettings.crashReports = address;
    expect(getCrashReportOptions()).toEqual(
      dist && { dsn, release: 'korvel-player@8.0.2+71', environment: kind, dist },
    );
  },
);
