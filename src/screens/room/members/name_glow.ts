import { OWNER_RANK } from '../../../model/members';

const MASTERS_THAT_GLOW = ['3', '4', '5'];

/** The text shadow that makes the names of high-ranking members glow in the chat. */
export function chatNameGlow(rank: number): string | undefined {
  if (rank < 4 || rank > OWNER_RANK) return undefined;
  const [near, far] = rank >= 9 ? ['#F44336F2', '#F4433661'] : ['#FFEB3BF2', '#FFEB3B61'];
  return `0.7px 1px 1.2px ${near}, 1.2px 1.6px 2.2px ${far}`;
}

/**
 * The text shadow of a name in the member list, where every name has an outline, since there may be
 * a picture behind it.
 */
export function memberNameGlow(rank: number, nameColorType: string, tier: number): string {
  return `0.6px 1px 2px ${memberGlowColor(rank, nameColorType, tier)}`;
}

/** Whether the glow changes color, as it does for owners with one of the higher tiers. */
export function hasChangingGlow(rank: number, tier: number): boolean {
  return rank === OWNER_RANK && tier >= 3;
}

function memberGlowColor(rank: number, nameColorType: string, tier: number): string {
  const [white, yellow, red] = ['#FFFFFFD1', '#FFFF00D1', '#FF0000D1'];
  if (rank === OWNER_RANK) return red;
  if (tier >= 3) return rank >= 9 ? red : rank >= 4 ? yellow : white;
  const isGlowingMaster = rank === 4 && MASTERS_THAT_GLOW.includes(nameColorType);
  return rank === 9 || isGlowingMaster ? yellow : white;
}
