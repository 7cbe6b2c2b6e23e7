/** The memory, in bytes, that a browser uses for each pixel of each frame. */
export const PIXEL_BYTES = 4;

/**
 * The maximum number of frames in an animation; no real sticker has more. Some browsers go through all
 * frames to display each one, which is slow however small the frames are.
 */
export const MAX_FRAMES = 1_000;

/** Returns the memory, in bytes, for all frames together. A still picture has one frame. */
export function memoryForFrames(pixels: number, frames: number): number {
  return frames > MAX_FRAMES
    ? Number.POSITIVE_INFINITY
    : pixels * Math.max(frames, 1) * PIXEL_BYTES;
}

/** Converts a chunk's four-letter name to the big-endian number that it is in the file. */
export function chunkType(letters: string): number {
  return [...letters].reduce((name, letter) => name * 256 + letter.charCodeAt(0), 0);
}
