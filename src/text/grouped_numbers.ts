const NOT_PRECEDED_BY = String.raw`(?<!\p{Nd}[.:,/]?|\p{sc=Latn}\P{L}{0,20})`;
const GROUP = String.raw`(?:\(\p{Nd}+\)|\p{Nd}+)`;
/**
 * A long dash, or one with spaces around it, counts as a separator only if three digits follow.
 * Otherwise it may be part of a time range, such as "08 - 12".
 */
const SEPARATOR = String.raw`(?:[ -]|(?: - | ?– ?)(?=\(?\p{Nd}{3}))`;
const PHONE_NUMBER = String.raw`(?:\+|(?=\(?[0٠۰]\p{Nd}))${GROUP}(?:${SEPARATOR}${GROUP})+|\+\p{Nd}+`;
const OTHER_NUMBER = String.raw`(?=(?:\p{Nd}{1,2}[ -]){0,6}\p{Nd}{3})\p{Nd}+(?:[ -]\p{Nd}+)+`;
/**
 * Matches numbers whose parts browsers would reorder in right-to-left text, such as phone and card
 * numbers. They are typed in groups or with a country code, and begin with "+" or zero, or have a group
 * of at least three digits. Doesn't match scores, times, ranges and short lists. Numbers after Latin
 * text aren't matched either, because their groups stay in order anyway.
 */
export const GROUPED_NUMBER = new RegExp(
  String.raw`${NOT_PRECEDED_BY}(${PHONE_NUMBER}|${OTHER_NUMBER})(?![.:,/]?\p{Nd})`,
  'u',
);
