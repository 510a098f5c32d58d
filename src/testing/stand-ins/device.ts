import { onTestFinished } from 'vitest';
import { EnvironmentService } from '../../core/environment/environment-service';
import { Platform } from '../../core/platform/platform';
import {
  CommonSystemInfoService,
  SystemInfoService,
} from '../../core/platform/system-info-service';

class KnownDevice extends CommonSystemInfoService {
  protected override deviceId = 'test-device';
}

/** The test runs as the player on a device of this platform. Gives what the device tells of itself. */
export function useDevice(platform = Platform.Web): CommonSystemInfoService {
  const { applicationKind, platform: formerPlatform } = EnvironmentService;
  const { instance } = SystemInfoService;
  onTestFinished(() => {
    EnvironmentService.applicationKind = applicationKind;
    EnvironmentService.platform = formerPlatform;
    SystemInfoService.instance = instance;
  });
  EnvironmentService.applicationKind = 'player';
  EnvironmentService.platform = platform;
  SystemInfoService.instance = new KnownDevice();
  return SystemInfoService.instance;
}
