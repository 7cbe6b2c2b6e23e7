import { rankColor } from '../model/look';
import { DARKEST_TEXT_BACKGROUND, type HexColor, readableOn } from './colors';

const WHITE = '#FFFFFF';
/** Owners have white names with a red glow. On a light background, their names are red instead. */
const OWNER_RED = '#E00000';

const readableColors = new Map<string, HexColor>();

/** The color of a nickname on a light background: the color of its rank, darkened until it is readable. */
export function nameColor(rank: number, colorType: string): HexColor {
  return readableColor(rankColor(rank, colorType));
}

/** Like `nameColor`, for a given rank color. */
function readableColor(color: HexColor): HexColor {
  let readable = readableColors.get(color);
  if (!readable) {
    readable = readableOn(DARKEST_TEXT_BACKGROUND, color === WHITE ? OWNER_RED : color);
    readableColors.set(color, readable);
  }
  return readable;
}
