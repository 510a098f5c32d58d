import { onTestFinished, vi } from 'vitest';
import { DatabaseService } from '../../core/storage/database-service';
import { withoutQuery } from '../../core/utils/without-query';

type Answer = string | ((init?: RequestInit) => Response | Promise<Response>);

export interface WebServer {
  /** By their addresses without query. Everything else is "404 Not Found". */
  files: Record<string, Answer>;
  /** The addresses that were asked for, as they went out. */
  requests: string[];
  isGone: boolean;
}

/** Answers the page's `fetch` until the test ends, and then removes what was cached of it. */
export function useWebServer(files: WebServer['files'] = {}): WebServer {
  const server: WebServer = { files, requests: [], isGone: false };
  const fetchFromPage = globalThis.fetch;
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const url = String(input);
    if (!url.startsWith('http')) {
      return fetchFromPage(input, init);
    }
    init?.signal?.throwIfAborted();
    server.requests.push(url);
    if (server.isGone) {
      throw new TypeError('Failed to fetch');
    }
    const answer = server.files[withoutQuery(url)] as Answer | undefined;
    if (typeof answer === 'string') {
      return new Response(answer, { headers: { 'content-length': `${new Blob([answer]).size}` } });
    }
    return answer?.(init) ?? new Response('', { status: 404, statusText: 'Not Found' });
  });
  onTestFinished(async () => {
    fetch.mockRestore();
    await clearCaches();
  });
  return server;
}

/** A response that sends its beginning, and then loses the connection. */
export function breakOff(): Response {
  const chunks = [new TextEncoder().encode('the beginn')];
  const pull = (controller: ReadableStreamDefaultController) => {
    const chunk = chunks.pop();
    return chunk ? controller.enqueue(chunk) : controller.error(new TypeError('network error'));
  };
  return new Response(new ReadableStream({ pull }));
}

/** The texts in a response cache, by their addresses. */
export async function readResponseCache(name: string): Promise<Record<string, string>> {
  const cache = (await caches.has(name)) ? await caches.open(name) : undefined;
  const entries = ((await cache?.keys()) ?? []).map(async (request) => {
    const response = await cache!.match(request);
    return [request.url, await response!.text()] as const;
  });
  return Object.fromEntries(await Promise.all(entries));
}

export async function clearCaches(): Promise<void> {
  await Promise.all((await caches.keys()).map((name) => caches.delete(name)));
  await DatabaseService.cacheDB.entries.clear();
}
