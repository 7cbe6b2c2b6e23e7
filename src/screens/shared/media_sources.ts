import { platform } from '../../platform/platform';
import { messageMediaUrl } from '../../remote/endpoints';

/** Where an `img` element finds the picture, if it has an address. */
export function pictureSources(stored: string): readonly string[] {
  const address = messageMediaUrl(stored);
  if (address === '') return [];
  return [isOfApp(address) ? address : platform.network.pictureSource(address)];
}

/** Where a `video` element finds the video, "" without an address. */
export function videoSource(stored: string): string {
  const address = messageMediaUrl(stored);
  return address === '' || isOfApp(address) ? address : platform.network.videoSource(address);
}

/** Leaves a video to the phone's own player, which learns it from the app: its site shall not see who watches. */
export function openOutside(stored: string): void {
  const source = videoSource(stored);
  if (source !== '') platform.phone.openLink(new URL(source, location.href).href);
}

function isOfApp(address: string): boolean {
  return address.startsWith('/');
}
