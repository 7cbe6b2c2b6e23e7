import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { RequestTimeout, ServerRefusal } from '../../remote/failures';
import {
  isServerNotReady,
  type RefusalMessages,
  refusalCode,
  refusalText,
} from '../../remote/refusal';
import { doorText } from '../room/own_door_request';
import { removalForCode } from '../room/removal';

const MESSAGES: RefusalMessages['byCode'] = {
  ROOM_GATE_REQUIRED: 'info_room_entry_request_sent',
  BANNED: 'err_room_banned',
};

/** Error codes for which a room can have its own message. */
const CODES_WITH_ROOM_TEXT = ['ROOM_LOCKED', 'ROOM_GATE_REQUIRED', 'BANNED'];

/** The code of an error reply, or the reply's name if it contains no code. */
export function joinRefusalCode({ op, data }: Envelope): string {
  return refusalCode(data ?? {}) || op.toUpperCase();
}

/** Whether the app should stop trying to rejoin the room. Unknown codes count as temporary. */
export function isPermanentRefusal(code: string): boolean {
  return (
    removalForCode(code) !== undefined || ['ROOM_ENTRY_REJECTED', 'SESSION_REPLACED'].includes(code)
  );
}

/** After a lost connection, the app retries automatically. */
const isRetriedAutomatically = () => model.room.joinState.kind === 'cut off';

/** Explains to the user why the server rejected the join. */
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

/** Explains to the user why joining failed and what to do about it. */
export function entryFailureText(failure: unknown): string {
  if (!(failure instanceof ServerRefusal)) {
    return tr(
      failure instanceof RequestTimeout ? 'room_entry_error_timeout' : 'room_entry_offline',
    );
  }
  if (!isServerNotReady(joinRefusalCode(failure.reply))) return joinRefusalText(failure.reply);
  return tr(isRetriedAutomatically() ? 'room_servers_awaited' : 'room_entry_error_generic');
}
