import { expect, test } from 'vitest';
import { photoSources } from './images';

const pngUrl = (picture: string) => `data:image/png;base64,${btoa(picture)}`;
const webpUrl = (encodedSize: string) => pngUrl(`RIFF....WEBPVP8L\x06\0\0\0/${encodedSize}\0`);

test.each([
  ['a small one', true, webpUrl('\0\0\0\0')],
  ['one that says 16,383 × 16,383', false, webpUrl('\xfe\xbf\xff\x0f')],
  ['a kind that nobody measures', false, pngUrl('BM')],
  ['a drawing', false, 'data:image/svg+xml,<svg/>'],
  ['no picture', false, 'data:image/png;base64,%'],
])('whether a picture is shown that its address holds itself, %s: %s', (_, isShown, address) => {
  expect(photoSources(address)).toEqual(isShown ? [address] : []);
});
