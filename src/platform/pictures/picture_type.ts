/** AVIF is not supported: its decoded size can't be determined without half a decoder. */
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

/** How many bytes of a file `pictureType` needs. */
export const HEAD_BYTES = 1024;

/** Detects the type of a picture by its first bytes, whatever its server or its name claims. */
export function pictureType(file: Uint8Array): PictureType | undefined {
  const text = String.fromCharCode(...file.subarray(0, HEAD_BYTES));
  return SIGNATURES.find(([, signature]) => signature.test(text))?.[0];
}
