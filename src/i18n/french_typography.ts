// What French writes by what stands beside it, so that its texts needn't care.

/** No line ends at the space before a "?" or within « quotes ». */
export function unbroken(text: string): string {
  return text.replace(/(?<=«) | (?=[?!:;»])/g, '\u00a0');
}

/** "La caméra d’Ali": what was put into the sentence has its mark before it, or that of a sentence within. */
export function elided(sentence: string): string {
  return sentence.replace(/\b([Dd])e (?=\u2068+([^\u2069]{1,4}))/g, (of, d, start) =>
    beginsWithVowel(start) ? `${d}’` : of,
  );
}

/** As it is spoken: Yves does, Yasmine doesn't. Nicknames come with accents, and in letters made for formulas. */
function beginsWithVowel(name: string): boolean {
  return /^([aeiouæœ]|y[b-df-hj-np-tv-xz])/i.test(name.normalize('NFKD'));
}
