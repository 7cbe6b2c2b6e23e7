/**
 * A number that people type in groups, or with the country before it, such as those of telephones and cards: it
 * begins with a nought, or in one group are three digits. Scores, times, ranges and short lists are none, nor is
 * what follows a Latin word, which keeps it in order.
 */
const NOT_PRECEDED_BY = String.raw`(?<!\p{Nd}[.:,/]?|\p{sc=Latn}\P{L}{0,20})`;
const GROUP = String.raw`(?:\(\p{Nd}+\)|\p{Nd}+)`;
/** Around a dash with blanks, or a long one, hours stand as well: "08 - 12". */
const SEPARATOR = String.raw`(?:[ -]|(?: - | ?– ?)(?=\(?\p{Nd}{3}))`;
const PHONE_NUMBER = String.raw`(?:\+|(?=\(?[0٠۰]\p{Nd}))${GROUP}(?:${SEPARATOR}${GROUP})+|\+\p{Nd}+`;
const OTHER_NUMBER = String.raw`(?=(?:\p{Nd}{1,2}[ -]){0,6}\p{Nd}{3})\p{Nd}+(?:[ -]\p{Nd}+)+`;
export const GROUPED_NUMBER = new RegExp(
  String.raw`${NOT_PRECEDED_BY}(${PHONE_NUMBER}|${OTHER_NUMBER})(?![.:,/]?\p{Nd})`,
  'u',
);
