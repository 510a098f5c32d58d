import { LoggerService } from '../../core/logging/logger-service';
import { PromiseUtils } from '../../core/utils/promise-utils';

/** Milliseconds. */
const longestEmptying = 5000;

/** Pages without a secure origin have none. */
export function hasResponseCaches(): boolean {
  return 'caches' in globalThis;
}

/** Opening a cache would create it. */
export async function findResponseCache(name: string): Promise<Cache | undefined> {
  return hasResponseCaches() && (await caches.has(name)) ? caches.open(name) : undefined;
}

/** Fails only if the cache stays. */
export async function deleteResponseCache(name: string): Promise<void> {
  const cache = await findResponseCache(name);
  if (!cache) {
    return;
  }
  await caches.delete(name);
  // Chromium keeps the data for as long as any page or worker holds the cache.
  const emptying = cache.keys().then((keys) => Promise.all(keys.map((key) => cache.delete(key))));
  // One that has fallen silent never lists its entries.
  await PromiseUtils.waitUntil(emptying, longestEmptying, false).catch((error: unknown) => {
    LoggerService.warn('cache', `Fail to empty the deleted cache ${name}`, error);
  });
}

/** The addresses of a cache's entries, as `normalizeUrl` gives them. */
export async function listResponseCache(name: string): Promise<Set<string>> {
  const requests = await (await findResponseCache(name))?.keys();
  return new Set(requests?.map(({ url }) => normalizeUrl(url)));
}

/** An address as response caches compare it: absolute, encoded, and without fragment. */
export function normalizeUrl(url: string): string {
  return new URL(url, document.baseURI).href.split('#', 1)[0];
}
