/** Arabic keyboards have digits of their own, which mean the same. */
export function withLatinDigits(text: string): string {
  return text
    .replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) - 0x660))
    .replace(/[۰-۹]/g, (digit) => String(digit.charCodeAt(0) - 0x6f0));
}

/** The digits of a text and nothing else. */
export function latinDigits(text: string): string {
  return withLatinDigits(text).replace(/\D/g, '');
}

/** So many digits that nobody can guess. */
export function randomDigits(count: number): string {
  let digits = '';
  while (digits.length < count) {
    const [byte = 0] = crypto.getRandomValues(new Uint8Array(1));
    // The last bytes would make some digits likelier than others.
    if (byte < 250) digits += byte % 10;
  }
  return digits;
}
