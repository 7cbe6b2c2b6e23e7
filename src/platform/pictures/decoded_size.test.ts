/*
 * Builds small PNG, GIF, JPEG and WebP files byte by byte and checks what `decodedSize` returns
 * for them. The builders write the headers that declare sizes and frames, but hardly any pixel
 * data, so a few bytes can claim 16,000 by 16,000 pixels. Tables of such files cover what must
 * stay within the limit, what must exceed it, which formats give no size, and how long reading may
 * take.
 */
import { expect, test } from 'vitest';
import { decodedSize, MAX_DECODED_BYTES } from './decoded_size';

type Part = string | number[];

/** Creates a file from strings and bytes. */
function fileOf(...parts: Part[]): Uint8Array {
  // Latin-1 turns each character into one byte. In UTF-8, '\x89' would become two, and the
  // signatures wouldn't match.
  return Buffer.concat(
    parts.map((part) =>
      typeof part === 'string' ? Buffer.from(part, 'latin1') : Buffer.from(part),
    ),
  );
}

/**
 * The highest byte comes first: `bigEndian(258, 2)` gives [1, 2].
 */
const bigEndian = (value: number, bytes: number) =>
  Array.from({ length: bytes }, (_, i) => Math.floor(value / 256 ** (bytes - 1 - i)) % 256);
const littleEndian = (value: number, bytes: number) => bigEndian(value, bytes).reverse();

function png(side: number, frames = 0) {
  // The 30 zeros are 26 bytes of content, as the length says, and 4 of checksum, which the reader
  // skips without checking.
  const frame: Part[] = [bigEndian(26, 4), 'fcTL', Array(30).fill(0)];
  const header: Part[] = [
    bigEndian(13, 4),
    'IHDR',
    bigEndian(side, 4),
    bigEndian(side, 4),
    Array(9).fill(0),
  ];
  return fileOf('\x89PNG\r\n\x1a\n', ...header, ...Array(frames).fill(frame).flat());
}

function gif(declaredSide: number, side: number, frames = 1) {
  // After the position and size come the flags (no palette), the code size, a data block of one
  // byte, and the 0 that ends the data.
  const frame: Part[] = [
    ',',
    littleEndian(0, 4),
    littleEndian(side, 2),
    littleEndian(side, 2),
    [0, 2, 1, 0, 0],
  ];
  // The flags 0x80 announce a palette of two colors, which are the six bytes at the end. The first
  // part therefore starts at 13 + 6 = 19.
  const screen: Part[] = [
    'GIF89a',
    littleEndian(declaredSide, 2),
    littleEndian(declaredSide, 2),
    [0x80, 0, 0],
    Array(6).fill(9),
  ];
  return fileOf(...screen, '!\xf9\x04', [0, 9, 0, 0, 0], ...Array(frames).fill(frame).flat(), ';');
}

/**
 * Creates a GIF with this part before a large frame. Some browsers consider the GIF complete before that
 * frame, others decode it.
 */
const gifWith = (part: string) =>
  fileOf([...gif(1, 1).subarray(0, 19)], part, [...gif(1, 16_000).subarray(27)]);

/** Bytes after each scan that look like a long segment and like the end of the file, but are neither. */
const MARKER_LOOKALIKES = [
  1, 0xff, 0, 0xff, 0xd0, 0xff, 2, 0xff, 0xff, 0xff, 0xfe, 0, 4, 0xff, 0xd9,
];

function jpeg(width: number, height: number, { frame = 0xc0, colorsInPass = 3, passes = 1 } = {}) {
  // The content of this segment looks like the header of a 1 by 1 frame. A reader that searched
  // for markers inside segments, instead of skipping them by length, would take it for the
  // picture's own.
  const thumbnail: Part[] = [[0xff, 0xe1], bigEndian(12, 2), [0xff, 0xc0, 0, 11, 8, 0, 1, 0, 1, 3]];
  // The additional 0xff is a fill byte, which may precede any marker. The length 17 includes
  // itself and the nine zeros added below.
  const size: Part[] = [
    [0xff, 0xff, frame],
    bigEndian(17, 2),
    [8],
    bigEndian(height, 2),
    bigEndian(width, 2),
    [3],
  ];
  // A scan that contains all 3 colors of a non-progressive picture is its only one. With
  // `colorsInPass` 1, the picture counts at full size instead, with 4 bytes per pixel.
  const pass = [0xff, 0xda, 0, 12, colorsInPass, ...Array(9).fill(0), ...MARKER_LOOKALIKES];
  return fileOf([0xff, 0xd8], ...thumbnail, ...size, Array(9).fill(0), ...Array(passes).fill(pass));
}

function webp(declaredSide: number, side: number, frames = 1) {
  const picture: Part[] = [
    'VP8 ',
    littleEndian(10, 4),
    [0, 0, 0, 0x9d, 1, 0x2a],
    littleEndian(side, 2),
  ];
  // The length 34 is made up of 16 bytes of frame header, 8 of the inner chunk's name and length,
  // and its 10 of content.
  const frame: Part[] = [
    'ANMF',
    littleEndian(34, 4),
    Array(16).fill(0),
    ...picture,
    littleEndian(side, 2),
  ];
  // The canvas stores its sides minus one, in three bytes each. The flag 2 marks an animation.
  const canvas: Part[] = [
    'VP8X',
    littleEndian(10, 4),
    littleEndian(2, 4),
    littleEndian(declaredSide - 1, 3),
  ];
  const all = [...canvas, littleEndian(declaredSide - 1, 3), ...Array(frames).fill(frame).flat()];
  return fileOf('RIFF', littleEndian(0, 4), 'WEBP', ...all);
}

