import { type Nickname, normalizeForComparison, shownNick } from '../model/nicknames';

/** Background colors. White is readable on each of them. */
const COLORS = [
  '#C2410C',
  '#15803D',
  '#1D4ED8',
  '#A21CAF',
  '#0F766E',
  '#B91C1C',
  '#6D28D9',
  '#A16207',
  '#0369A1',
  '#BE185D',
] as const;

/** Shown if the name has neither letters nor digits. */
const FIGURE = '<circle cx="36" cy="28" r="12.5"/><path d="M11 72c0-17 11-26 25-26s25 9 25 26z"/>';

/**
 * Excludes invisible letters, such as the Hangul filler, and modifier letters, such as the strokes
 * that stretch and decorate Arabic names.
 */
const LETTER_OR_DIGIT = /(?![\p{Lm}\p{Default_Ignorable_Code_Point}])[\p{L}\p{Nd}]/u;

/**
 * Arabic letters that reach below the baseline or are low. The others, and digits, are as high as
 * Latin capitals.
 */
const LOW_LETTER = /(?![\p{Nd}آأإاٱةثذطظفكکگل])\p{sc=Arab}/u;

/** By letter, without the background color: slow phones need more time for each further picture. */
const pictures = new Map<string, string>();

/**
 * The picture for users who have neither a photo nor an icon: the first letter or digit of their
 * nickname, on a color that depends on the nickname.
 */
export function defaultAvatarOf(nickname: Nickname): { source: string; background: string } {
  const name = shownNick(nickname);
  // Replaces ornate variants of letters, which some phones can't display.
  const letter = LETTER_OR_DIGIT.exec(name.normalize('NFKC').toUpperCase())?.[0] ?? '';
  const source = pictures.get(letter) ?? draw(letter);
  pictures.set(letter, source);
  return { source, background: colorOf(name) };
}

function colorOf(shownName: string): string {
  // The FNV-1a hash. The bits used below differ even between names that differ only in the last letter.
  let hash = 0x811c9dc5;
  for (const character of normalizeForComparison(shownName)) {
    hash = Math.imul(hash ^ character.codePointAt(0)!, 0x01000193);
  }
  return COLORS[(hash >>> 24) % COLORS.length]!;
}

function draw(letter: string): string {
  const baseline = LOW_LETTER.test(letter) ? 42 : 49.5;
  const text = `<text x="36" y="${baseline}" font-family="Arial,sans-serif" font-size="38" font-weight="700" text-anchor="middle">${letter}</text>`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 72 72"><g fill="#fff">${letter ? text : FIGURE}</g></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}
