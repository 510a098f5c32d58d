import { LoggerService } from '../logging/logger-service';

/** Which USB devices count, by their product and vendor identifiers. */
export interface SerialPortFilter {
  pid?: number | number[];
  vid?: number | number[];
}

export interface SerialPortOptions extends SerialPortFilter {
  port?: string;
  driver?: string;
  baudRate?: number;
  dataBits?: number;
  stopBits?: number;
  /** 1 is even, anything else none. */
  parity?: number;
  dtr?: boolean;
  rts?: boolean;
  sleepOnPause?: boolean;
}

/** The connection of one user of a serial port. The operations of the platforms complete later. */
export class CommonUsbSerialService {
  /** From the name of a port to the platform's own reference to it. */
  mapUSBPortList = new Map<string, string>();

  /** The names of the ports; the phone shell needs the filter. */
  async list(_filter?: SerialPortFilter): Promise<string[]> {
    LoggerService.error('player', 'usb-serial-service list method not implemented.');
    throw new Error('Method not implemented');
  }

  open(_options: SerialPortOptions): Promise<unknown> | null {
    return reportMissing('open');
  }

  write(_text: string): Promise<unknown> | null {
    return reportMissing('write');
  }

  close(): Promise<unknown> | null {
    return reportMissing('close');
  }

  /** The callback receives each piece of text as it comes in. */
  registerReadCallback(_callback: (text: string) => void): Promise<unknown> | null {
    return reportMissing('registerReadCallback');
  }

  isConnected(): Promise<boolean> | null {
    return reportMissing('isConnected');
  }

  dispose(): Promise<unknown> | null {
    return reportMissing('dispose');
  }

  _numberToParityFlag(parity?: number): 'even' | 'none' {
    return parity === 1 ? 'even' : 'none';
  }
}

export class UsbSerialService {
  /** Replaced by the start-up; gives nothing where the platform has no serial ports. */
  static createInstance: () => CommonUsbSerialService | undefined = () => undefined;

  /** A new one for each caller. */
  static getInstance(): CommonUsbSerialService | undefined {
    return UsbSerialService.createInstance();
  }
}

function reportMissing(operation: string): null {
  LoggerService.error('player', `usb-serial-service : ${operation} method not implemented.`);
  return null;
}
