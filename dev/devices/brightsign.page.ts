/*
 * Gives the page the modules and globals of a BrightSign player. The modules go to offerModules,
 * which puts them behind a global require, and the rest is set on globalThis. A reboot or an
 * outgoing message is just noted with the device's server, while network and message events reach
 * the player through standIn.
 */
import { offerModules, SerialPort } from './host-modules.page';
import { type Listener, note, saveScreen, standIn } from './host.page';

offerModules({
  '@brightsign/hostconfiguration': class {
    getConfig = async () => ({ hostName: 'Stand-in signage player' });
  },
  '@brightsign/screenshot': class {
    async asyncCapture(options: { fileName: string }) {
      note('capture', options);
      // The capture names the card by its drive, the disk by its mount: "sd:/a.jpg" is saved as
      // "/storage/sd/a.jpg".
      saveScreen(options.fileName.replace('sd:', '/storage/sd'));
    }
  },
  '@brightsign/system': class {
    reboot = () => note('reboot');
  },
  '@brightsign/networkhotplug': class {
    addEventListener(_type: string, listener: Listener) {
      standIn.on('network', listener);
      // Reports a connection once the caller has finished its own setup.
      setTimeout(() => listener({ attached: true }));
    }
  },
  '@brightsign/serialport': {},
  '@brightsign/serialportlist': class {
    getList = async () => [
      { fid: 'RS232', path: '/dev/ttyS0' },
      { fid: 'USB:A/0', path: '/dev/ttyUSB0' },
    ];
  },
  '@serialport/stream': { SerialPortStream: SerialPort },
});

Object.assign(globalThis, {
  process: { platform: 'linux', env: {}, versions: {}, chdir: () => undefined },
  BSDeviceInfo: class {
    deviceUniqueId = 'D7E8A0001234';
    version = '9.0.200';
    model = 'XT1144';
  },
  BSMessagePort: class {
    onbsmessage?: Listener;
    PostBSMessage = (message: object) => note('hostMessage', message);

    constructor() {
      // Looks up onbsmessage when a message arrives, so the handler may be set after construction.
      standIn.on('hostMessage', (data) => this.onbsmessage?.({ data }));
    }
  },
});
