/// <reference lib="webworker" />
// Caches the app, so that it opens on a bad network, and handles taps on notifications.

const PAGE = '/';
const CACHE = 'app';
/** The payloads of tapped notifications, for the pages that they open. */
const TAPPED_NOTIFICATIONS = 'tapped_notifications';
/** If the page takes longer than this to load, the cached page is used. */
const PAGE_TIMEOUT_MS = 4000;
/**
 * Short, since a suspended page never replies, and some browsers only
 * allow a page to be focused within a second after the tap.
 */
const CLIENT_REPLY_TIMEOUT_MS = 800;
/** The names of the app's scripts and styles, as they appear in the files that load them. */
const BUNDLE_FILE = /\/([\w~-]+-[\w-]{8}\.(?:js|css))/g;
const MAX_RETRIES = 100;
const RETRY_DELAY_MS = 300;

self.addEventListener('install', () => self.skipWaiting());

self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('message', (event) => {
  if (event.data?.type === 'keep_files') event.waitUntil(cacheFiles(event.data.script));
});

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== self.location.origin) return;
  // Links can also open a picture or a reply from the service, which aren't pages of the app.
  if (request.mode === 'navigate' && pathname === PAGE) event.respondWith(openPage(event));
  else if (pathname.startsWith('/bundle/')) event.respondWith(fromCache(request));
  else if (/^\/(assets|icons)\//.test(pathname)) event.respondWith(staleWhileRevalidate(event));
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openApp(String(event.notification.data ?? '')));
});

/**
 * Caches all files that the open page may load later, starting from `script`, and those that the cached page
 * needs, which may be newer. Deletes files of other versions, unless another open page may need them.
 */
async function cacheFiles(script) {
  const cache = await caches.open(CACHE);
  const needed = new Set([PAGE, new URL(script).pathname]);
  let retries = 0;
  let isComplete = true;
  // Loads one file at a time, to leave bandwidth for what the user opens in the meantime.
  for (const file of needed) {
    const reply = (await cache.match(file)) ?? (await fetchAndCache(cache, file).catch(() => null));
    if (reply?.ok) {
      for (const [, name] of (await reply.text()).matchAll(BUNDLE_FILE))
        needed.add(`/bundle/${name}`);
    } else if (reply && retries < MAX_RETRIES) {
      // During a rolling update, another gateway may have the file. Retry it after the other files.
      retries += 1;
      needed.delete(file);
      needed.add(file);
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    } else {
      // The file will be cached when the app first requests it.
      isComplete = false;
    }
  }
  const pages = await self.clients.matchAll({ includeUncontrolled: true });
  if (!isComplete || pages.length > 1) return;
  for (const request of await cache.keys()) {
    const { pathname } = new URL(request.url);
    if (/\/bundle\/.*\.(js|css)$/.test(pathname) && !needed.has(pathname))
      await cache.delete(request);
  }
}

/** Prefers the page from the network, since it contains the addresses of the servers. */
async function openPage(event) {
  const cache = await caches.open(CACHE);
  const cached = await cache.match(PAGE);
  const fresh = fetch(event.request).then(async (reply) => {
    if (reply.ok) await cache.put(PAGE, reply.clone());
    return reply;
  });
  if (!cached) return fresh;
  event.waitUntil(fresh.catch(() => {}));
  const late = new Promise((resolve) => setTimeout(resolve, PAGE_TIMEOUT_MS, cached));
  return Promise.race([fresh.catch(() => cached), late]);
}

/** For files whose names change with their content. */
async function fromCache(request) {
  const cache = await caches.open(CACHE);
  return (await cache.match(request)) ?? fetchAndCache(cache, request);
}

/** For pictures and sounds. Returns the cached file, and updates the cache for the next request. */
async function staleWhileRevalidate(event) {
  const cache = await caches.open(CACHE);
  const cached = await cache.match(event.request);
  const fresh = fetchAndCache(cache, event.request);
  if (!cached) return fresh;
  event.waitUntil(fresh.catch(() => {}));
  return cached;
}

async function fetchAndCache(cache, request) {
  const reply = await fetch(request);
  if (reply.status === 200) await cache.put(request, reply.clone());
  return reply;
}

async function openApp(payload) {
  const clients = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  const client = clients.length > 1 ? await clientFor(clients, payload) : clients[0];
  if (!client) {
    await self.clients.openWindow(await notificationUrl(payload));
    return;
  }
  await client.focus().catch(() => {});
  client.postMessage({ type: 'notification_tap', payload });
}

/**
 * Stores the payload for a new page, and returns the URL with which the page finds it. The URL doesn't
 * contain the payload itself, since any site could link to a forged one.
 */
async function notificationUrl(payload) {
  const address = `${PAGE}?notification=${crypto.randomUUID()}`;
  try {
    const cache = await caches.open(TAPPED_NOTIFICATIONS);
    await cache.put(address, new Response(payload));
  } catch {
    // The phone's storage is full. Open the app anyway.
  }
  return address;
}

/**
 * Chooses the page to which the notification belongs. If there is none, chooses a page that is too busy to
 * reply, or else the most recently used one.
 */
function clientFor(clients, payload) {
  const unanswered = new Set(clients);
  const isApp = ({ url }) => new URL(url).pathname === PAGE;
  return new Promise((resolve) => {
    const chooseFallback = () => resolve([...unanswered].find(isApp) ?? clients[0]);
    setTimeout(chooseFallback, CLIENT_REPLY_TIMEOUT_MS);
    for (const client of clients) {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data: isMatch }) => {
        unanswered.delete(client);
        if (isMatch) resolve(client);
        else if (unanswered.size === 0) chooseFallback();
      };
      client.postMessage({ type: 'notification_question', payload }, [port2]);
    }
  });
}
