/** The memory that a browser uses for each pixel of each frame. */
export const PIXEL_BYTES = 4;

/** No sticker has more frames. Some browsers go through all of them for each one, however small they are. */
export const MAX_FRAMES = 1_000;

/** The memory for all frames together, in bytes. A still picture has one frame. */
export function memoryForFrames(pixels: number, frames: number): number {
  return frames > MAX_FRAMES
    ? Number.POSITIVE_INFINITY
    : pixels * Math.max(frames, 1) * PIXEL_BYTES;
}

/** The four letters that name a part of a file, read as a big-endian number. */
export function chunkType(letters: string): number {
  return [...letters].reduce((name, letter) => name * 256 + letter.charCodeAt(0), 0);
}
