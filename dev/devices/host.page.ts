// What the stand-ins of all hosts share in the page: the line to their server, and their events.

declare const SETTINGS: { server: string; dataFolder: string; tizenVersion: string };

export const settings = SETTINGS;

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each event has values of its own
export type Listener = (...values: any[]) => void;
type Body = string | Blob | Uint8Array;

export interface Entry {
  name: string;
  isDirectory: boolean;
}

export interface Status {
  size: number;
  mtimeMs: number;
  isDirectory: boolean;
}

const listeners = new Map<string, Set<Listener>>();
// The player puts its own in the place of this one.
const { fetch } = globalThis;

export const standIn = {
  /** How many files the player has opened and not closed. */
  openFiles: 0,
  on(name: string, listener: Listener): void {
    listeners.set(name, (listeners.get(name) ?? new Set()).add(listener));
  },
  off(name: string, listener: Listener): void {
    listeners.get(name)?.delete(listener);
  },
  /** Gives how many have heard it. */
  emit(name: string, ...values: unknown[]): number {
    const hearing = [...(listeners.get(name) ?? [])];
    hearing.forEach((listener) => listener(...values));
    return hearing.length;
  },
};
Object.assign(globalThis, { standIn });

/** @param operation such as "disk/stat": a method of `Disk` */
export async function ask<Result = void>(
  operation: string,
  values: unknown[] = [],
  body?: Body,
): Promise<Result> {
  const request = { method: 'POST', body: body as BodyInit };
  return readAnswer(await (await fetch(toAddress(operation, values), request)).text());
}

/** For the operations of a host that are done when they return. */
export function askNow<Result = void>(operation: string, values: unknown[], body?: Body): Result {
  const request = new XMLHttpRequest();
  request.open('POST', toAddress(operation, values), false);
  request.send(body as XMLHttpRequestBodyInit);
  return readAnswer(request.responseText);
}

/** Adds to the `calls` of the device. */
export function note(name: string, ...values: unknown[]): void {
  askNow('note', [], JSON.stringify([name, ...values]));
}

export function toBytes(base64: string): Uint8Array {
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
}

export function toText(base64: string): string {
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(toBytes(base64));
}

/** The address under which the page loads a file of the disk. */
export function serveFile(encodedPath: string): string {
  return `${location.origin}/_disk_/${encodedPath.replace(/^\/|:/g, '')}`;
}

/** Stands for a capture of the screen. As base64. */
export function paintScreen(type = 'image/jpeg'): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 160, height: 90 });
  return canvas.toDataURL(type).split(',')[1];
}

export function saveScreen(path: string): void {
  askNow('disk/create', [path]);
  askNow('disk/append', [path], toBytes(paintScreen()));
}

function toAddress(operation: string, values: unknown[]): string {
  return `${settings.server}/${operation}?values=${encodeURIComponent(JSON.stringify(values))}`;
}

function readAnswer<Result>(text: string): Result {
  const { result, failure } = JSON.parse(text) as { result: Result; failure?: Error };
  if (failure) {
    throw Object.assign(new Error(failure.message), failure);
  }
  return result;
}
