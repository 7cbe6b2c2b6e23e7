/*
 * Checks which `data:` URLs `uploadedPictureSources` keeps, using tiny hand-built pictures.
 */
import { expect, test } from 'vitest';
import { uploadedPictureSources } from './images';

const pngUrl = (picture: string) => `data:image/png;base64,${btoa(picture)}`;
/**
 * There is no real pixel data, only a header whose size bytes each case chooses.
 */
const webpUrl = (encodedSize: string) => pngUrl(`RIFF....WEBPVP8L\x06\0\0\0/${encodedSize}\0`);

test.each([
  ['a small picture', true, webpUrl('\0\0\0\0')],
  ['a picture of 16,383 × 16,383 pixels', false, webpUrl('\xfe\xbf\xff\x0f')],
  ['a format whose size is not read', false, pngUrl('BM')],
  ['an SVG drawing', false, 'data:image/svg+xml,<svg/>'],
  ['invalid data', false, 'data:image/png;base64,%'],
])('a data: URL with %s is displayed as a picture: %s', (_, isShown, address) => {
  // Rejected pictures give an empty list; even undecodable base64 must not throw.
  expect(uploadedPictureSources(address)).toEqual(isShown ? [address] : []);
});
