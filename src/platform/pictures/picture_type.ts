/**
 * AVIF is missing because determining its decoded size would take half a decoder, and because a small file
 * with overlapping lists could keep the gateway busy for half a minute.
 */
const SIGNATURES = [
  ['image/png', /^\x89PNG\r\n/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF.{4}WEBP/s],
  [
    'image/svg+xml',
    /^(\xef\xbb\xbf)?\s*(<\?xml[^>]*>\s*)?(<!--[^>]*-->\s*)?(<!DOCTYPE svg[^>]*>\s*)?<svg[\s>]/,
  ],
] as const;

export type PictureType = (typeof SIGNATURES)[number][0];

export const PICTURE_TYPES: readonly PictureType[] = SIGNATURES.map(([type]) => type);

/** The number of bytes that `pictureType` needs from the start of a file. */
export const HEAD_BYTES = 1024;

/** Detects a picture's type from its first bytes, regardless of its file name and what its server claims. */
export function pictureType(file: Uint8Array): PictureType | undefined {
  const text = String.fromCharCode(...file.subarray(0, HEAD_BYTES));
  return SIGNATURES.find(([, signature]) => signature.test(text))?.[0];
}
