import type { LanguageCode } from '../../../i18n/translations';

interface GiftOffer {
  readonly code: string;
  readonly coins: number;
  readonly name: Readonly<Record<LanguageCode, string>>;
}

/** What members give each other; the price in coins. */
export const GIFTS: readonly GiftOffer[] = [
  { code: 'gift000', coins: 20, name: { ar: 'وردة', en: 'Rose', fr: 'Rose' } },
  { code: 'gift001', coins: 50, name: { ar: 'نجمة', en: 'Star', fr: 'Étoile' } },
  { code: 'gift002', coins: 100, name: { ar: 'قلب', en: 'Heart', fr: 'Cœur' } },
  { code: 'gift003', coins: 200, name: { ar: 'تاج', en: 'Crown', fr: 'Couronne' } },
  { code: 'gift004', coins: 500, name: { ar: 'ملكي', en: 'Royal', fr: 'Royal' } },
  { code: 'gift005', coins: 750, name: { ar: 'ألماسة', en: 'Diamond', fr: 'Diamant' } },
  { code: 'gift006', coins: 1000, name: { ar: 'نار', en: 'Fire', fr: 'Feu' } },
  { code: 'gift007', coins: 1500, name: { ar: 'سحر', en: 'Magic', fr: 'Magie' } },
  { code: 'gift008', coins: 2000, name: { ar: 'صاروخ', en: 'Rocket', fr: 'Fusée' } },
  { code: 'gift009', coins: 3000, name: { ar: 'قلعة', en: 'Castle', fr: 'Château' } },
  { code: 'gift010', coins: 5000, name: { ar: 'أسطورة', en: 'Legend', fr: 'Légende' } },
  { code: 'gift011', coins: 10_000, name: { ar: 'ملك', en: 'King', fr: 'Roi' } },
];
