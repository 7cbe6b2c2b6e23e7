import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { RequestTimeout, ServerRefusal } from '../../remote/failures';
import { isUnready, type RefusalMessages, refusalCode, refusalText } from '../../remote/refusal';
import { doorText } from '../room/at_door';
import { removalBy } from '../room/removal';

const MESSAGES: RefusalMessages['byCode'] = {
  ROOM_GATE_REQUIRED: 'info_room_entry_request_sent',
  BANNED: 'err_room_banned',
};

/** Refusals for which the room may have words of its own. */
const CODES_WITH_ROOM_TEXT = ['ROOM_LOCKED', 'ROOM_GATE_REQUIRED', 'BANNED'];

/** Where the reply names none, it may be one itself. */
export function joinRefusalCode({ op, data }: Envelope): string {
  return refusalCode(data ?? {}) || op.toUpperCase();
}

/** Whether nobody need try again who comes back to the room: only what the app knows says so. */
export function isLasting(code: string): boolean {
  return (
    removalBy(code) !== undefined || ['ROOM_ENTRY_REJECTED', 'SESSION_REPLACED'].includes(code)
  );
}

/** Who comes back need not do it themselves. */
const isRetriedAutomatically = () => model.room.joinState.kind === 'cut off';

/** Why the server let nobody in, in words for the user. */
function joinRefusalText(reply: Envelope): string {
  const code = joinRefusalCode(reply);
  const message = doorText(reply.data ?? {});
  if (message && CODES_WITH_ROOM_TEXT.includes(code)) return message;
  return refusalText(
    { code, message },
    {
      byCode: MESSAGES,
      fallback: isRetriedAutomatically() ? 'room_servers_awaited' : 'room_entry_refused',
    },
  );
}

/** Why an entry failed, in words for the user, and what to do about it. */
export function entryFailureText(failure: unknown): string {
  if (!(failure instanceof ServerRefusal)) {
    return tr(
      failure instanceof RequestTimeout ? 'room_entry_error_timeout' : 'room_entry_offline',
    );
  }
  if (!isUnready(joinRefusalCode(failure.reply))) return joinRefusalText(failure.reply);
  return tr(isRetriedAutomatically() ? 'room_servers_awaited' : 'room_entry_error_generic');
}
