const SIGNATURES: [type: string, signature: RegExp][] = [
  ['image/png', /^\x89PNG\r\n/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF.{4}WEBP/s],
  ['image/avif', /^.{4}ftypavi[fs]/s],
  [
    'image/svg+xml',
    /^(\xef\xbb\xbf)?\s*(<\?xml[^>]*>\s*)?(<!--[^>]*-->\s*)?(<!DOCTYPE svg[^>]*>\s*)?<svg[\s>]/,
  ],
];

/** How much of a file `pictureType` needs. */
export const HEAD_BYTES = 1024;

/** What kind of picture a file is by its first bytes, whatever its server calls it. */
export function pictureType(head: Buffer): string | undefined {
  const text = head.toString('latin1', 0, HEAD_BYTES);
  return SIGNATURES.find(([, signature]) => signature.test(text))?.[0];
}
