/** In bytes. A body of unknown size is reported once, at its end, as 1 of 1. */
export interface DownloadProgress {
  receivedLength: number;
  contentLength: number;
}

export type ProgressListener = (progress: DownloadProgress) => void;

export interface WatchedBody {
  /** To be read in place of the original. */
  response: Response;
  /** Why the body didn't arrive. Who fails to store it doesn't tell the network's fault from its own. */
  failure?: unknown;
  /** Frees the connection of a body that won't be read to its end. */
  discard(): void;
}

type ChunkReader = Pick<ReadableStreamDefaultReader<Uint8Array>, 'read' | 'cancel'>;

/** Up to this length a body comes in a few chunks, and one report at its end tells as much. */
const shortLength = 256 * 1024;
/** So much arrives within seconds on the slowest line. */
const tinyLength = 16 * 1024;
const bufferLength = 1024 * 1024;

/** @param isTimed whether a long wait for the one report would be taken for a dead line */
export function isShort(response: Response, isTimed = false): boolean {
  return (
    hasStream(response) &&
    getExpectedLength(response.headers) <= (isTimed ? tinyLength : shortLength)
  );
}

/** The bytes of a blob never pass through the page, which makes it much cheaper than a stream. */
export async function receiveWhole(
  original: Response,
  onProgress?: ProgressListener | null,
): Promise<Response> {
  const body = await original.blob();
  if (original.ok && body.size > 0) {
    onProgress?.(toProgress(body.size, getExpectedLength(original.headers)));
  }
  return new Response(body, original);
}

/**
 * Counts the bytes of a response while they are read, and holds none of them back.
 * @param lendsChunks only for a reader that is done with each chunk when it asks for the next
 */
export function watchBody(
  original: Response,
  onProgress?: ProgressListener | null,
  lendsChunks = false,
  onBytes?: () => void,
): WatchedBody {
  if (!hasStream(original)) {
    return { response: original, discard: () => undefined };
  }
  const reader = (lendsChunks && getLendingReader(original.body)) || original.body.getReader();
  const report = original.ok ? onProgress : undefined;
  const total = getExpectedLength(original.headers);
  let receivedLength = 0;

  const source: UnderlyingDefaultSource<Uint8Array> = {
    async pull(controller) {
      const { done, value } = await reader.read().catch((failure: unknown) => {
        watched.failure = failure;
        throw failure;
      });
      onBytes?.();
      if (done) {
        if (Number.isNaN(total)) {
          report?.({ receivedLength: 1, contentLength: 1 });
        }
        controller.close();
        return;
      }
      receivedLength += value.length;
      controller.enqueue(value);
      if (!Number.isNaN(total)) {
        report?.(toProgress(receivedLength, total));
      }
    },
    cancel: (reason) => reader.cancel(reason),
  };
  const watched: WatchedBody = {
    // To read ahead would take a lent chunk back too early.
    response: new Response(new ReadableStream(source, { highWaterMark: 0 }), original),
    // Only a body that has broken already refuses this.
    discard: () => void reader.cancel().catch(() => undefined),
  };
  return watched;
}

/** Reads every chunk into the same memory: fresh memory for each takes half the time of a download. */
function getLendingReader(body: ReadableStream): ChunkReader | undefined {
  let reader: ReadableStreamBYOBReader;
  try {
    reader = body.getReader({ mode: 'byob' });
  } catch {
    // The bodies of older browsers are no byte streams.
    return undefined;
  }
  let buffer = new ArrayBuffer(bufferLength);
  return {
    async read() {
      const chunk = await reader.read(new Uint8Array(buffer));
      buffer = chunk.value?.buffer ?? buffer;
      return chunk;
    },
    cancel: (reason) => reader.cancel(reason),
  };
}

/**
 * The responses for a device's own files have none. Some browsers give an empty one to a status
 * without body, but none lets such a response be built with it.
 */
function hasStream(
  response: Response,
): response is Response & { body: ReadableStream<Uint8Array> } {
  return response.body instanceof ReadableStream && ![204, 205, 304].includes(response.status);
}

/** Another origin may hide that it encodes the body, which then outgrows its length. */
function toProgress(receivedLength: number, expectedLength: number): DownloadProgress {
  return { receivedLength, contentLength: Math.max(expectedLength, receivedLength) };
}

function getExpectedLength(headers: Headers): number {
  const name = headers.has('content-encoding') ? 'x-file-size' : 'content-length';
  return parseInt(headers.get(name) ?? '', 10);
}
