import { LoggerService } from '../../../core/logging/logger-service';
import {
  CommonUsbSerialService,
  type SerialPortOptions,
} from '../../../core/platform/usb-serial-service';

type Completion = (failure?: Error | null) => void;

/** A port of the serial library, which the host supplies. */
export interface SerialStream {
  readonly isOpen: boolean;
  open(done: Completion): void;
  write(text: string, done: Completion): unknown;
  close(done: Completion): void;
  on(event: 'data', listener: (chunk: Uint8Array) => void): unknown;
  on(event: 'error' | 'close', listener: Completion): unknown;
}

export interface SerialStreamOptions {
  path: string;
  baudRate?: number;
  dataBits: number;
  stopBits: number;
  parity: 'even' | 'none';
  autoOpen: false;
}

/** One port and one read callback, over the serial library. `list` fills the map of the ports' paths. */
export abstract class StreamSerialService extends CommonUsbSerialService {
  private serial: SerialStream | undefined;
  /** Kept for as long as the port is being opened or is open. */
  private opening: Promise<string> | undefined;
  private lastClosing: Promise<unknown> = Promise.resolve();
  private onRead: ((text: string) => void) | undefined;
  private readonly unfinishedWrites = new Set<Completion>();

  protected abstract createPort(options: SerialStreamOptions): SerialStream;

  override open(options: SerialPortOptions): Promise<string> {
    if (!this.opening) {
      const forget = () => {
        if (this.opening === opening) this.opening = undefined;
      };
      const opening: Promise<string> = this.lastClosing.then(() => this.connect(options, forget));
      opening.catch(forget);
      this.opening = opening;
    }
    return this.opening;
  }

  override async write(text: string): Promise<void> {
    const { serial } = this;
    // The library would hold the text until the port opens again, which it never does.
    if (!serial?.isOpen) {
      throw this.describeWriteFailure(new Error('Port is not open'));
    }
    await new Promise<void>((resolve, reject) => {
      const finish: Completion = (failure) => {
        this.unfinishedWrites.delete(finish);
        return failure ? reject(this.describeWriteFailure(failure)) : resolve();
      };
      this.unfinishedWrites.add(finish);
      serial.write(text, finish);
    });
  }

  /** Also closes a port that is still being opened. */
  override close(): Promise<void> {
    const closing = Promise.allSettled([this.lastClosing, this.opening]).then(async () => {
      const { serial } = this;
      if (serial?.isOpen) {
        await complete((done) => serial.close(done));
      }
    });
    this.opening = undefined;
    this.lastClosing = Promise.allSettled([closing]);
    return closing;
  }

  override async registerReadCallback(callback: (text: string) => void): Promise<void> {
    this.onRead = callback;
  }

  override async isConnected(): Promise<boolean> {
    return this.serial?.isOpen ?? false;
  }

  override dispose(): Promise<void> {
    this.onRead = undefined;
    return this.close();
  }

  protected describeOpeningFailure(failure: Error): Error {
    return failure;
  }

  protected describeWriteFailure(failure: Error): Error {
    return failure;
  }

  private async connect(options: SerialPortOptions, onClosed: () => void): Promise<string> {
    const { port = '', baudRate, dataBits = 8, stopBits = 1 } = options;
    await this.list();
    try {
      const path = this.mapUSBPortList.get(port);
      if (path === undefined) {
        throw new Error(`Unknown port '${port}'`);
      }
      const parity = this._numberToParityFlag(options.parity);
      const serial = this.createPort({
        path,
        baudRate,
        dataBits,
        stopBits,
        parity,
        autoOpen: false,
      });
      this.listen(serial, onClosed);
      await complete((done) => serial.open(done));
      this.serial = serial;
    } catch (failure) {
      throw this.describeOpeningFailure(failure as Error);
    }
    return `Serial port opened on ${port}`;
  }

  private listen(serial: SerialStream, onClosed: () => void): void {
    // A character can be cut between two chunks.
    const decoder = new TextDecoder();
    serial.on('data', (chunk) => {
      const text = decoder.decode(chunk, { stream: true });
      if (text) this.onRead?.(text);
    });
    const end: Completion = (reason) => {
      onClosed();
      this.unfinishedWrites.forEach((finish) => finish(reason ?? new Error('Port is not open')));
    };
    serial.on('close', end);
    serial.on('error', (failure) => {
      LoggerService.warn('platform', 'Serial port:', failure);
      // When the closing of an unplugged port fails, the library tells of nothing else.
      if (!serial.isOpen) end(failure);
    });
  }
}

function complete(start: (done: Completion) => void): Promise<void> {
  return new Promise((resolve, reject) => {
    start((failure) => (failure ? reject(failure) : resolve()));
  });
}
