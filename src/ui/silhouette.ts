import { asNickname, type Nickname, normNick, shownNick } from '../model/nicknames';

/** Pairs of background and figure colors, with a contrast of at least 3:1. */
const COLORS = [
  ['#FFD6D8', '#AC5F66'],
  ['#FFDAC6', '#A86640'],
  ['#F1E2BE', '#917528'],
  ['#D5EBCA', '#5E8648'],
  ['#C0EEE4', '#158C7B'],
  ['#C4E9FF', '#3182AB'],
  ['#DCE0FF', '#6D72B3'],
  ['#F7D8F3', '#9A6295'],
] as const;

const SILHOUETTES = COLORS.map(([background, figure]) => {
  const shapes = `<path fill="${background}" d="M0 0h72v72H0z"/><g fill="${figure}"><circle cx="36" cy="28" r="12.5"/><path d="M11 72c0-17 11-26 25-26s25 9 25 26z"/></g>`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 72 72">${shapes}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
});

/** The URL of the picture for users who have neither a photo nor an icon. Its color depends on the nickname. */
export function silhouetteOf(nickname: Nickname): string {
  // The FNV-1a hash. The bits used below differ even between names that differ only in the last letter.
  let hash = 0x811c9dc5;
  for (const character of normNick(asNickname(shownNick(nickname)))) {
    hash = Math.imul(hash ^ character.codePointAt(0)!, 0x01000193);
  }
  return SILHOUETTES[(hash >>> 24) & 7]!;
}
