import { randomInt } from 'node:crypto';

/** Random digits such as "0427", for codes and initial passwords. */
export const randomDigits = (count: number) => String(randomInt(10 ** count)).padStart(count, '0');
