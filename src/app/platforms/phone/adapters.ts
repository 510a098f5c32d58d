import { registerPlugin } from '@capacitor/core';
import { DeviceService } from '../../../core/platform/device-service';
import { FileSystemService } from '../../../core/platform/file-system-service';
import { InAppBrowserService } from '../../../core/platform/in-app-browser-service';
import { ScreenshotService } from '../../../core/platform/screenshot-service';
import { UsbSerialService } from '../../../core/platform/usb-serial-service';
import { MobileDeviceService } from './mobile-device-service';
import { MobileFileSystemService } from './mobile-file-system-service';
import { MobileInAppBrowserService } from './mobile-in-app-browser-service';
import { MobileScreenshotService } from './mobile-screenshot-service';
import { MobileUsbSerialService } from './mobile-usb-serial-service';
import { type ApplicationPlugin, PhoneShell, type StatusBarPlugin } from './phone-shell';

export function installServices(): void {
  PhoneShell.application = registerPlugin<ApplicationPlugin>('App');
  PhoneShell.statusBar = registerPlugin<StatusBarPlugin>('StatusBar');
  FileSystemService.instance = new MobileFileSystemService();
  InAppBrowserService.instance = new MobileInAppBrowserService();
  UsbSerialService.createInstance = () => new MobileUsbSerialService();
  DeviceService.instance = new MobileDeviceService();
  ScreenshotService.instance = new MobileScreenshotService();
}
