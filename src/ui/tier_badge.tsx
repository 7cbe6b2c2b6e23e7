import { isKey, tr } from '../i18n/translations';
import { AdaptiveImage, type ImageBox, ImagePlaceholder } from './adaptive_image';

/** Badge images by tier. The file names are numbered in a different order. */
const BADGES = [undefined, 'tpr0', 'tpr1', 'tpr5', 'tpr2', 'tpr3', 'tpr4', 'tpr6'];

interface TierBadgeProps extends ImageBox {
  /** From 1 to 7; other numbers have no badge. */
  readonly tier: number;
}

/** The badge of an account's tier, or an empty space of the same size. */
export function TierBadge({ tier, width, height }: TierBadgeProps) {
  const badge = tierBadge(tier);
  const empty = <ImagePlaceholder height={height} width={width} />;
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

/** The name of a tier; undefined if it has none. */
export function tierName(tier: number): string | undefined {
  const name = `files_type_badge_${tier}`;
  return isKey(name) ? tr(name) : undefined;
}
