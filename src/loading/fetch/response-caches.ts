/** Pages without a secure origin have none. */
export function hasResponseCaches(): boolean {
  return 'caches' in globalThis;
}

/** Opening a cache would create it. */
export async function findResponseCache(name: string): Promise<Cache | undefined> {
  return hasResponseCaches() && (await caches.has(name)) ? caches.open(name) : undefined;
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
