import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { RequestTimeout, ServerRefusal } from '../../remote/failures';
import {
  isUnready,
  type OwnWords,
  refusalCode,
  refusalWords,
  sentenceIn,
} from '../../remote/refusal';
import { integerOrNull, textOf } from '../../text/lenient';
import { plainText } from '../../text/plain_text';

const OWN: OwnWords = {
  words: {
    ROOM_GATE_REQUIRED: 'info_room_entry_request_sent',
    BANNED: 'err_room_banned',
  },
  otherwise: 'room_entry_refused',
};

/** Refusals for which the room may have words of its own. */
const TOLD_BY_ROOM = ['ROOM_LOCKED', 'ROOM_GATE_REQUIRED', 'BANNED'];

/** Where the reply names none, it may be one itself. */
export function joinRefusalCode({ op, data }: Envelope): string {
  return refusalCode(data ?? {}) || op.toUpperCase();
}

/** What the room itself says to who is not let in, or waits; servers keep it as HTML, or as typed. */
function doorWords(reply: Envelope): string {
  const message = plainText(textOf(reply.data?.message));
  const words = sentenceIn({ code: joinRefusalCode(reply), message }) ?? '';
  // What some servers send in place of words.
  return words.toLowerCase() === 'legacy' ? '' : words;
}

/** What somebody reads who waits at the door: nobody opens "in a moment" where nobody is. */
export function waitingWords(reply: Envelope): string {
  const approvers = integerOrNull(reply.data?.approverCount) ?? 1;
  return approvers > 0 ? doorWords(reply) : tr('door_waiting_alone');
}

/** Why the server let nobody in, in words for the user. */
function refusalText(reply: Envelope): string {
  const code = joinRefusalCode(reply);
  const message = doorWords(reply);
  if (message && TOLD_BY_ROOM.includes(code)) return message;
  return refusalWords({ code, message }, OWN);
}

/**
 * Whether the server wants proof of a name of the user's account, which gives it when all servers are there.
 * Nobody has a password for it to type.
 */
export function isProofAwaited(failure: unknown): boolean {
  if (!(failure instanceof ServerRefusal) || model.loginType !== '3' || model.namePassword) {
    return false;
  }
  return /^NAME_(PASSWORD|TOKEN)_/.test(joinRefusalCode(failure.reply));
}

/** Why an entry failed, in words for the user, and what to do about it. */
export function entryFailureText(failure: unknown): string {
  if (!(failure instanceof ServerRefusal)) {
    return tr(
      failure instanceof RequestTimeout ? 'room_entry_error_timeout' : 'room_entry_offline',
    );
  }
  if (isProofAwaited(failure)) return tr('room_proof_awaited');
  if (!isUnready(joinRefusalCode(failure.reply))) return refusalText(failure.reply);
  // Nothing tries again for whoever wasn't inside yet.
  return tr(model.room.entry === 'none' ? 'room_entry_error_generic' : 'room_servers_awaited');
}
