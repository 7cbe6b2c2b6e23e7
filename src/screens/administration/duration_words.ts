import { type TranslationKey, tr } from '../../i18n/translations';

const UNITS: readonly (readonly [TranslationKey, seconds: number])[] = [
  ['days_count', 86_400],
  ['hours_count', 3600],
  ['minutes_count', 60],
  ['seconds_count', 1],
];

/** The seconds in whole units: the biggest one that fits and, with `parts` 2, the one below it. */
export function durationWords(seconds: number, parts: 1 | 2 = 1): string {
  const biggest = UNITS.findIndex(([, size]) => seconds >= size);
  const [unit, size] = UNITS[biggest] ?? UNITS.at(-1)!;
  const first = tr(unit, { count: Math.floor(seconds / size) });
  const below = UNITS[biggest + 1];
  const rest = below ? Math.floor((seconds % size) / below[1]) : 0;
  if (parts === 1 || !below || rest === 0) return first;
  return tr('two_units', { first, second: tr(below[0], { count: rest }) });
}
