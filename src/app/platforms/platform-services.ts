import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { DeviceService } from '../../core/platform/device-service';
import { Platform } from '../../core/platform/platform';
import { SystemInfoService } from '../../core/platform/system-info-service';
import { UsbSerialService } from '../../core/platform/usb-serial-service';
import { MobileSystemInfoService } from './phone/mobile-system-info-service';
import { platformAdapters } from './platform-adapters';

/** Finds out where the page runs, and installs the services of that platform. */
export async function initPlatformServices(): Promise<void> {
  const host = await findHost();
  if (host === Platform.BrightSign || host === Platform.Desktop) {
    // First of all: modules that kept the page's own function would never read a local file.
    const { installLocalFileFetch } = await import('./local-files/local-file-fetch');
    installLocalFileFetch();
  }
  const hostAdapters = host && (await platformAdapters.get(host)?.());
  SystemInfoService.instance =
    hostAdapters?.createSystemInfoService?.() ?? new MobileSystemInfoService();
  await EnvironmentService.getDeviceInfo();

  UsbSerialService.createInstance = () => {
    LoggerService.error('player', 'USB Serial Service is not availble.');
    return undefined;
  };
  const { platform } = EnvironmentService;
  (await platformAdapters.get(platform)?.())?.installServices();
  if (platform === Platform.Desktop && isKiosk()) {
    await DeviceService.getInstance().keepAwake();
  }
}

/** The device that shows the page, told by its own objects; none in a browser and on a phone. */
async function findHost(): Promise<Platform | undefined> {
  const page = globalThis as {
    tizen?: unknown;
    BSDeviceInfo?: unknown;
    process?: { versions?: Record<string, string> };
  };
  if (page.tizen) {
    const { addInterfaceScripts } = await import('./tizen/interface-scripts');
    addInterfaceScripts();
    return Platform.Tizen;
  }
  if (page.BSDeviceInfo) {
    const { openDeviceInterface } = await import('./brightsign/device-interface');
    return openDeviceInterface() ? Platform.BrightSign : undefined;
  }
  return page.process?.versions?.[Platform.Desktop] ? Platform.Desktop : undefined;
}

function isKiosk(): boolean {
  // The flag is known only after the page's address and the device's memory were read.
  EnvironmentService.getUrlParams();
  return EnvironmentService.isKiosk;
}
