import { fromBase64 } from '../../../core/utils/base64';

export type FileData = string | Blob | Response | ReadableStream<Uint8Array>;

/** Who stops reading early frees the source, which may be a connection. */
export async function* readChunks(data: Exclude<FileData, string>): AsyncGenerator<Uint8Array> {
  // The body of a response for one of the device's own files is no stream yet.
  const body = data instanceof Blob || data instanceof ReadableStream ? data : data.body;
  const reader = new Response(body ?? '').body!.getReader();
  try {
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      yield chunk.value;
    }
  } finally {
    // Only a source that has broken refuses this, and reading has told of that.
    reader.cancel().catch(() => undefined);
  }
}

export function isUtf8(encoding: string): boolean {
  return /^utf-?8$/i.test(encoding);
}

/** For devices that read only base64. What is no UTF-8, or not asked for as such, has a character per byte. */
export function decodeBase64(base64: string, encoding: string): string {
  if (encoding === 'base64') {
    return base64;
  }
  return (isUtf8(encoding) ? tryUtf8(fromBase64(base64)) : undefined) ?? atob(base64);
}

function tryUtf8(bytes: Uint8Array): string | undefined {
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    return undefined;
  }
}
