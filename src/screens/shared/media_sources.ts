import { platform } from '../../platform/platform';
import { messageMediaUrl } from '../../remote/endpoints';

/**
 * An array with the URL from which an `img` element can load a message's picture; empty if the
 * stored URL is invalid.
 */
export function messagePictureSources(storedUrl: string): readonly string[] {
  const address = messageMediaUrl(storedUrl);
  if (address === '') return [];
  return [isAppAsset(address) ? address : platform.network.pictureSource(address)];
}

/** The URL from which a `video` element can load a message's video; "" if the stored URL is invalid. */
export function messageVideoSource(storedUrl: string): string {
  const address = messageMediaUrl(storedUrl);
  return address === '' || isAppAsset(address) ? address : platform.network.videoSource(address);
}

/**
 * Opens a video in the phone's own player. The video is loaded through the gateway, so that its site
 * doesn't learn who is watching.
 */
export function openInVideoPlayer(storedUrl: string): void {
  const source = messageVideoSource(storedUrl);
  if (source !== '') platform.phone.openLink(new URL(source, location.href).href);
}

function isAppAsset(address: string): boolean {
  return address.startsWith('/');
}
