/*
 * Accepts message numbers given as numbers or as strings of digits, and compares them as text, so
 * that 12 equals "12".
 */
import type { MessageNumber } from '../../model/lines';
import { textOf } from '../../text/lenient_json';

/** The number above 0 that the value is, else 0. */
export function messageNumber(value: unknown): MessageNumber {
  const isNumber = typeof value !== 'object' && /^\d+$/.test(textOf(value)) && Number(value) > 0;
  return isNumber ? (value as MessageNumber) : 0;
}

export function isSameNumber(one: MessageNumber, other: MessageNumber): boolean {
  return textOf(one) === textOf(other);
}
