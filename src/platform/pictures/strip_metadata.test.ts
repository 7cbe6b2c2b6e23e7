/*
 * Checks that `stripMetadata` removes a location from PNG, WebP and GIF files and leaves the other
 * bytes as they should be. Small builders assemble each file twice, with and without the metadata,
 * and the result must equal the second one exactly. The pictures can't be decoded, because only
 * the structure of the parts matters here.
 */
import { expect, test } from 'vitest';
import { type PictureType, pictureType } from './picture_type';
import { stripMetadata } from './strip_metadata';

/**
 * Its 13 characters are an odd number, so WebP chunks that contain it also test the skipping of
 * the padding byte.
 */
const LOCATION = '33.51N 36.29E';

const fileOf = (...parts: (string | number[])[]) =>
  Buffer.concat(parts.map((part) => Buffer.from(part as string, 'latin1')));

/**
 * The length is written into a single byte, so the content must stay below 256 characters. The
 * checksum is made up, because nothing here verifies it.
 */
const pngChunk = (name: string, content = '') =>
  fileOf([0, 0, 0, content.length], name, content, [1, 2, 3, 4]);
const png = (...parts: Buffer[]) =>
  Buffer.concat([
    fileOf('\x89PNG\r\n\x1a\n'),
    pngChunk('IHDR', 'size'),
    ...parts,
    pngChunk('IEND'),
  ]);

/** Creates a WebP chunk, padded to an even length. */
const webpChunk = (name: string, content: string) =>
  fileOf(name, [content.length, 0, 0, 0], content, content.length % 2 ? [0] : []);
const webp = (...parts: Buffer[]) => {
  const content = Buffer.concat(parts);
  // The length in the header counts the four letters of 'WEBP' too, but not the eight bytes before
  // them.
  return Buffer.concat([fileOf('RIFF', [content.length + 4, 0, 0, 0], 'WEBP'), content]);
};

const FRAME = fileOf(',', [0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x44, 1, 0]);
const LOOP = fileOf('!\xff\x0bNETSCAPE2.0', [3, 1, 0, 0, 0]);
const GRAPHIC_CONTROL = fileOf('!\xf9', [4, 0, 9, 0, 0, 0]);
const gif = (...parts: Buffer[]) =>
  Buffer.concat([fileOf('GIF89a', [1, 0, 1, 0, 0x80, 0, 0], 'colors'), ...parts, fileOf(';')]);
/**
 * `kind` may include a first data block, as for XMP, whose name of 11 letters comes before the
 * location.
 */
const gifMetadata = (kind: string) => fileOf('!', kind, [LOCATION.length], LOCATION, [0]);

const pixels = pngChunk('IDAT', 'look');
const [frame, lossy] = [webpChunk('ANMF', 'frame'), webpChunk('VP8 ', 'look')];

// The flags of the WebP canvas change from 0x1c to 0x10: the two metadata bits are cleared, and
// the remaining one stays.
test.each<[string, Buffer, Buffer, boolean]>([
  [
    'a PNG',
    png(pngChunk('eXIf', LOCATION), pngChunk('tRNS', '0'), pngChunk('iTXt', LOCATION), pixels),
    png(pngChunk('tRNS', '0'), pixels),
    false,
  ],
  [
    'an animated PNG',
    png(pngChunk('acTL'), pngChunk('fcTL'), pixels, pngChunk('tEXt', LOCATION), pngChunk('fcTL')),
    png(pngChunk('acTL'), pngChunk('fcTL'), pixels, pngChunk('fcTL')),
    true,
  ],
  [
    'a WebP',
    webp(
      webpChunk('VP8X', '\x1c........!'),
      lossy,
      webpChunk('EXIF', LOCATION),
      webpChunk('XMP ', LOCATION),
    ),
    webp(webpChunk('VP8X', '\x10........!'), lossy),
    false,
  ],
  ['an animated WebP', webp(frame, webpChunk('EXIF', LOCATION), frame), webp(frame, frame), true],
  [
    'a GIF',
    gif(
      gifMetadata('\xfe'),
      LOOP,
      GRAPHIC_CONTROL,
      FRAME,
      gifMetadata('\xff\x0bXMP DataXMP'),
      GRAPHIC_CONTROL,
      FRAME,
    ),
    gif(LOOP, GRAPHIC_CONTROL, FRAME, GRAPHIC_CONTROL, FRAME),
    true,
  ],
  ['a GIF followed by other data', fileOf([...gif(FRAME)], LOCATION), gif(FRAME), false],
])('removes all metadata from %s, but keeps the picture', (_, file, stripped, isAnimated) => {
  const type = pictureType(file) as PictureType;
  // Without the location in the input, the test would prove nothing about its removal.
  expect(file.includes(LOCATION)).toBe(true);
  const result = stripMetadata(file, type);
  expect([Buffer.from(result!.file).toString('latin1'), result!.isAnimated]).toEqual([
    stripped.toString('latin1'),
    isAnimated,
  ]);
});
