/*
 * Checks both ways of uploading a picture, and how the address is found in the photo server's
 * loosely formatted reply. The address cases call the parser directly. The others install a fake
 * platform whose onHttp handler plays the server, and whose clock triggers the timeout without
 * real waiting.
 */
import { expect, test } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import type { HttpRequest } from '../platform/network';
import { setPlatform } from '../platform/platform';
import { uploadedPhotoUrl, uploadPhoto, uploadProfilePicture } from './photo_upload';

// An error marker containing 0 means no error, so the address after it counts, while any other
// error text wins over an address. Marked text with a space or without a dot or slash is no
// address, and the whole reply then fails the looser search too.
test.each([
  ['SFILE00uploadsRoom/a.jpegSFILE01', 'uploadsRoom/a.jpeg'],
  ['ERROR000ERROR01SFILE00/a.jpgSFILE01', '/a.jpg'],
  ['ERROR00too largeERROR01SFILE00a.jpgSFILE01', null],
  ['<p>Look: https://files.example/a?b=1</p>', 'https://files.example/a?b=1'],
  ['saved as /uploadsRoom/b.png.', '/uploadsRoom/b.png.'],
  ['c.png', 'c.png'],
  ['<h1>Service unavailable</h1>', null],
  ['Database error', null],
  ['SFILE00tmp/8f3a91SFILE01', 'tmp/8f3a91'],
  ['SFILE00not savedSFILE01', null],
  ['SFILE000SFILE01', null],
  ['', null],
])("finds the photo's address in the upload reply %j: %j", (answer, address) => {
  expect(uploadedPhotoUrl(answer)).toBe(address);
});

test('uploads photos of up to 1 MiB, rejects larger ones, and times out without a reply', async () => {
  const device = fakePlatform();
  setPlatform(device);
  const { network, clock } = device;
  network.onHttp = () => reply('uploadsRoom/a.jpg');
  // Exactly 1024 * 1024 bytes, the largest size that is still accepted; the next photo has one
  // byte more.
  const largest = new Blob([new Uint8Array(1_048_576)]);
  expect(await uploadPhoto(largest)).toEqual({ url: 'uploadsRoom/a.jpg' });
  expect(await uploadPhoto(new Blob([largest, 'x']))).toEqual({
    failure: 'photo_send_too_large',
  });
  network.onHttp = () => new Promise(() => {});
  const upload = uploadPhoto(new Blob(['x']));
  // Lets the upload finish reading the photo and send its request first, so that the full 60
  // seconds count towards the request's timeout.
  await clock.advance(0);
  await clock.advance(60_000);
  expect(await upload).toEqual({ failure: 'photo_send_failed' });
});

test.each([
  ['GIF89a', 'gif', 'image/gif'],
  ['\x89PNG\r\n', 'png', 'image/png'],
  ['RIFF1234WEBP', 'webp', 'image/webp'],
  ['\xff\xd8\xff', 'jpg', 'image/jpeg'],
])(
  'an uploaded picture gets a random name, with an extension that fits its content: %j is uploaded as %s',
  async (start, ending, type) => {
    const device = fakePlatform();
    setPlatform(device);
    const names: string[] = [];
    device.network.onHttp = async ({ headers, body }: HttpRequest) => {
      // Parses both formats by their Content-Type: the message photo arrives as URL-encoded text
      // with a filename field, the profile pictures as multipart forms with a real file.
      const form = await new Response(body as BodyInit, { headers }).formData();
      const file = form.get('file');
      if (file instanceof File) expect(file.type).toBe(type);
      names.push(file instanceof File ? file.name : String(form.get('filename')));
      return reply({ ok: true });
    };
    // Latin-1 turns each character into one byte, so "\x89" stays the single byte 0x89; UTF-8
    // would make two bytes of it and spoil the signature.
    const picture = new File([Buffer.from(start, 'latin1')], 'Home, 3 May.HEIC');
    await uploadPhoto(picture);
    await uploadProfilePicture({ action: 'upload_avatar' }, picture);
    await uploadProfilePicture({ action: 'upload_avatar' }, picture);
    for (const name of names) expect(name).toMatch(new RegExp(`^[0-9a-f]{32}\\.${ending}$`));
    expect(new Set(names).size).toBe(3);
  },
);
