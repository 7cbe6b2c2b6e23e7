import type { PrivateMessageId } from '../../model/lines';
import { textOf } from '../../text/lenient_json';

/** Returns the value if it is a number above 0, otherwise 0. */
export function readMessageId(value: unknown): PrivateMessageId {
  const isNumber = typeof value !== 'object' && /^\d+$/.test(textOf(value)) && Number(value) > 0;
  return isNumber ? (value as PrivateMessageId) : 0;
}

export function isSameMessageId(one: PrivateMessageId, other: PrivateMessageId): boolean {
  return textOf(one) === textOf(other);
}
