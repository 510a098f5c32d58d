import type {
  Display,
  DisplayError,
  DisplayFile,
  DisplayFileHandle,
  DisplayStream,
  FileMode,
} from '../../src/app/platforms/tizen/display-interfaces';
import {
  askNow,
  type Entry,
  type Listener,
  note,
  saveScreen,
  serveFile,
  settings,
  standIn,
  type Status,
  toBytes,
  toText,
} from './host.page';

/**
 * A version such as "6.5" is read as a number, and "4.0" gives false.
 */
const hasHandles = parseFloat(settings.tizenVersion) >= 5;

/** Calls back later, as the display does. */
function later<Result>(
  work: () => Result,
  onSuccess: (result: Result) => void,
  onError: (error: DisplayError) => void,
): void {
  // The work starts after the caller has returned, and what it throws goes to onError. An error
  // thrown by onSuccess itself doesn't, as both handlers hang on the same promise.
  Promise.resolve()
    .then(work)
    .then(onSuccess, ({ code, message }: { code?: string; message: string }) => {
      // The code comes from the file system of the server, which sends it along with the message.
      onError({ name: code === 'ENOENT' ? 'NotFoundError' : 'IOError', message });
    });
}

function open(path: string, mode: FileMode): DisplayStream & DisplayFileHandle {
  // Has to come before the status request, which fails for a missing file. A file opened with "w"
  // therefore starts with 0 bytes available.
  if (mode === 'w') askNow('disk/create', [path]);
  const bytesAvailable = askNow<Status>('disk/stat', [path]).size;
  // Each write is added to the end of the file and is done when the call returns. On a full disk
  // it throws.
  const write = (data: string | Blob | Uint8Array) => askNow('disk/append', [path], data);
  standIn.openFiles++;
  return {
    bytesAvailable,
    readBase64: (count) => askNow('disk/read', [path, 0, count]),
    readString: () => toText(askNow('disk/read', [path])),
    write,
    writeString: write,
    // The slice is a copy without a type, so the request gets no content type from it.
    writeBlob: (blob) => write(blob.slice()),
    writeBytes: write,
    writeBase64: (base64) => write(toBytes(base64)),
    close: () => void standIn.openFiles--,
  };
}

/**
 * Throws if nothing lies at the path. The size is the one at this moment and doesn't follow later
 * writes.
 */
function resolve(path: string): DisplayFile {
  const { size } = askNow<Status>('disk/stat', [path]);
  const list = () => askNow<Entry[]>('disk/list', [path]);
  return {
    name: path.split('/').at(-1)!,
    fileSize: size,
    toURI: () => serveFile(path.split('/').map(encodeURIComponent).join('/')),
    resolve: (name) => resolve(`${path}/${name}`),
    createFile(name) {
      // The disk itself would empty the existing file.
      if (list().some((entry) => entry.name === name)) throw new Error('Overwrite is not allowed');
      askNow('disk/create', [`${path}/${name}`]);
      return resolve(`${path}/${name}`);
    },
    createDirectory(name, _parents, onSuccess, onError) {
      const create = () => askNow('disk/createFolder', [`${path}/${name}`]);
      // From version 5 on, the outcome goes to the callbacks. Before that, the folder is there
      // when the call returns, and a failure is thrown.
      return hasHandles ? later(create, onSuccess!, onError!) : create();
    },
    deleteDirectory: (target, recursive, ...callbacks) =>
      later(() => askNow('disk/remove', [target, { recursive }]), ...callbacks),
    deleteFile: (target, ...callbacks) =>
      later(() => askNow('disk/remove', [target]), ...callbacks),
    listFiles: (...callbacks) => later<Pick<DisplayFile, 'name'>[]>(list, ...callbacks),
    copyTo: (from, to, _overwrite, ...callbacks) =>
      later(() => askNow('disk/copy', [from, to]), ...callbacks),
    moveTo: (from, to, _overwrite, ...callbacks) =>
      later(() => askNow('disk/rename', [from, to]), ...callbacks),
    // Opens when the work runs, so a missing file is reported to onError.
    openStream: (mode, onSuccess, onError) => later(() => open(path, mode), onSuccess, onError),
  };
}

const display = globalThis as unknown as Display;

display.tizen = {
  systeminfo: {
    getCapability: (key) => (key.endsWith('tizenid') ? 'ab+cd/ef' : settings.tizenVersion),
  },
  filesystem: {
    // The inner resolve is the function above, not this method.
    resolve: (location, onSuccess, onError) => later(() => resolve(location), onSuccess, onError),
    openFile: hasHandles ? open : undefined!,
  },
};

// These two come with the scripts that the player adds to the page.
standIn.on('$WEBAPIS', () => {
  // Set when the script runs, not before, so the player has to wait for it to load.
  display.webapis = { productinfo: { getRealModel: () => 'Stand-in display' } };
});

standIn.on('$B2BAPIS', () => {
  // The listener of the open port. The one "serial" handler below looks it up for each message,
  // and closing clears it, after which input is dropped.
  let onRead: Listener | undefined;
  standIn.on('serial', (data) => onRead?.({ data }));
  const capture = () => {
    // Creating a file doesn't create its folder. A folder that already exists is no error.
    askNow('disk/createFolder', ['/tmp']);
    saveScreen('/tmp/screen.jpg');
    return '/tmp/screen.jpg';
  };
  display.b2bapis = {
    serialport: {
      open(port, options, listener) {
        note('serial.open', { port, ...options });
        onRead = listener;
        // Any other port is noted too, but reported as not opened.
        return port === 'PORT1';
      },
      writeData(_port, data) {
        note('serial.write', data);
        return true;
      },
      close() {
        note('serial.close');
        onRead = undefined;
        return true;
      },
    },
    b2bcontrol: { captureScreen: (...callbacks) => later(capture, ...callbacks) },
    paymentdownload: { update: (path) => note('update', path) },
  };
});
