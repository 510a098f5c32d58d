import {
  type SerialStream,
  type SerialStreamOptions,
  StreamSerialService,
} from '../shared/stream-serial-service';
import { device, loadSerialStreams } from './device-objects';

/** The number that the device itself gives to its first USB port. */
const firstUsbNumber = 2;

export class BrightSignUsbSerialService extends StreamSerialService {
  override async list(): Promise<string[]> {
    if (!device.SerialPortListClass || !device.BrightSignBinding) {
      throw new Error('No BrightSignBinding library loaded!');
    }
    const ports = await new device.SerialPortListClass().getList();
    this.mapUSBPortList.clear();
    return ports
      .filter(({ fid }) => fid.startsWith('USB'))
      .map(({ path }, index) => {
        this.mapUSBPortList.set(`USB${index}`, path).set(String(firstUsbNumber + index), path);
        return `USB${index}`;
      });
  }

  protected createPort(options: SerialStreamOptions): SerialStream {
    const { SerialPortStream } = loadSerialStreams();
    return new SerialPortStream({ ...options, binding: device.BrightSignBinding });
  }

  protected override describeOpeningFailure(cause: Error): Error {
    return new Error(`Error opening port: ${cause.message}`, { cause });
  }

  protected override describeWriteFailure(cause: Error): Error {
    return new Error('Failed to send data!', { cause });
  }
}
