const NOT_PRECEDED_BY = String.raw`(?<!\p{Nd}[.:,/]?|\p{sc=Latn}\P{L}{0,20})`;
const GROUP = String.raw`(?:\(\p{Nd}+\)|\p{Nd}+)`;
/** A spaced or long dash counts only before three digits; otherwise it may separate hours, as in "08 - 12". */
const SEPARATOR = String.raw`(?:[ -]|(?: - | ?– ?)(?=\(?\p{Nd}{3}))`;
const PHONE_NUMBER = String.raw`(?:\+|(?=\(?[0٠۰]\p{Nd}))${GROUP}(?:${SEPARATOR}${GROUP})+|\+\p{Nd}+`;
const OTHER_NUMBER = String.raw`(?=(?:\p{Nd}{1,2}[ -]){0,6}\p{Nd}{3})\p{Nd}+(?:[ -]\p{Nd}+)+`;
/**
 * Numbers typed in groups or with a country code, such as phone and card numbers. They begin with
 * "+" or zero, or one of their groups has three digits or more. Excludes scores, times, ranges and
 * short lists, and numbers after Latin text, which keeps their groups in order anyway.
 */
export const GROUPED_NUMBER = new RegExp(
  String.raw`${NOT_PRECEDED_BY}(${PHONE_NUMBER}|${OTHER_NUMBER})(?![.:,/]?\p{Nd})`,
  'u',
);
