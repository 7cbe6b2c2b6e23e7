import { randomInt } from 'node:crypto';

/** Such as "0427", for codes and first passwords. */
export const randomDigits = (count: number) => String(randomInt(10 ** count)).padStart(count, '0');
