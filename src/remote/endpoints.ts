import { platform } from '../platform/platform';

/**
 * The addresses at which a stored picture may be found, the likeliest first. Older servers store a
 * bare path, and not always the folder.
 */
export function pictureUrls(raw: string): string[] {
  const reference = raw.trim();
  if (['', '0', 'null'].includes(reference)) {
    return [];
  }
  const address = reference.replaceAll('\\', '/').trim();
  if (/^(https?:\/\/|data:)/.test(address)) {
    return [toKnownOrigin(address)];
  }
  if (address.startsWith('//')) {
    return [`https:${address}`];
  }
  const path = address.replace(/^\//, '');
  const name = path.slice(path.lastIndexOf('/') + 1);
  const { web, panel, api } = platform.network.servers;
  const folders = [web, panel, `${api}/users`];
  const candidates = [path, `uploadsRoom/${name}`].flatMap((suffix) =>
    folders.map((folder) => `${folder}/${suffix}`),
  );
  return [
    ...new Set(
      candidates.map((url) => url.replaceAll('//uploadsRoom/uploadsRoom/', '/uploadsRoom/')),
    ),
  ];
}

/**
 * Where the photo or video of a message is: an address of the web, or a path of the app's own such as
 * "/assets/…". "" for what is no address; anything else than the web could run code.
 */
export function messageMediaUrl(stored: string): string {
  const reference = stored.trim();
  if (/^assets\/(?!.*\.\.)[\w./-]+$/.test(reference)) return `/${reference}`;
  const base = `${platform.network.servers.api}/users/`;
  if (!/[./]/.test(reference) || !URL.canParse(reference, base)) return '';
  const { protocol, href } = new URL(reference, base);
  return /^https?:$/.test(protocol) ? toKnownOrigin(href) : '';
}

/** Servers may call themselves by a scheme or port that only they see: pages find them where the app does. */
function toKnownOrigin(address: string): string {
  const [givenOrigin = '', hostname] = /^https?:\/\/([^/:?#]+)[^/?#]*/.exec(address) ?? [];
  if (!hostname) return address;
  const { api, web, panel } = platform.network.servers;
  const origins = [api, web, panel];
  const known = origins.find((origin) => origin.split(/[:/]+/)[1] === hostname);
  return known && !origins.includes(givenOrigin)
    ? known + address.slice(givenOrigin.length)
    : address;
}
