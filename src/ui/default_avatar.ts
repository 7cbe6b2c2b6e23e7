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

/** Neutral, since colors such as red would look like an error next to an empty name field. */
const COLOR_WITHOUT_NAME = '#64748B';

/** The head and shoulders of a person. Shown if the name has neither letters nor digits. */
const FIGURE =
  'M23.5 28a12.5 12.5 0 1 0 25 0a12.5 12.5 0 1 0-25 0M11 72c0-17 11-26 25-26s25 9 25 26z';

/** The width and height to which the positions below refer. */
const SIZE = 72;
/** Keeps large avatars sharp. */
const PIXEL_RATIO = 3;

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

/** By letter. They are transparent, so that people with the same letter share one. */
const pictures = new Map<string, string>();

/**
 * The picture for users who have neither a photo nor an icon: the first letter or digit of their
 * nickname, on a color that depends on the nickname.
 */
export function defaultAvatarOf(nickname: Nickname): { source: string; background: string } {
  const shownName = shownNick(nickname);
  const letter = letterOf(shownName);
  const source = pictures.get(letter) || draw(letter);
  pictures.set(letter, source);
  return { source, background: colorOf(shownName) };
}

/** The first letter or digit of a name, in upper case; "" if there is none. */
export function letterOf(shownName: string): string {
  // Replaces ornate variants of letters, which some phones can't display.
  return LETTER_OR_DIGIT.exec(shownName.normalize('NFKC').toUpperCase())?.[0] ?? '';
}

function colorOf(shownName: string): string {
  const name = normalizeForComparison(shownName);
  if (name === '') return COLOR_WITHOUT_NAME;
  // The FNV-1a hash. The bits used below differ even between names that differ only in the last letter.
  let hash = 0x811c9dc5;
  for (const character of name) {
    hash = Math.imul(hash ^ character.codePointAt(0)!, 0x01000193);
  }
  return COLORS[(hash >>> 24) % COLORS.length]!;
}

/**
 * Returns the URL of the picture, or "" if the phone has no memory left for a canvas. Doesn't use SVG: slow
 * phones would lay out its text whenever they draw it, which delays new messages.
 */
function draw(letter: string): string {
  const canvas = document.createElement('canvas');
  canvas.width = SIZE * PIXEL_RATIO;
  canvas.height = SIZE * PIXEL_RATIO;
  const context = canvas.getContext('2d');
  if (!context) return '';
  context.scale(PIXEL_RATIO, PIXEL_RATIO);
  context.fillStyle = '#fff';
  context.font = '700 38px Arial,sans-serif';
  context.textAlign = 'center';
  if (letter) context.fillText(letter, SIZE / 2, LOW_LETTER.test(letter) ? 42 : 49.5);
  else context.fill(new Path2D(FIGURE));
  return canvas.toDataURL();
}
