import { Capacitor, type PluginListenerHandle } from '@capacitor/core';
import {
  CommonUsbSerialService,
  type SerialPortFilter,
  type SerialPortOptions,
} from '../../../core/platform/usb-serial-service';
import { type UsbDevice, type UsbEvent, type UsbEventName, UsbSerial } from './usb-serial-plugin';

export class MobileUsbSerialService extends CommonUsbSerialService {
  private connectedDeviceId: number | undefined;
  private onRead: ((text: string) => void) | undefined;
  private readonly listeners = new Map<UsbEventName, Promise<PluginListenerHandle>>();

  override async list(filter?: SerialPortFilter): Promise<string[]> {
    checkPlugin();
    await this.findDevices(filter);
    return [...this.mapUSBPortList.keys()];
  }

  /** The port "/usb" is the first device. */
  override async open(options: SerialPortOptions): Promise<string> {
    checkPlugin();
    const { port } = options;
    if (isBlank(port)) {
      throw new Error('Port name cannot be empty!');
    }
    const devices = await this.findDevices(options);
    const found = devices[port === '/usb' ? 0 : Number(this.mapUSBPortList.get(port!))];
    if (!found) {
      throw new Error('No device found !');
    }
    await UsbSerial.openSerial({
      ...options,
      deviceId: found.device.deviceId,
      portNum: found.port,
    });
    return port!;
  }

  override async write(data: string): Promise<void> {
    checkPlugin();
    if (isBlank(data)) {
      throw new Error('Data cannot be empty !');
    }
    if (this.connectedDeviceId === undefined) {
      throw new Error('No device connected !');
    }
    await UsbSerial.writeSerial({ data });
  }

  override async close(): Promise<void> {
    checkPlugin();
    await UsbSerial.closeSerial();
    this.connectedDeviceId = undefined;
  }

  /** The first callback stays. */
  override async registerReadCallback(callback: (text: string) => void): Promise<void> {
    checkPlugin();
    this.onRead ??= callback;
    await this.listenOnce('data', ({ data = '' }) => this.onRead?.(data));
  }

  override async isConnected(): Promise<boolean> {
    checkPlugin();
    return this.connectedDeviceId !== undefined;
  }

  override async dispose(): Promise<void> {
    const listeners = [...this.listeners.values()];
    this.listeners.clear();
    this.onRead = undefined;
    await Promise.all(listeners.map(async (listener) => (await listener).remove()));
  }

  private async findDevices({ pid, vid }: SerialPortFilter = {}): Promise<UsbDevice[]> {
    if (pid === undefined || vid === undefined) {
      throw new Error('The product and vendor ids are needed to find a device.');
    }
    await Promise.all([
      this.listenOnce('connected', ({ did }) => {
        this.connectedDeviceId = did ?? this.connectedDeviceId;
      }),
      this.listenOnce('detached', ({ did }) => {
        if (did === this.connectedDeviceId) this.connectedDeviceId = undefined;
      }),
    ]);
    const devices = (await UsbSerial.connectedDevices()).devices.filter(
      ({ device }) =>
        [pid].flat().includes(device.productId) && [vid].flat().includes(device.vendorId),
    );
    this.mapUSBPortList.clear();
    devices.forEach((_, index) => this.mapUSBPortList.set(`USB${index}`, String(index)));
    return devices;
  }

  private async listenOnce(name: UsbEventName, listener: (event: UsbEvent) => void): Promise<void> {
    if (!this.listeners.has(name)) {
      this.listeners.set(name, UsbSerial.addListener(name, listener));
    }
    await this.listeners.get(name);
  }
}

function checkPlugin(): void {
  // What takes its place in a browser counts as available too.
  if (!Capacitor.isNativePlatform() || !Capacitor.isPluginAvailable('UsbSerial')) {
    throw new Error('No plugin usbserial loaded !');
  }
}

function isBlank(text: unknown): boolean {
  return typeof text !== 'string' || text.trim() === '';
}
