import { rankColor } from '../model/look';
import { type HexColor, PALE, readableOn } from './colors';

const WHITE = '#FFFFFF';
/** Owners are white with a red glow, which on a light ground is red. */
const GLOW = '#E00000';

const readable = new Map<string, HexColor>();

/** The colour of a nickname on a light ground: that of its rank, as dark as it must be to be read. */
export function nameColor(rank: number, colorType: string): HexColor {
  return onLightGround(rankColor(rank, colorType));
}

/** The same for the colour of a rank. */
function onLightGround(color: HexColor): HexColor {
  let ink = readable.get(color);
  if (!ink) {
    ink = readableOn(PALE, color === WHITE ? GLOW : color);
    readable.set(color, ink);
  }
  return ink;
}
