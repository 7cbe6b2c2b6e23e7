import { platform } from '../platform/platform';

/**
 * The URLs where a stored picture may be found, most likely first. Older servers store only a path,
 * sometimes without its folder.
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
 * The URL of a message's photo or video: a web address, or a path of the app itself such as
 * "/assets/…". Returns "" for anything that isn't an address, and for other schemes, which could
 * run code.
 */
export function messageMediaUrl(stored: string): string {
  const reference = stored.trim();
  if (/^assets\/(?!.*\.\.)[\w./-]+$/.test(reference)) return `/${reference}`;
  const base = `${platform.network.servers.api}/users/`;
  if (!/[./]/.test(reference) || !URL.canParse(reference, base)) return '';
  const { protocol, href } = new URL(reference, base);
  return /^https?:$/.test(protocol) ? toKnownOrigin(href) : '';
}

/**
 * Replaces the origin of a server's URL with the one that the app uses for the same host. Servers may
 * send a scheme or port that works only in their own network.
 */
function toKnownOrigin(address: string): string {
  const [givenOrigin = '', hostname] = /^https?:\/\/([^/:?#]+)[^/?#]*/.exec(address) ?? [];
  if (!hostname) return address;
  const { api, web, panel } = platform.network.servers;
  const origins = [api, web, panel];
  const knownOrigin = origins.find((origin) => origin.split(/[:/]+/)[1] === hostname);
  return knownOrigin && !origins.includes(givenOrigin)
    ? knownOrigin + address.slice(givenOrigin.length)
    : address;
}
