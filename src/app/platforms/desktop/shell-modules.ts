import type { DesktopShellChannel } from '../../../core/platform/desktop-shell';
import { getHostProcess, loadHostModule } from '../host-modules';
import type { SerialStream, SerialStreamOptions } from '../shared/stream-serial-service';

// What the player calls of the modules that the desktop shell offers to the page.

interface OperatingSystem {
  hostname(): string;
  platform(): string;
  version(): string;
  release(): string;
  tmpdir(): string;
}

interface Processes {
  execFile(file: string, done: (failure: Error | null, output: string) => void): void;
}

export interface PageImage {
  toPNG(): Uint8Array;
  toJPEG(quality: number): Uint8Array;
}

interface Windows {
  getCurrentWindow(): { capturePage(): Promise<PageImage> };
}

interface SerialLibrary {
  SerialPort: {
    new (options: SerialStreamOptions): SerialStream;
    list(): Promise<{ path: string }[]>;
  };
}

interface NetworkInterface {
  mac?: string;
  virtual?: boolean;
  internal?: boolean;
  ip4?: string;
  ip6?: string;
  type?: string;
}

/** A machine need not tell any of the fields. */
export interface Hardware {
  networkInterfaces(): Promise<NetworkInterface | NetworkInterface[]>;
  blockDevices(): Promise<{ type?: string; removable?: boolean; serial?: string }[]>;
  diskLayout(): Promise<{ serialNum?: string }[]>;
  system(): Promise<{ uuid?: string; manufacturer?: string; model?: string; serial?: string }>;
  cpu(): Promise<{ processors?: number }>;
  bios(): Promise<{ vendor?: string; version?: string }>;
}

export const shell = {
  process: () => getHostProcess()!,
  channel: () => loadHostModule<{ ipcRenderer: DesktopShellChannel }>('electron').ipcRenderer,
  windows: () => loadHostModule<Windows>('@electron/remote'),
  os: () => loadHostModule<OperatingSystem>('os'),
  processes: () => loadHostModule<Processes>('child_process'),
  serial: () => loadHostModule<SerialLibrary>('serialport'),
  hardware: () => loadHostModule<Hardware>('systeminformation'),
};
