import { loadHostModule } from '../host-modules';
import type { SerialStream, SerialStreamOptions } from '../shared/stream-serial-service';

export interface DeviceInformation {
  deviceUniqueId: string;
  version: string | number;
  model: string;
}

/** Leads to the program that hosts the page on the device. */
export interface HostMessagePort {
  PostBSMessage(message: object): void;
  onbsmessage?: (event: { data?: { event?: string } }) => void;
}

interface CaptureOptions {
  fileName: string;
  quality?: number;
  fileType: 'JPEG';
  width: number;
  height: number;
}

/** What the player calls of a signage player: the page's own objects, and those of `openDeviceInterface`. */
interface DeviceObjects {
  BSDeviceInfo?: new () => DeviceInformation;
  BSMessagePort: new () => HostMessagePort;
  HostConfigurationClass?: new () => { getConfig(): Promise<{ hostName?: string }> };
  NetworkhotplugClass?: new () => {
    addEventListener(
      type: 'networkhotplugevent',
      listener: (event: { attached: boolean }) => void,
    ): void;
  };
  ScreenshotClass?: new () => { asyncCapture(options: CaptureOptions): Promise<unknown> };
  SystemClass: new () => { reboot(): void };
  SerialPortListClass?: new () => { getList(): Promise<{ fid: string; path: string }[]> };
  BrightSignBinding?: unknown;
}

interface SerialStreamLibrary {
  SerialPortStream: new (options: SerialStreamOptions & { binding: unknown }) => SerialStream;
}

export const device = globalThis as unknown as DeviceObjects;

/** The card as the host's file module sees it. The page sees it as "/sd:" on its own origin. */
export const cardFolder = '/storage/sd';

export const loadSerialStreams = () => loadHostModule<SerialStreamLibrary>('@serialport/stream');
