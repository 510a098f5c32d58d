/*
 * Makes the page look like an Electron shell on Windows. Modules go through offerModules, and
 * process and XMLHttpRequest are replaced on globalThis. Hardware queries are passed to the
 * server, which runs them on the machine it is on, and captures are painted when their bytes are
 * asked for.
 */
import { Platform } from '../../src/core/platform/platform';
import { offerModules, SerialPort } from './host-modules.page';
import { ask, note, paintScreen, serveFile, settings, standIn, toBytes } from './host.page';

// A Windows machine, whose paths differ most from the player's. Its hardware is that of this machine.

const queries = ['networkInterfaces', 'blockDevices', 'diskLayout', 'system', 'cpu', 'bios'];
const image = {
  toPNG: () => toBytes(paintScreen('image/png')),
  toJPEG: () => toBytes(paintScreen()),
};

offerModules({
  electron: { ipcRenderer: { send: note, on: standIn.on, removeListener: standIn.off } },
  '@electron/remote': { getCurrentWindow: () => ({ capturePage: async () => image }) },
  os: {
    hostname: () => 'Stand-in desktop',
    platform: () => 'win32',
    version: () => 'Windows 11 Pro',
    release: () => '10.0.26100',
    tmpdir: () => 'C:\\ProgramData',
  },
  serialport: { SerialPort },
  systeminformation: Object.fromEntries(
    queries.map((name) => [name, () => ask(`hardware/${name}`)]),
  ),
});

Object.assign(globalThis, {
  process: {
    platform: 'win32',
    versions: { [Platform.Desktop]: '40.0.0' },
    env: { KORVELDATA: settings.dataFolder.replaceAll('/', '\\') },
    cwd: () => 'C:\\Programs\\Korvel',
  },
  XMLHttpRequest: class extends XMLHttpRequest {
    /**
     * The default has to be spelled out: handing undefined on to super.open would make the request
     * synchronous.
     */
    override open(method: string, url: string, isAsynchronous = true): void {
      const address = url.replace('media:///', serveFile(`${settings.dataFolder}/`));
      super.open(method, address, isAsynchronous);
    }
  },
});
