/**
 * A number that people type in groups, or with the country before it, such as those of telephones and cards: in
 * one group are three digits, or it begins with a nought. Scores, times and short lists are none, nor is what
 * follows a Latin word, which keeps it in order.
 */
const BEGINNING = String.raw`(?=[0٠۰]\p{Nd}|\+?(?:\p{Nd}{1,2}[ -]){0,6}\p{Nd}{3})`;
const NOT_AFTER = String.raw`(?<!\p{Nd}[.:,/]?|\p{sc=Latn}\P{L}{0,20})`;
const GROUPS = String.raw`\+?\p{Nd}+(?:[ -]\p{Nd}+)+|\+\p{Nd}+`;
export const GROUPED_NUMBER = new RegExp(
  String.raw`${BEGINNING}${NOT_AFTER}(${GROUPS})(?![.:,/]?\p{Nd})`,
  'u',
);
