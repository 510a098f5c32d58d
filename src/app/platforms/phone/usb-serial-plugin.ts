import { type PluginListenerHandle, registerPlugin } from '@capacitor/core';
import type { SerialPortOptions } from '../../../core/platform/usb-serial-service';

export interface UsbDevice {
  device: { productId: number; vendorId: number; deviceId: number };
  port: number;
}

export type UsbEventName = 'connected' | 'detached' | 'data';

export interface UsbEvent {
  /** Of the device that was connected or detached. */
  did?: number;
  data?: string;
}

interface UsbSerialPlugin {
  connectedDevices(): Promise<{ devices: UsbDevice[] }>;
  openSerial(options: SerialPortOptions & { deviceId: number; portNum: number }): Promise<void>;
  closeSerial(): Promise<void>;
  readSerial(): Promise<{ data: string }>;
  writeSerial(options: { data: string }): Promise<void>;
  addListener(
    name: UsbEventName,
    listener: (event: UsbEvent) => void,
  ): Promise<PluginListenerHandle>;
}

/** Takes the plug-in's place in a page without shell, so that a call fails and doesn't hang. */
class UsbSerialWeb implements UsbSerialPlugin {
  async connectedDevices(): Promise<never> {
    throw new Error('Method not implemented.');
  }

  async openSerial(options: object): Promise<never> {
    throw new Error(`Method not implemented: ${JSON.stringify(options)}`);
  }

  async closeSerial(): Promise<never> {
    throw new Error('Method not implemented.');
  }

  async readSerial(): Promise<never> {
    throw new Error('Method not implemented.');
  }

  async writeSerial(options: object): Promise<never> {
    throw new Error(`Method not implemented: ${JSON.stringify(options)}`);
  }

  async addListener(name: string, listener: (event: UsbEvent) => void): Promise<never> {
    listener({});
    throw new Error(`Method '${name}' not implemented.`);
  }
}

export const UsbSerial = registerPlugin<UsbSerialPlugin>('UsbSerial', {
  web: () => new UsbSerialWeb(),
});
