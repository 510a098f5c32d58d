/*
 * Plays the native side of a Capacitor shell. The globals at the end announce the plugins and
 * their methods, and calls come back through nativePromise, or through nativeCallback for
 * listeners. Plugin methods turn into disk requests, notes to the server or fixed answers. Events
 * travel through standIn under names such as "UsbSerial.data", and the map of listeners ties each
 * identifier to its event so that it can be removed again.
 */
import {
  ask,
  type Entry,
  type Listener,
  note,
  paintScreen,
  serveFile,
  settings,
  standIn,
  type Status,
  toBytes,
} from './host.page';

// The native half of an Android shell. The shell's own packages in the player hand their calls to it.

type Options = Record<string, string>;
type Plugin = Record<string, (options: Options) => unknown>;

/** Without a directory, the path is an address. */
function locate(path: string, directory?: string): string {
  return directory && !path.startsWith('file:')
    ? `${settings.dataFolder}/${path}`
    : decodeURIComponent(new URL(path).pathname);
}

/**
 * Any failure of the status request counts as absence, not just a missing file.
 */
function exists(file: string): Promise<boolean> {
  return ask('disk/stat', [file]).then(
    () => true,
    () => false,
  );
}

async function appendFile({ path, directory, data, encoding }: Options) {
  // With an encoding, the data is text and goes out as it is. Without one it is base64, perhaps
  // behind a data URL's prefix: of "data:image/png;base64,AAAA" just "AAAA" is decoded.
  const content = encoding ? data : toBytes(data.split(',').at(-1)!);
  await ask('disk/append', [locate(path, directory)], content);
}

const filesystem: Plugin = {
  // Encodes each part of the path by itself, so the slashes stay: "a b/c.jpg" ends in
  // "a%20b/c.jpg". locate undoes this when the address comes back.
  getUri: ({ path, directory }) => ({
    uri: `file://${locate(path, directory).split('/').map(encodeURIComponent).join('/')}`,
  }),
  async stat({ path, directory }) {
    const { size, mtimeMs } = await ask<Status>('disk/stat', [locate(path, directory)]);
    return { size, mtime: mtimeMs };
  },
  async mkdir({ path, directory }) {
    // Has to be checked here, because the disk accepts a folder that already exists.
    if (await exists(locate(path, directory))) throw new Error('Directory exists');
    await ask('disk/createFolder', [locate(path, directory)]);
  },
  rmdir: ({ path, directory, recursive }) =>
    ask('disk/remove', [locate(path, directory), { recursive }]),
  readdir: async ({ path, directory }) => ({
    files: (await ask<Entry[]>('disk/list', [locate(path, directory)])).map(
      ({ name, isDirectory }) => ({ name, type: isDirectory ? 'directory' : 'file' }),
    ),
  }),
  readFile: async ({ path, directory }) => ({
    data: await ask('disk/read', [locate(path, directory)]),
  }),
  async writeFile(options) {
    // Empties the file first, since the disk can only append content.
    await ask('disk/create', [locate(options['path'], options['directory'])]);
    await appendFile(options);
  },
  appendFile,
  deleteFile: ({ path, directory }) => ask('disk/remove', [locate(path, directory)]),
  // Without a directory, locate parses both as addresses, so a bare relative path throws.
  copy: ({ from, to }) => ask('disk/copy', [locate(from), locate(to)]),
  async rename({ from, to, directory }) {
    // The disk's rename would replace an existing file without a word.
    if (await exists(locate(to, directory))) throw new Error('The destination exists');
    await ask('disk/rename', [locate(from, directory), locate(to, directory)]);
  },
};

function noting(plugin: string, ...methods: string[]): Plugin {
  return Object.fromEntries(methods.map((name) => [name, () => note(`${plugin}.${name}`)]));
}

const sensor = { device: { productId: 0x2303, vendorId: 0x067b, deviceId: 1002 }, port: 0 };
// Passes on serial input under the name by which nativeCallback registers the plugin's "data"
// listeners.
standIn.on('serial', (data) => standIn.emit('UsbSerial.data', { data }));

const plugins: Record<string, Plugin> = {
  Filesystem: filesystem,
  BlobWriter: { get_config: () => ({ base_url: `${settings.server}/blob`, auth_token: '' }) },
  Device: {
    getInfo: () => ({ name: 'Stand-in phone', platform: 'android', operatingSystem: 'android' }),
    getId: () => ({ identifier: '5f3a9c1e7b2d4a60' }),
  },
  App: noting('App', 'exitApp', 'minimizeApp'),
  StatusBar: noting('StatusBar', 'show', 'hide'),
  KeepAwake: {
    isSupported: () => ({ isSupported: true }),
    ...noting('KeepAwake', 'keepAwake', 'allowSleep'),
  },
  Screenshot: { getScreenshot: () => ({ base64: `data:image/jpeg;base64,${paintScreen()}` }) },
  UsbSerial: {
    connectedDevices: () => ({ devices: [sensor] }),
    openSerial(options) {
      note('serial.open', options);
      // Sent before openSerial returns, so a listener has to be registered before the port is
      // opened to hear it.
      standIn.emit('UsbSerial.connected', { did: sensor.device.deviceId });
    },
    writeSerial: ({ data }) => note('serial.write', data),
    closeSerial: () => note('serial.close'),
  },
};

/** By the identifiers that the shell gives them. */
const listeners = new Map<string, [event: string, listener: Listener]>();

function removeListeners(isMeant: (id: string, event: string) => boolean): void {
  // A Map may lose entries while it is iterated: the remaining ones are still visited.
  for (const [id, [event, listener]] of listeners) {
    if (isMeant(id, event)) {
      standIn.off(event, listener);
      listeners.delete(id);
    }
  }
}

// Must run before PluginHeaders is built below, which lists the methods from the keys of each
// plugin.
for (const [name, plugin] of Object.entries(plugins)) {
  plugin['removeListener'] = ({ callbackId }) => removeListeners((id) => id === callbackId);
  // The dot ends the plugin's name, so a longer name with the same beginning wouldn't match.
  plugin['removeAllListeners'] = () => removeListeners((_, event) => event.startsWith(`${name}.`));
}

function openBrowser(url: string, _target: string, options: string) {
  note('browser.open', url, options);
  return {
    addEventListener: (name: string, listener: Listener) => standIn.on(`browser.${name}`, listener),
    removeEventListener: (name: string, listener: Listener) =>
      standIn.off(`browser.${name}`, listener),
    executeScript: ({ code }: Options) => note('browser.executeScript', code),
    close: () => note('browser.close', url),
  };
}

Object.assign(globalThis, {
  androidBridge: {},
  cordova: { InAppBrowser: { open: openBrowser } },
  Capacitor: {
    PluginHeaders: Object.entries(plugins).map(([name, plugin]) => ({
      name,
      methods: [
        { name: 'addListener', rtype: 'callback' },
        ...Object.keys(plugin).map((name) => ({ name, rtype: 'promise' })),
      ],
    })),
    // Being async, it turns an error thrown by a plugin's method into a rejection.
    nativePromise: async (plugin: string, method: string, options: Options) =>
      plugins[plugin][method](options),
    nativeCallback(plugin: string, _method: string, { eventName }: Options, listener: Listener) {
      // The identifier is what removeListener later gets as its callbackId.
      const id = crypto.randomUUID();
      listeners.set(id, [`${plugin}.${eventName}`, listener]);
      standIn.on(`${plugin}.${eventName}`, listener);
      return id;
    },
    convertFileSrc: (uri: string) => serveFile(uri.replace('file://', '')),
  },
});
