import {
  CommonUsbSerialService,
  type SerialPortOptions,
} from '../../../core/platform/usb-serial-service';
import { display, type DisplayError } from './display-interfaces';

export class TizenUsbSerialService extends CommonUsbSerialService {
  private connected = false;
  private port = 'PORT1';
  private onRead: ((text: string) => void) | undefined;

  override async list(): Promise<string[]> {
    throw new Error('Not available for Tizen!');
  }

  /** A refused port gives false: callers try again by themselves only after an opening that didn't fail. */
  override async open(options: SerialPortOptions): Promise<null | false> {
    const { port = this.port, baudRate, parity, dataBits = 8, stopBits } = options;
    this.connected = false;
    const serial = getSerialInterface('Fail to open serial port');
    const settings = {
      baudRate,
      parity: this._numberToParityFlag(parity),
      dataBits: `BITS${dataBits}`,
      stopBits,
    };
    try {
      this.connected = serial.open(port, settings, ({ data }) => this.onRead?.(data));
    } catch (failure) {
      throw new Error((failure as DisplayError).message, { cause: failure });
    }
    this.port = port;
    return this.connected && null;
  }

  override async write(text: string): Promise<void> {
    if (!getSerialInterface('Failed to send data!').writeData(this.port, text, text.length)) {
      throw new Error('Failed to send data.');
    }
  }

  override async close(): Promise<void> {
    this.connected = false;
    if (!getSerialInterface('Serial port library not loaded !').close(this.port)) {
      throw new Error('Fail to close serial port');
    }
  }

  override async registerReadCallback(callback: (text: string) => void): Promise<void> {
    this.onRead = callback;
  }

  override async isConnected(): Promise<boolean> {
    return this.connected;
  }

  override async dispose(): Promise<void> {
    this.onRead = undefined;
  }
}

function getSerialInterface(failureText: string) {
  const serial = display.b2bapis?.serialport;
  if (!serial) {
    throw new Error(failureText);
  }
  return serial;
}
