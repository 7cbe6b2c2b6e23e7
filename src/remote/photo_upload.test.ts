import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { usePlatform } from '../platform/platform';
import { uploadedAddress, uploadPhoto } from './photo_upload';

test.each([
  ['SFILE00uploadsRoom/a.jpegSFILE01', 'uploadsRoom/a.jpeg'],
  ['ERROR000ERROR01SFILE00/a.jpgSFILE01', '/a.jpg'],
  ['ERROR00too largeERROR01SFILE00a.jpgSFILE01', null],
  ['<p>Look: https://files.example/a?b=1</p>', 'https://files.example/a?b=1'],
  ['saved as /uploadsRoom/b.png.', '/uploadsRoom/b.png.'],
  ['c.png', 'c.png'],
  ['<h1>Service unavailable</h1>', null],
  ['Database error', null],
  ['SFILE00not savedSFILE01', null],
  ['', null],
])('the answer %j to an upload means %j', (answer, address) => {
  expect(uploadedAddress(answer)).toBe(address);
});

test('a photo of 1 MiB goes to the server, a larger one does not, and a silent server ends it', async () => {
  const device = fakePlatform();
  usePlatform(device);
  const { network, clock } = device;
  network.onHttp = () => reply('uploadsRoom/a.jpg');
  const largest = new Blob([new Uint8Array(1_048_576)]);
  expect(await uploadPhoto(largest)).toEqual({ url: 'uploadsRoom/a.jpg' });
  expect(await uploadPhoto(new Blob([largest, 'x']))).toEqual({
    failure: 'photo_send_too_large',
  });
  network.onHttp = () => new Promise(() => {});
  const upload = uploadPhoto(new Blob(['x']));
  await clock.advance(0);
  await clock.advance(60_000);
  expect(await upload).toEqual({ failure: 'photo_send_failed' });
});
