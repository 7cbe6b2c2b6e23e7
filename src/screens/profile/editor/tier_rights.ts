import { backgroundPresets } from '../../shared/backgrounds';

/** The number of built-in backgrounds that each tier, from 0 to 7, can choose from. */
const PRESET_COUNTS = [0, 0, 0, 6, 12, 22, 38, 38];
const GOLD = 5;
const DIAMOND = 6;

export const allowedPresets = (tier: number) => backgroundPresets.slice(0, PRESET_COUNTS[tier]);
export const canUploadCover = (tier: number) => tier >= GOLD;
export const canChooseEntrance = (tier: number) => tier >= DIAMOND;
