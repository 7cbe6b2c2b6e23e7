import { HEAD_BYTES, pictureType } from '../platform/pictures/picture_type';
import { platform } from '../platform/platform';
import { randomHex } from '../text/hex';
import { readFormReply } from './form_api';

const MAX_PHOTO_BYTES = 1024 * 1024;
/** Long enough for a photo on a bad network. */
export const UPLOAD_TIMEOUT_MS = 60_000;

export type Upload =
  { readonly url: string } | { readonly failure: 'photo_send_too_large' | 'photo_send_failed' };

/** Uploads a photo for a message. `photo` is null if it could not be created. */
export async function uploadPhoto(photo: Blob | null): Promise<Upload> {
  if (!photo) return { failure: 'photo_send_failed' };
  if (photo.size > MAX_PHOTO_BYTES) return { failure: 'photo_send_too_large' };
  try {
    const { status, body } = await platform.network.http({
      method: 'POST',
      url: `${platform.network.servers.api}/users/uploadsRoom/upTmps.php`,
      headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
      body: new URLSearchParams({
        filename: (await toFile(photo)).name,
        image: base64(new Uint8Array(await photo.arrayBuffer())),
      }).toString(),
      timeoutMs: UPLOAD_TIMEOUT_MS,
    });
    const url = status >= 200 && status < 300 && uploadedPhotoUrl(new TextDecoder().decode(body));
    return url ? { url } : { failure: 'photo_send_failed' };
  } catch (error) {
    console.debug('[Photo]', error);
    return { failure: 'photo_send_failed' };
  }
}

/** Sends a form with a picture for the user's profile. Resolves with the same values as `postForm`. */
export async function uploadProfilePicture(
  fields: Readonly<Record<string, string>>,
  picture: Blob,
): Promise<unknown> {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  form.append('file', await toFile(picture));
  const encoded = new Response(form);
  const reply = await platform.network.http({
    method: 'POST',
    url: `${platform.network.servers.api}/users/profile_api.php`,
    headers: { 'Content-Type': encoded.headers.get('content-type')! },
    body: new Uint8Array(await encoded.arrayBuffer()),
    timeoutMs: UPLOAD_TIMEOUT_MS,
  });
  return readFormReply(reply);
}

/**
 * Gives the picture a random file name, since some servers store it under that name. The original name
 * could reveal when or where the picture was taken, and isn't a reliable sign of its type.
 */
async function toFile(picture: Blob): Promise<File> {
  const head = await picture.slice(0, HEAD_BYTES).arrayBuffer();
  const type = pictureType(new Uint8Array(head)) ?? 'image/jpeg';
  const extension = type.slice('image/'.length).replace('jpeg', 'jpg');
  return new File([picture], `${randomHex(16)}.${extension}`, { type });
}

/** Finds the photo's URL in the server's reply; null if the server has rejected the photo or sent no URL. */
export function uploadedPhotoUrl(answer: string): string | null {
  const error = between(answer, 'ERROR00', 'ERROR01');
  if (error !== '' && error !== '0') return null;
  const markedAddress = between(answer, 'SFILE00', 'SFILE01');
  // Accepts any file name that `messageMediaUrl` can show.
  if (/^[^\s./]*[./]\S*$/.test(markedAddress)) return markedAddress;
  const address =
    /https?:\/\/[^\s<>"]+/i.exec(answer)?.[0] ||
    /\/?uploadsRoom\/[^\s<>"]+/.exec(answer)?.[0] ||
    answer.trim();
  return looksLikeAddress(address) ? address : null;
}

/** Whether the text is a full URL, a path in the servers' folder, or the file name of a picture. */
function looksLikeAddress(text: string): boolean {
  return /^(https?:\/\/[^\s<>"]+|\/?uploadsRoom\/[^\s<>"]+|[\w./-]+\.(jpe?g|png|gif|webp))$/i.test(
    text,
  );
}

function between(text: string, start: string, end: string): string {
  const [, after = ''] = text.split(start);
  return after.includes(end) ? after.slice(0, after.indexOf(end)).trim() : '';
}

function base64(bytes: Uint8Array): string {
  let characters = '';
  // Works in chunks, because a function call can take only a limited number of arguments.
  for (let start = 0; start < bytes.length; start += 8192) {
    characters += String.fromCharCode(...bytes.subarray(start, start + 8192));
  }
  return btoa(characters);
}
