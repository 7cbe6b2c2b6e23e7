/** Replaces Arabic and Persian digits, which Arabic keyboards produce. */
export function toLatinDigits(text: string): string {
  return text
    .replace(/[٠-٩]/g, (digit) => String(digit.charCodeAt(0) - 0x660))
    .replace(/[۰-۹]/g, (digit) => String(digit.charCodeAt(0) - 0x6f0));
}

/** Returns only the digits of a text, converted to Latin ones. */
export function digitsOnly(text: string): string {
  return toLatinDigits(text).replace(/\D/g, '');
}

export function isSixDigits(text: string): boolean {
  return /^\d{6}$/.test(text);
}

/** Random digits for passwords and codes. */
export function randomDigits(count: number): string {
  let digits = '';
  while (digits.length < count) {
    const [byte = 0] = crypto.getRandomValues(new Uint8Array(1));
    // Skips the last byte values, which would make some digits more likely than others.
    if (byte < 250) digits += byte % 10;
  }
  return digits;
}
