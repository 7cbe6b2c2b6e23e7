/*
 * Maps a member's tier to an accent color and a two-color gradient, with one default for tiers
 * that have no entry.
 */
import type { HexColor } from '../../ui/colors';

interface TierColors {
  readonly accent: HexColor;
  /** The colors of the ring around the profile picture, which is shown if there are stories. */
  readonly gradient: readonly [HexColor, HexColor];
}

const DEFAULT_COLORS: TierColors = { accent: '#607D8B', gradient: ['#B0BEC5', '#90A4AE'] };

/**
 * The position is the tier, so inserting or reordering entries recolors the tiers after them.
 * Tiers 0 and 1 share the defaults.
 */
const COLORS_BY_TIER: readonly TierColors[] = [
  DEFAULT_COLORS,
  DEFAULT_COLORS,
  { accent: '#5C6BC0', gradient: ['#8E99F3', '#5C6BC0'] },
  { accent: '#CD7F32', gradient: ['#CD7F32', '#B87333'] },
  { accent: '#C0C0C0', gradient: ['#E0E0E0', '#BDBDBD'] },
  { accent: '#FFD700', gradient: ['#FFD700', '#FFB300'] },
  { accent: '#E91E63', gradient: ['#FF4081', '#E91E63'] },
  { accent: '#FF4081', gradient: ['#FF80AB', '#FF4081'] },
];

/**
 * Tier 5 gives the accent #FFD700. An index outside 0 to 7, such as 8 or -1, reads undefined and
 * gets the defaults.
 */
export function tierColors(tier: number): TierColors {
  return COLORS_BY_TIER[tier] ?? DEFAULT_COLORS;
}
