import { AdaptiveImage, EmptyBox, type PictureBox } from './adaptive_image';

/** The codes of each account tier and its badge; the badges' numbers don't follow the tiers'. */
const BADGES: readonly (readonly [badge: string, codes: readonly string[]])[] = [
  ['tpr0', ['1', 'tpr0', 'r', 'registered', 'normal', 'protected']],
  ['tpr1', ['2', 'tpr1', 'c', 'vip']],
  ['tpr5', ['3', 'tpr5', 'vip_bronze', 'bronze']],
  ['tpr2', ['4', 'tpr2', 'vip_silver', 'vip_selver', 'silver']],
  ['tpr3', ['5', 'tpr3', 'vip_gold', 'gold']],
  ['tpr4', ['6', 'tpr4', 'vip_diamond', 'vip_daimond', 'diamond']],
  ['tpr6', ['7', 'tpr6', 'vip_owner', 'owner']],
];

interface CustomFilesImageProps extends PictureBox {
  readonly code: string;
}

/** The badge of an account tier; an empty box without one. */
export function CustomFilesImage({ code, width, height }: CustomFilesImageProps) {
  const badge = tierBadge(code);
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

export function tierBadge(code: string): string | undefined {
  const tier = code
    .trim()
    .toLowerCase()
    .replaceAll('assets/images/file_icons/', '')
    .replaceAll('assets/drawable/', '')
    .replace(/\.(png|webp|gif)$/, '');
  return BADGES.find(([, codes]) => codes.includes(tier))?.[0];
}
