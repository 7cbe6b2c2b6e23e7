// French spelling rules that depend on the surrounding text. They are applied here, so that
// translations don't have to consider them.

/** Prevents line breaks at the space before a "?" and inside « quotes ». */
export function withNonBreakingSpaces(text: string): string {
  return text.replace(/(?<=«) | (?=[?!:;»])/g, '\u00a0');
}

/**
 * Shortens "de" before a name that begins with a vowel, as in "La caméra d’Ali". Inserted names begin
 * with one or more bidi isolate marks.
 */
export function withElisions(sentence: string): string {
  return sentence.replace(/\b([Dd])e (?=\u2068+([^\u2069]{1,4}))/g, (of, d, start) =>
    beginsWithVowel(start) ? `${d}’` : of,
  );
}

/**
 * Whether the name begins with a vowel sound: "Yves" does, "Yasmine" doesn't. Nicknames may contain
 * accents and mathematical letters.
 */
function beginsWithVowel(name: string): boolean {
  return /^([aeiouæœ]|y[b-df-hj-np-tv-xz])/i.test(name.normalize('NFKD'));
}