const photo = jpeg(100, 100, { frame: 0xc2 });
const manyPasses = jpeg(100, 100, { frame: 0xc2, passes: 100 });

// Several of these come close to the limit of 134,217,728 bytes: 30 frames of 1,000 by 1,000
// pixels need 120,000,000, and the photo with 108 megapixels 108,576,768 at one byte per pixel.
test.each<[string, Uint8Array]>([
  ['a PNG as large as a screen', png(4_000)],
  ['an animated PNG', png(1_000, 30)],
  ['a GIF', gif(500, 500, 100)],
  ['a photo with 50 megapixels', jpeg(8_192, 6_144)],
  ['a photo with 108 megapixels', jpeg(12_032, 9_024)],
  ['a progressive JPEG', jpeg(6_000, 4_000, { frame: 0xc2 })],
  ['a JPEG with a dozen scans', jpeg(100, 100, { frame: 0xc2, passes: 12 })],
  [
    'a truncated JPEG with a dozen scans',
    jpeg(100, 100, { frame: 0xc2, passes: 12 }).subarray(0, -20),
  ],
  ['a JPEG followed by another picture', fileOf([...photo, 0xff, 0xd9], [...manyPasses])],
  ['a WebP', webp(4_000, 4_000)],
  ['a long sticker', webp(100, 100, 800)],
])('accepts a picture that phones can display: %s', (_, file) => {
  expect(decodedSize(file)).toBeLessThanOrEqual(MAX_DECODED_BYTES);
});

// Some files exceed the limit by their size, such as 40 frames of 1,000 by 1,000 pixels with
// 160,000,000 bytes. Others get `Infinity`, for too many frames or scans, or because reading past
// their end throws: the GIF cut at 36 bytes lacks the flags of its frame.
test.each<[string, Uint8Array]>([
  ['a black PNG of a few bytes', png(16_000)],
  ['an animated PNG with too many frames', png(1_000, 40)],
  [
    "a PNG that doesn't start with its header",
    fileOf('\x89PNG\r\n\x1a\n', bigEndian(0, 4), 'tEXt'),
  ],
  ['a GIF with too many frames', gif(500, 500, 200)],
  ['a GIF with frames larger than its declared size', gif(1, 16_000)],
  ['a GIF that ends within an oversized frame', gif(1, 16_000).subarray(0, 36)],
  ['a GIF with a timing part that is too short', gifWith('!\xf9\0;\0\0\0\0')],
  ['a GIF with a loop part that is too short', gifWith('!\xff\x0bNETSCAPE2.0\x01\x01\0;\0')],
  ["a JPEG larger than any camera's photos", jpeg(16_000, 16_000)],
  ['a large progressive JPEG', jpeg(8_192, 6_144, { frame: 0xc2 })],
  ['a large JPEG with a scan for each color', jpeg(8_192, 6_144, { colorsInPass: 1 })],
  ['a JPEG with a hundred scans', manyPasses],
  ['a JPEG with a hundred scans of a single color', jpeg(1, 1, { colorsInPass: 1, passes: 100 })],
  ['a WebP with too many frames', webp(1_000, 1_000, 40)],
  ['a WebP with frames larger than its declared size', webp(1, 16_000)],
  ['a tiny PNG with thousands of frames', png(1, 2_000)],
  ['a tiny GIF with thousands of frames', gif(1, 1, 2_000)],
  ['a tiny WebP with thousands of frames', webp(1, 1, 2_000)],
  ['a tiny WebP with thousands of other parts', fileOf([...webp(1, 1)], Array(40_000).fill(0))],
  ['an SVG', fileOf('<svg>')],
  ['a truncated PNG', png(1).subarray(0, 18)],
])('rejects a picture that would overload phones: %s', (_, file) => {
  expect(decodedSize(file)).toBeGreaterThan(MAX_DECODED_BYTES);
});

test.each<[string, Uint8Array]>([
  ['BMP', fileOf('BM')],
  ['AVIF', fileOf(bigEndian(12, 4), 'ftypavif')],
])('returns no size for a picture in an unsupported format: %s', (_, file) => {
  expect(decodedSize(file)).toBeUndefined();
});

test.each<[string, Uint8Array, Part[]]>([
  ['PNG', png(1), [bigEndian(0, 4), 'tEXt', bigEndian(0, 4)]],
  ['JPEG', fileOf([0xff, 0xd8, 0xff]), [[0xff, 0xc0, 0, 0]]],
  ['GIF', gif(1, 1).subarray(0, -1), ['!\xfe', [0]]],
  ['WebP', webp(1, 1), ['ANMF', bigEndian(0, 4)]],
  ['SVG', fileOf('<?xml'), [' ><!--']],
])('checks %s files with thousands of parts in under half a second', (_, start, part) => {
  // Repeats the part until it fills 200,000 bytes, which makes 16,666 chunks for PNG. A reader
  // that went back over earlier parts for each new one would take far longer than the limit below.
  const file = Buffer.concat([start, Buffer.alloc(200_000, fileOf(...part))]);
  const begin = performance.now();
  decodedSize(file);
  expect(performance.now() - begin).toBeLessThan(500);
});
