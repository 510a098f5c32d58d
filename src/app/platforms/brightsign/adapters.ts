/*
 * Puts the BrightSign versions of the platform services where the rest of the program looks for
 * them. Screenshots and USB serial are installed for every kind of application, the file system,
 * the in-app browser and updates only for the player. The system info service is handed to the
 * caller instead of being installed here.
 */
import { EnvironmentService } from '../../../core/environment/environment-service';
import { FileSystemService } from '../../../core/platform/file-system-service';
import { InAppBrowserService } from '../../../core/platform/in-app-browser-service';
import { PlayerUpdateService } from '../../../core/platform/player-update-service';
import { ScreenshotService } from '../../../core/platform/screenshot-service';
import { UsbSerialService } from '../../../core/platform/usb-serial-service';
import { getHostProcess } from '../host-modules';
import { BrightSignFileSystemService } from './brightsign-file-system-service';
import { BrightSignInAppBrowserService } from './brightsign-in-app-browser-service';
import { BrightSignPlayerUpdateService } from './brightsign-player-update-service';
import { BrightSignScreenshotService } from './brightsign-screenshot-service';
import { BrightSignSystemInfoService } from './brightsign-system-info-service';
import { BrightSignUsbSerialService } from './brightsign-usb-serial-service';
import { cardFolder } from './device-objects';

/**
 * Each call starts a service with a timer and window listeners of its own.
 */
export function createSystemInfoService(): BrightSignSystemInfoService {
  return new BrightSignSystemInfoService();
}

export function installServices(): void {
  ScreenshotService.instance = new BrightSignScreenshotService();
  // A maker rather than an instance: each call of it gives a new adapter.
  UsbSerialService.createInstance = () => new BrightSignUsbSerialService();
  if (EnvironmentService.applicationKind === 'player') {
    // Relative paths in the host process then start from the card. Without a host process the step
    // is skipped.
    getHostProcess()?.chdir(cardFolder);
    FileSystemService.instance = new BrightSignFileSystemService();
    InAppBrowserService.instance = new BrightSignInAppBrowserService();
    PlayerUpdateService.instance = new BrightSignPlayerUpdateService();
  }
}
