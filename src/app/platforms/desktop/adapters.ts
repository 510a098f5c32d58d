import { EnvironmentService } from '../../../core/environment/environment-service';
import { DesktopShell } from '../../../core/platform/desktop-shell';
import { DeviceService } from '../../../core/platform/device-service';
import { FileSystemService } from '../../../core/platform/file-system-service';
import { InAppBrowserService } from '../../../core/platform/in-app-browser-service';
import { OS } from '../../../core/platform/os';
import { PlayerUpdateService } from '../../../core/platform/player-update-service';
import { ScreenshotService } from '../../../core/platform/screenshot-service';
import { UsbSerialService } from '../../../core/platform/usb-serial-service';
import { DiskFileSystemService } from '../disk/disk-file-system-service';
import { MobileDeviceService } from '../phone/mobile-device-service';
import { DesktopInAppBrowserService } from './desktop-in-app-browser-service';
import { DesktopPlayerUpdateService } from './desktop-player-update-service';
import { DesktopScreenshotService } from './desktop-screenshot-service';
import { DesktopSystemInfoService } from './desktop-system-info-service';
import { DesktopUsbSerialService } from './desktop-usb-serial-service';
import { shell } from './shell-modules';

export function createSystemInfoService(): DesktopSystemInfoService {
  // Before anybody reads the page's address: the shell hears of kiosk mode then, and never again.
  DesktopShell.channel = shell.channel();
  return new DesktopSystemInfoService();
}

export function installServices(): void {
  const host = shell.process();
  FileSystemService.instance = new DiskFileSystemService({
    workingDirectory: host.cwd(),
    dataRoot: host.env['KORVELDATA'],
    contentRoot: host.env['HCMSDATA'],
    sourcePrefix: 'media:///',
  });
  InAppBrowserService.instance = new DesktopInAppBrowserService();
  UsbSerialService.createInstance = () => new DesktopUsbSerialService();
  DeviceService.instance = new MobileDeviceService();
  ScreenshotService.instance = new DesktopScreenshotService();
  if (EnvironmentService.os === OS.Windows) {
    PlayerUpdateService.instance = new DesktopPlayerUpdateService(shell.channel());
  }
}
