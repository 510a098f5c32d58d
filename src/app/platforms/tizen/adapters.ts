import { FileSystemService } from '../../../core/platform/file-system-service';
import { PlayerUpdateService } from '../../../core/platform/player-update-service';
import { ScreenshotService } from '../../../core/platform/screenshot-service';
import { UsbSerialService } from '../../../core/platform/usb-serial-service';
import { TizenFileSystemService } from './tizen-file-system-service';
import { TizenPlayerUpdateService } from './tizen-player-update-service';
import { TizenScreenshotService } from './tizen-screenshot-service';
import { TizenSystemInfoService } from './tizen-system-info-service';
import { TizenUsbSerialService } from './tizen-usb-serial-service';

export function createSystemInfoService(): TizenSystemInfoService {
  return new TizenSystemInfoService();
}

export function installServices(): void {
  FileSystemService.instance = new TizenFileSystemService();
  UsbSerialService.createInstance = () => new TizenUsbSerialService();
  ScreenshotService.instance = new TizenScreenshotService();
  PlayerUpdateService.instance = new TizenPlayerUpdateService();
}
