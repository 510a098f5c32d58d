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

/** Counts the bytes of a response while they are read, and holds none of them back. */
export function watchBody(original: Response, onProgress?: ProgressListener | null): WatchedBody {
  // The responses for a device's own files have no stream.
  if (!(original.body instanceof ReadableStream) || hasNoBody(original)) {
    return { response: original, discard: () => undefined };
  }
  const reader = original.body.getReader();
  const report = original.ok ? onProgress : undefined;
  const total = getExpectedLength(original.headers);
  let receivedLength = 0;

  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const { done, value } = await reader.read().catch((failure: unknown) => {
        watched.failure = failure;
        throw failure;
      });
      if (done) {
        if (Number.isNaN(total)) {
          report?.({ receivedLength: 1, contentLength: 1 });
        }
        controller.close();
        return;
      }
      controller.enqueue(value);
      receivedLength += value.length;
      if (!Number.isNaN(total)) {
        // Another origin may hide that it encodes the body, which then outgrows its length.
        report?.({ receivedLength, contentLength: Math.max(total, receivedLength) });
      }
    },
    cancel: (reason) => reader.cancel(reason),
  });
  const watched: WatchedBody = {
    response: new Response(body, original),
    // Only a body that has broken already refuses this.
    discard: () => void reader.cancel().catch(() => undefined),
  };
  return watched;
}

/** Some browsers give these an empty stream, but none lets a response be built with one. */
function hasNoBody({ status }: Response): boolean {
  return [204, 205, 304].includes(status);
}

function getExpectedLength(headers: Headers): number {
  const name = headers.has('content-encoding') ? 'x-file-size' : 'content-length';
  return parseInt(headers.get(name) ?? '', 10);
}
