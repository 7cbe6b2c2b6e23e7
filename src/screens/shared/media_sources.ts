import { platform } from '../../platform/platform';
import { messageMediaAddress } from '../../remote/endpoints';

/** Where an `img` element finds the picture, if it has an address. */
export function pictureSources(stored: string): readonly string[] {
  const address = messageMediaAddress(stored);
  if (address === '') return [];
  return [isOfApp(address) ? address : platform.network.pictureSource(address)];
}

/** Where a `video` element finds the video, "" without an address. */
export function videoSource(stored: string): string {
  const address = messageMediaAddress(stored);
  return address === '' || isOfApp(address) ? address : platform.network.videoSource(address);
}

/** Leaves it to the phone to show what the address leads to. */
export function openOutside(stored: string): void {
  const address = messageMediaAddress(stored);
  if (address !== '') platform.phone.openLink(new URL(address, location.href).href);
}

function isOfApp(address: string): boolean {
  return address.startsWith('/');
}
