import { type TranslationKey, tr } from '../../i18n/translations';
import { NetworkFailure } from '../../platform/network';
import type { Envelope } from '../../remote/envelope';
import { describeError, envelopeError, RequestTimeout } from '../../remote/failures';
import { textOf } from '../../text/lenient';

const TEXTS = new Map<string, TranslationKey>([
  ['NAME_PASSWORD_REQUIRED', 'err_name_password_required'],
  ['NAME_PASSWORD_INVALID', 'err_name_password_invalid'],
  ['NAME_ACTIVE_ELSEWHERE', 'err_name_active_elsewhere'],
  ['NAME_EXPIRED', 'err_name_expired'],
  ['NAME_NOT_FOUND', 'err_name_not_found'],
  ['DEVICE_BOUND_TO_OTHER', 'err_device_bound_to_other'],
  ['MASTER_PASSWORD_REQUIRED', 'err_master_password_required'],
]);

/** Those for which the room may have words of its own. */
const ROOM_TEXTS = new Map<string, TranslationKey>([
  ['ROOM_LOCKED', 'err_room_locked'],
  ['ROOM_GATE_REQUIRED', 'info_room_entry_request_sent'],
  ['BANNED', 'err_room_banned'],
]);

/** Kinds of ban that older servers send in place of words. */
const BAN_CODES = ['BAND_IP', 'BLOCK_IP', 'BAND_PC', 'BLOCK_PC', 'LEGACY'];

export function joinRefusalCode({ op, data }: Envelope): string {
  return (textOf(data?.code) || textOf(op)).toUpperCase();
}

/** Why the server let nobody in, in words for the user. */
export function joinRefusalText(reply: Envelope): string {
  const code = joinRefusalCode(reply);
  const key = TEXTS.get(code);
  if (key) return tr(key);
  const roomKey = ROOM_TEXTS.get(code);
  if (!roomKey) return describeError(envelopeError('ROOM_JOIN', reply));
  const message = textOf(reply.data?.message);
  const isWords = message !== '' && ![code, ...BAN_CODES].includes(message.toUpperCase());
  return isWords ? message : tr(roomKey);
}

/** Why an entry failed, in words for the user: the server's own, or ours where none came. */
export function entryFailureText(failure: unknown): string {
  if (failure instanceof RequestTimeout) return tr('room_entry_error_timeout');
  if (failure instanceof NetworkFailure) return tr('room_entry_error_generic');
  return describeError(failure);
}
