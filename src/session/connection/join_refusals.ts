import { tr, translate } from '../../i18n/translations';
import type { Envelope } from '../../remote/envelope';
import { RequestTimeout, ServerRefusal } from '../../remote/failures';
import { textOf } from '../../text/lenient';
import { plainText } from '../../text/plain_text';

/** Refusals for which the room may have words of its own. */
const ROOM_TEXTS: ReadonlyMap<string, string> = new Map([
  ['ROOM_LOCKED', 'err_room_locked'],
  ['ROOM_GATE_REQUIRED', 'info_room_entry_request_sent'],
  ['BANNED', 'err_room_banned'],
]);

/** What some servers send in place of words: a code, or "legacy". */
const NO_WORDS = /^(\w+_\w+|legacy)?$/i;

export function joinRefusalCode({ op, data }: Envelope): string {
  return (textOf(data?.code) || textOf(op)).toUpperCase();
}

/** What the room itself says to who is not let in, or waits; servers keep it as HTML, or as typed. */
export function doorWords({ data }: Envelope): string {
  const message = plainText(textOf(data?.message));
  return NO_WORDS.test(message) ? '' : message;
}

/** Why the server let nobody in, in words for the user. */
function refusalText(reply: Envelope): string {
  const code = joinRefusalCode(reply);
  // The texts are named after the codes.
  const key = `err_${code.toLowerCase()}`;
  const text = translate(key);
  if (text !== key && !ROOM_TEXTS.has(code)) return text;
  const words = doorWords(reply);
  return words && words.toUpperCase() !== code
    ? words
    : translate(ROOM_TEXTS.get(code) ?? 'room_entry_refused');
}

/** Why an entry failed, in words for the user, and what to do about it. */
export function entryFailureText(failure: unknown): string {
  if (failure instanceof ServerRefusal) return refusalText(failure.reply);
  return tr(failure instanceof RequestTimeout ? 'room_entry_error_timeout' : 'room_entry_offline');
}
