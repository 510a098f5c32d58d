import {
  type SerialStream,
  type SerialStreamOptions,
  StreamSerialService,
} from '../shared/stream-serial-service';
import { shell } from './shell-modules';

export class DesktopUsbSerialService extends StreamSerialService {
  override async list(): Promise<string[]> {
    const ports = await shell.serial().SerialPort.list();
    this.mapUSBPortList.clear();
    let usbCount = 0;
    for (const { path } of ports) {
      if (path.startsWith('COM')) {
        this.mapUSBPortList.set(path, path);
      } else if (/usb|USB/.test(path)) {
        this.mapUSBPortList.set(`USB${usbCount++}`, path);
      }
    }
    return [...this.mapUSBPortList.keys()];
  }

  protected createPort(options: SerialStreamOptions): SerialStream {
    const { SerialPort } = shell.serial();
    return new SerialPort(options);
  }
}
