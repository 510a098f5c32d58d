/*
 * Is loaded into a test page as a module, where `start` installs the platform services for the
 * device found there and hands them out in one object. The instances are fetched only after the
 * installation has finished.
 */
import { initPlatformServices } from '../../src/app/platforms/platform-services';
import { deploymentSettings } from '../../src/core/environment/deployment-settings';
import { EnvironmentService } from '../../src/core/environment/environment-service';
import { DeviceService } from '../../src/core/platform/device-service';
import { FileSystemService } from '../../src/core/platform/file-system-service';
import { InAppBrowserService } from '../../src/core/platform/in-app-browser-service';
import { PlayerUpdateService } from '../../src/core/platform/player-update-service';
import { ScreenshotService } from '../../src/core/platform/screenshot-service';
import { SystemInfoService } from '../../src/core/platform/system-info-service';
import { UsbSerialService } from '../../src/core/platform/usb-serial-service';
import { hasOldCache, migrateOldCache } from '../../src/loading/fetch/old-caches';

/** The services that the start-up installs on the page's device, without the player around them. */
export async function start() {
  // Set first, so that it already holds for everything that the installation runs.
  EnvironmentService.applicationKind = 'player';
  await initPlatformServices();
  return {
    files: FileSystemService.getInstance(),
    information: SystemInfoService.getInstance(),
    screenshots: ScreenshotService.getInstance(),
    updates: PlayerUpdateService.getInstance(),
    browser: InAppBrowserService.getInstance(),
    screen: DeviceService.getInstance(),
    // A function, so that the serial service is asked for when a test wants it and not at the
    // start. The `!` takes for granted that the platform has one.
    createSerial: () => UsbSerialService.getInstance()!,
    deploymentSettings,
    hasOldCache,
    migrateOldCache,
  };
}
