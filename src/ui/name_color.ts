import { rankColor } from '../model/look';
import { type HexColor, PALE, readableOn } from './colors';

const WHITE = '#FFFFFF';
/** Owners are white with a red glow, which on a light ground is red. */
const OWNER_RED = '#E00000';

const readableColors = new Map<string, HexColor>();

/** The colour of a nickname on a light ground: that of its rank, as dark as it must be to be read. */
export function nameColor(rank: number, colorType: string): HexColor {
  return readableColor(rankColor(rank, colorType));
}

/** The same for the colour of a rank. */
function readableColor(color: HexColor): HexColor {
  let readable = readableColors.get(color);
  if (!readable) {
    readable = readableOn(PALE, color === WHITE ? OWNER_RED : color);
    readableColors.set(color, readable);
  }
  return readable;
}
