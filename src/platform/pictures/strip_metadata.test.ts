import { expect, test } from 'vitest';
import { type PictureType, pictureType } from './picture_type';
import { stripMetadata } from './strip_metadata';

const PLACE = '33.51N 36.29E';

const fileOf = (...parts: (string | number[])[]) =>
  Buffer.concat(parts.map((part) => Buffer.from(part as string, 'latin1')));

const pngPart = (name: string, content = '') =>
  fileOf([0, 0, 0, content.length], name, content, [1, 2, 3, 4]);
const png = (...parts: Buffer[]) =>
  Buffer.concat([fileOf('\x89PNG\r\n\x1a\n'), pngPart('IHDR', 'size'), ...parts, pngPart('IEND')]);

/** An odd length is made even. */
const webpPart = (name: string, content: string) =>
  fileOf(name, [content.length, 0, 0, 0], content, content.length % 2 ? [0] : []);
const webp = (...parts: Buffer[]) => {
  const content = Buffer.concat(parts);
  return Buffer.concat([fileOf('RIFF', [content.length + 4, 0, 0, 0], 'WEBP'), content]);
};

const FRAME = fileOf(',', [0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x44, 1, 0]);
const LOOP = fileOf('!\xff\x0bNETSCAPE2.0', [3, 1, 0, 0, 0]);
const TIME = fileOf('!\xf9', [4, 0, 9, 0, 0, 0]);
const gif = (...parts: Buffer[]) =>
  Buffer.concat([fileOf('GIF89a', [1, 0, 1, 0, 0x80, 0, 0], 'colors'), ...parts, fileOf(';')]);
const gifNote = (kind: string) => fileOf('!', kind, [PLACE.length], PLACE, [0]);

const look = pngPart('IDAT', 'look');
const [frame, lossy] = [webpPart('ANMF', 'frame'), webpPart('VP8 ', 'look')];

test.each<[string, Buffer, Buffer, boolean]>([
  [
    'a PNG',
    png(pngPart('eXIf', PLACE), pngPart('tRNS', '0'), pngPart('iTXt', PLACE), look),
    png(pngPart('tRNS', '0'), look),
    false,
  ],
  [
    'a moving PNG',
    png(pngPart('acTL'), pngPart('fcTL'), look, pngPart('tEXt', PLACE), pngPart('fcTL')),
    png(pngPart('acTL'), pngPart('fcTL'), look, pngPart('fcTL')),
    true,
  ],
  [
    'a WebP',
    webp(
      webpPart('VP8X', '\x1c........!'),
      lossy,
      webpPart('EXIF', PLACE),
      webpPart('XMP ', PLACE),
    ),
    webp(webpPart('VP8X', '\x10........!'), lossy),
    false,
  ],
  ['a moving WebP', webp(frame, webpPart('EXIF', PLACE), frame), webp(frame, frame), true],
  [
    'a GIF',
    gif(gifNote('\xfe'), LOOP, TIME, FRAME, gifNote('\xff\x0bXMP DataXMP'), TIME, FRAME),
    gif(LOOP, TIME, FRAME, TIME, FRAME),
    true,
  ],
  ['a GIF with a file behind it', fileOf([...gif(FRAME)], PLACE), gif(FRAME), false],
])('%s stays what it is, and tells nothing else', (_, file, bare, isMoving) => {
  const type = pictureType(file) as PictureType;
  expect(file.includes(PLACE)).toBe(true);
  const result = stripMetadata(file, type);
  expect([Buffer.from(result!.file).toString('latin1'), result!.isMoving]).toEqual([
    bare.toString('latin1'),
    isMoving,
  ]);
});
