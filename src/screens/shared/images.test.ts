import { expect, test } from 'vitest';
import { photoSources } from './images';

const data = (picture: string) => `data:image/png;base64,${btoa(picture)}`;
const webp = (sides: string) => data(`RIFF....WEBPVP8L\x06\0\0\0/${sides}\0`);

test.each([
  ['a small one', true, webp('\0\0\0\0')],
  ['one that says 16,383 × 16,383', false, webp('\xfe\xbf\xff\x0f')],
  ['a kind that nobody measures', false, data('BM')],
  ['a drawing', false, 'data:image/svg+xml,<svg/>'],
  ['no picture', false, 'data:image/png;base64,%'],
])('whether a picture is shown that its address holds itself, %s: %s', (_, isShown, address) => {
  expect(photoSources(address)).toEqual(isShown ? [address] : []);
});
