import { platform } from '../platform/platform';

export function photoUploadUrl(): string {
  return `${platform.network.servers.api}/users/uploadsRoom/upTmps.php`;
}

/**
 * The addresses at which a stored picture may be found, the likeliest first. Older servers store a
 * bare path, and not always the folder.
 */
export function mediaAddresses(raw: string): string[] {
  const reference = raw.trim();
  if (['', '0', 'null'].includes(reference)) {
    return [];
  }
  const address = reference.replaceAll('\\', '/').trim();
  if (/^(https?:\/\/|data:)/.test(address)) {
    return [address];
  }
  if (address.startsWith('//')) {
    return [`https:${address}`];
  }
  const path = address.replace(/^\//, '');
  const name = path.slice(path.lastIndexOf('/') + 1);
  const { web, panel, api } = platform.network.servers;
  const places = [web, panel, `${api}/users`];
  const candidates = [path, `uploadsRoom/${name}`].flatMap((end) =>
    places.map((place) => `${place}/${end}`),
  );
  return [
    ...new Set(
      candidates.map((url) => url.replaceAll('//uploadsRoom/uploadsRoom/', '/uploadsRoom/')),
    ),
  ];
}
