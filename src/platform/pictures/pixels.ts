/** What a browser keeps for each pixel of each frame. */
export const PIXEL_BYTES = 4;

/** No sticker has more. Some browsers go through all frames for each of them, however small they are. */
export const MAX_FRAMES = 1_000;

/** What all frames take together; there is one in a picture that doesn't move. */
export function framesBytes(pixels: number, frames: number): number {
  return frames > MAX_FRAMES
    ? Number.POSITIVE_INFINITY
    : pixels * Math.max(frames, 1) * PIXEL_BYTES;
}

/** The four letters that name a part of a file, as the number that they are there. */
export function partName(letters: string): number {
  return [...letters].reduce((name, letter) => name * 256 + letter.charCodeAt(0), 0);
}
