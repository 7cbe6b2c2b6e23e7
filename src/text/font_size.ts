/** The range of font sizes in the chat, in pixels. */
export const MIN_FONT_SIZE = 11;
export const MAX_FONT_SIZE = 24;

/** Limits a font size to the range in which messages stay readable. */
export function limitFontSize(size: number): number {
  return Math.min(Math.max(size, MIN_FONT_SIZE), MAX_FONT_SIZE);
}
