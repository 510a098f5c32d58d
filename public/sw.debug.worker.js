// Pictures, videos and fonts load their web addresses and never look into a response cache. This worker
// answers them from the copies that the player has downloaded, and lets everything else pass.
// Every browser gets it, whatever its name says: that is fixed, and so is its place beside the page.

/** Neither what an update is still collecting, nor caches in which the query tells entries apart. */
const servedCache = /^(experiences|hcms)\/(?!.*-tmp$)/;

// Milliseconds. A cache of Chromium may never answer again after its page was closed while it wrote to it.
/** For those that the address names. While a film is written to one, it answers late, but has the only copy. */
const longPatience = 60_000;
/** For all others. */
const shortPatience = 1000;

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

// A forced reload opens the page without its worker.
self.addEventListener('message', (event) => {
  if (event.data === 'claim') event.waitUntil(self.clients.claim());
});

self.addEventListener('fetch', (event) => {
  const { request } = event;
  if (mayBeDownloaded(request) && !isPlayerCode(request)) event.respondWith(answer(request));
});

/** Every start waits for these files, and no experience has a copy of them. */
function isPlayerCode({ url, destination }) {
  const isBesidePage = new URL('.', url).href === self.registration.scope;
  return isBesidePage && ['script', 'style', 'worker'].includes(destination);
}

/** The player says so when it wants the server's own answer, to bring a copy up to date. */
function mayBeDownloaded({ method, url, destination, cache, headers }) {
  const { protocol, searchParams } = new URL(url);
  // Older engines call this destination by its name.
  const isReadByScript = destination === '' || destination === 'empty';
  const wantsServer =
    searchParams.get('disable-sw') === 'true' ||
    (isReadByScript && cache === 'no-cache') ||
    // It is meant for a service.
    headers.has('authorization');
  return method === 'GET' && /^https?:$/.test(protocol) && destination !== 'document' && !wantsServer;
}

async function answer(request) {
  const copy = await findCopy(request.url.split('?', 1)[0]).catch((failure) => {
    console.error('The downloaded files could not be searched.', failure);
  });
  if (!copy) return fetch(request);
  const range = /^bytes=(\d*)-(\d*)$/.exec(request.headers.get('range') ?? '');
  return range?.[1] || range?.[2] ? cutOut(copy, range[1], range[2]) : copy;
}

async function findCopy(address) {
  const names = (await caches.keys()).filter((name) => servedCache.test(name));
  const isNamed = (name) => address.includes(`${name.slice(name.indexOf('/'))}/`);
  const others = names.filter((name) => !isNamed(name));
  return (
    (await search(names.filter(isNamed), address, longPatience)) ??
    search(others, address, shortPatience)
  );
}

/** Gives the first copy that one of these caches has. */
function search(names, address, patience) {
  // Fonts and style pictures come through a style sheet's "url(…)", where these three are encoded.
  const spellings = new Set([address, address.replace(/%2[789]/g, decodeURIComponent)]);
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, patience);
    const searches = names.map(async (name) => {
      // Asked by "caches.match", a silent one would keep all others from answering.
      const cache = await caches.open(name);
      for (const key of spellings) {
        const copy = await cache.match(key, { ignoreVary: true });
        if (copy?.ok) resolve(copy);
      }
    });
    Promise.all(searches)
      .then(() => resolve(), reject)
      .finally(() => clearTimeout(timer));
  });
}

/** The blob of a stored response only refers to the disk: no more is read than the range that is played. */
async function cutOut(copy, first, last) {
  const body = await copy.blob();
  const start = first ? Number(first) : Math.max(body.size - Number(last), 0);
  const end = first && last ? Math.min(Number(last) + 1, body.size) : body.size;
  if (start >= end) {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${body.size}` } });
  }
  return new Response(body.slice(start, end, body.type), {
    status: 206,
    headers: {
      'accept-ranges': 'bytes',
      'content-length': String(end - start),
      'content-range': `bytes ${start}-${end - 1}/${body.size}`,
    },
  });
}
