import { platform } from '../../platform/platform';
import { messageMediaUrl } from '../../remote/endpoints';

/** Where an `img` element finds the picture, if it has an address. */
export function pictureSources(storedUrl: string): readonly string[] {
  const address = messageMediaUrl(storedUrl);
  if (address === '') return [];
  return [isAppAsset(address) ? address : platform.network.pictureSource(address)];
}

/** Where a `video` element finds the video, "" without an address. */
export function videoSource(storedUrl: string): string {
  const address = messageMediaUrl(storedUrl);
  return address === '' || isAppAsset(address) ? address : platform.network.videoSource(address);
}

/** Leaves a video to the phone's own player, which learns it from the app: its site shall not see who watches. */
export function openOutside(storedUrl: string): void {
  const source = videoSource(storedUrl);
  if (source !== '') platform.phone.openLink(new URL(source, location.href).href);
}

function isAppAsset(address: string): boolean {
  return address.startsWith('/');
}
