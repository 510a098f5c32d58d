// What the player calls of a display. Its scripts load late, so nothing of it is kept in a field.

export interface DisplayError {
  code?: number;
  name: string;
  message: string;
}

type OnSuccess<Result = void> = (result: Result) => void;
type OnError = (error: DisplayError) => void;
type Transfer = (
  from: string,
  to: string,
  overwrite: boolean,
  onSuccess: OnSuccess,
  onError: OnError,
) => void;

export type FileMode = 'r' | 'w' | 'rw';

export interface DisplayStream {
  readonly bytesAvailable: number;
  readBase64(count: number): string;
  write(text: string): void;
  writeBytes(bytes: Uint8Array): void;
  writeBase64(base64: string): void;
  close(): void;
}

/** A file or a folder. */
export interface DisplayFile {
  readonly name: string;
  readonly fileSize?: number;
  toURI(): string;
  resolve(name: string): DisplayFile;
  createFile(name: string): DisplayFile;
  /** Before version 5 it takes the path alone, and is done when it returns. */
  createDirectory(path: string, parents?: boolean, onSuccess?: OnSuccess, onError?: OnError): void;
  deleteDirectory(path: string, recursive: boolean, onSuccess: OnSuccess, onError: OnError): void;
  deleteFile(path: string, onSuccess: OnSuccess, onError: OnError): void;
  listFiles(onSuccess: OnSuccess<Pick<DisplayFile, 'name'>[]>, onError: OnError): void;
  copyTo: Transfer;
  moveTo: Transfer;
  openStream(
    mode: FileMode,
    onSuccess: OnSuccess<DisplayStream>,
    onError: OnError,
    encoding?: string,
  ): void;
}

export interface DisplayFileHandle {
  readString(): string;
  writeString(text: string): void;
  writeBlob(blob: Blob): void;
  write(bytes: Uint8Array): void;
  close(): void;
}

export interface Display {
  tizen: {
    systeminfo: { getCapability(key: string): string | null | undefined };
    filesystem: {
      resolve(
        location: string,
        onSuccess: OnSuccess<DisplayFile>,
        onError: OnError,
        mode: FileMode,
      ): void;
      /** From version 5 on. */
      openFile(location: string, mode: FileMode): DisplayFileHandle;
    };
  };
  webapis?: { productinfo?: { getRealModel(): string } };
  b2bapis?: {
    serialport?: {
      open(port: string, options: object, onRead: (event: { data: string }) => void): boolean;
      writeData(port: string, data: string, length: number): boolean;
      close(port: string): boolean;
    };
    b2bcontrol?: { captureScreen(onSuccess: OnSuccess<string>, onError: OnError): void };
    paymentdownload?: { update(path: string, flag: boolean): void };
  };
}

export const display = globalThis as unknown as Display;

export const capabilities = {
  webApiVersion: 'http://tizen.org/feature/platform.web.api.version',
  deviceId: 'http://tizen.org/system/tizenid',
};

export function resolveFile(location: string, mode: FileMode): Promise<DisplayFile> {
  return new Promise((resolve, reject) => {
    display.tizen.filesystem.resolve(location, resolve, reject, mode);
  });
}

/** Closes the stream after the work, however that ends. */
export async function useStream<Result>(
  file: DisplayFile,
  mode: FileMode,
  work: (stream: DisplayStream) => Result | Promise<Result>,
): Promise<Result> {
  const stream = await new Promise<DisplayStream>((resolve, reject) => {
    file.openStream(mode, resolve, reject, 'UTF-8');
  });
  try {
    return await work(stream);
  } finally {
    stream.close();
  }
}
