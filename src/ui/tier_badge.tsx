import { isKey, tr } from '../i18n/translations';
import { AdaptiveImage, EmptyBox, type PictureBox } from './adaptive_image';

/** By tier; the badges' numbers don't follow the tiers'. */
const BADGES = [undefined, 'tpr0', 'tpr1', 'tpr5', 'tpr2', 'tpr3', 'tpr4', 'tpr6'];

interface TierBadgeProps extends PictureBox {
  /** 1 to 7; any other number has no badge. */
  readonly tier: number;
}

/** The badge of an account's tier; an empty box without one. */
export function TierBadge({ tier, width, height }: TierBadgeProps) {
  const badge = tierBadge(tier);
  const empty = <EmptyBox height={height} width={width} />;
  if (!badge) return empty;
  return (
    <AdaptiveImage
      fallback={empty}
      fit="contain"
      height={height}
      sources={[`/assets/images/file_icons/${badge}.png`]}
      width={width}
    />
  );
}

export function tierBadge(tier: number): string | undefined {
  return BADGES[tier];
}

/** Undefined for a tier without a name. */
export function tierName(tier: number): string | undefined {
  const name = `files_type_badge_${tier}`;
  return isKey(name) ? tr(name) : undefined;
}
