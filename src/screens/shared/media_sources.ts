import { platform } from '../../platform/platform';
import { messageMediaUrl } from '../../remote/endpoints';

/**
 * The URL at which an `img` element finds a message's picture, in an array; empty if the stored URL
 * is invalid.
 */
export function messagePictureSources(storedUrl: string): readonly string[] {
  const address = messageMediaUrl(storedUrl);
  if (address === '') return [];
  return [isAppAsset(address) ? address : platform.network.pictureSource(address)];
}

/** The URL at which a `video` element finds a message's video; "" if the stored URL is invalid. */
export function messageVideoSource(storedUrl: string): string {
  const address = messageMediaUrl(storedUrl);
  return address === '' || isAppAsset(address) ? address : platform.network.videoSource(address);
}

/**
 * Opens a video in the phone's own player. It loads the video through the gateway, so that the
 * video's site doesn't learn who watches.
 */
export function openInVideoPlayer(storedUrl: string): void {
  const source = messageVideoSource(storedUrl);
  if (source !== '') platform.phone.openLink(new URL(source, location.href).href);
}

function isAppAsset(address: string): boolean {
  return address.startsWith('/');
}
