/// <reference lib="webworker" />
// Keeps the app on the phone, so that it opens on a bad network, and takes taps on notifications.

const PAGE = '/';
const CACHE = 'app';
/** What the tapped notifications carry for the pages that they open. */
const TAPPED_NOTIFICATIONS = 'tapped_notifications';
/** A network that takes longer than this for the page counts as none. */
const PAGE_TIMEOUT_MS = 4000;
/** A sleeping page answers nothing, and some browsers bring one to the front only for a second. */
const CLIENT_REPLY_TIMEOUT_MS = 800;
/** How the app's scripts and styles are named where others load them. */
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
  // A link may also lead to a picture or to a reply of the service: those are no pages of the app.
  if (request.mode === 'navigate' && pathname === PAGE) event.respondWith(openPage(event));
  else if (pathname.startsWith('/bundle/')) event.respondWith(fromCache(request));
  else if (/^\/(assets|icons)\//.test(pathname)) event.respondWith(staleWhileRevalidate(event));
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openApp(String(event.notification.data ?? '')));
});

/**
 * Keeps whatever the open page may load later, of which `script` is a part, and the kept page, which may
 * be a newer one. Files of other versions go once no other page is open that may need them.
 */
async function cacheFiles(script) {
  const cache = await caches.open(CACHE);
  const needed = new Set([PAGE, new URL(script).pathname]);
  let retries = 0;
  let isComplete = true;
  // One at a time: what the user taps on meanwhile has the line for itself.
  for (const file of needed) {
    const reply = (await cache.match(file)) ?? (await fetchAndCache(cache, file).catch(() => null));
    if (reply?.ok) {
      for (const [, name] of (await reply.text()).matchAll(BUNDLE_FILE))
        needed.add(`/bundle/${name}`);
    } else if (reply && retries < MAX_RETRIES) {
      // Another gateway may have it, while one after the other gets a new version: again after the others.
      retries += 1;
      needed.delete(file);
      needed.add(file);
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    } else {
      // It is kept when the app first asks for it.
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

/** The network's page first: it tells where the servers are. */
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

/** Files whose names change with their content. */
async function fromCache(request) {
  const cache = await caches.open(CACHE);
  return (await cache.match(request)) ?? fetchAndCache(cache, request);
}

/** Pictures and sounds: the kept one now, a newer one the next time. */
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
 * Under this address the new page finds the payload. The address doesn't hold it, since any site can
 * link to one.
 */
async function notificationUrl(payload) {
  const address = `${PAGE}?notification=${crypto.randomUUID()}`;
  try {
    const cache = await caches.open(TAPPED_NOTIFICATIONS);
    await cache.put(address, new Response(payload));
  } catch {
    // The phone has no room left. The app opens all the same.
  }
  return address;
}

/**
 * The page on which the user is where the notification comes from. Else a page of the app that is too
 * busy to tell, and else the one that was used last.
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
