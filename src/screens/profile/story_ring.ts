import type { HexColor } from '../../ui/colors';

type Gradient = readonly [HexColor, HexColor];

const DEFAULT_RING: Gradient = ['#B0BEC5', '#90A4AE'];

const RINGS_BY_TIER: readonly Gradient[] = [
  DEFAULT_RING,
  DEFAULT_RING,
  ['#8E99F3', '#5C6BC0'],
  ['#CD7F32', '#B87333'],
  ['#E0E0E0', '#BDBDBD'],
  ['#FFD700', '#FFB300'],
  ['#FF4081', '#E91E63'],
  ['#FF80AB', '#FF4081'],
];

/** The colors of the ring around the profile picture, which is shown if there are stories. */
export const storyRing = (tier: number): Gradient => RINGS_BY_TIER[tier] ?? DEFAULT_RING;
