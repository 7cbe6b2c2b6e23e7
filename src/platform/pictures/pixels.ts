/** What a browser keeps for each pixel of each frame. */
export const PIXEL_BYTES = 4;

/** The four letters that name a part of a file, as the number that they are there. */
export function partName(letters: string): number {
  return [...letters].reduce((name, letter) => name * 256 + letter.charCodeAt(0), 0);
}
