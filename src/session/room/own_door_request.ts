import { tr } from '../../i18n/translations';
import type { DoorRequest } from '../../model/door';
import { type AtDoor, wasInside } from '../../model/join_state';
import { model } from '../../model/model';
import { refusalCode, serverMessageIn } from '../../remote/refusal';
import { integerOrNull, type JsonObject, textOf } from '../../text/lenient_json';
import { plainText } from '../../text/plain_text';
import { changeJoinState } from '../join_state_changes';
import { isOwnMember } from '../own_member';

/**
 * The room's own message for users who are rejected or wait at the door. Servers store it as HTML, or as it
 * was typed.
 */
export function doorText(data: JsonObject): string {
  const message = plainText(textOf(data.message));
  const text = serverMessageIn({ code: refusalCode(data), message }) ?? '';
  // Some servers send this word if the room has no message.
  return text.toLowerCase() === 'legacy' ? '' : text;
}

/** Whether the server reports that no moderator is there to open the door. */
export const isUnattended = ({ approverCount }: JsonObject) => integerOrNull(approverCount) === 0;

/**
 * The message to show at the door. The room's own message may promise that somebody will soon open, so it
 * isn't used if no moderator is there. The message shown instead must stay true when a moderator arrives,
 * since not every server reports that.
 */
function waitingText(data: JsonObject): string {
  return isUnattended(data)
    ? tr('door_unattended')
    : doorText(data) || tr('info_room_entry_request_sent');
}

/**
 * Called when the user has to wait at the door until a moderator decides. This can also happen when they
 * return after a lost connection.
 */
export function waitAtDoor(data: JsonObject): AtDoor {
  const isReturning = wasInside(model.room.joinState);
  const atDoor: AtDoor = { kind: 'at the door', message: waitingText(data), isReturning };
  changeJoinState({ type: 'confirmed', joinState: atDoor });
  return atDoor;
}

/**
 * Called when the user's own door request has ended. Only a rejection or a timeout needs handling: after an
 * acceptance, the state of the room lets the user in.
 */
export function onOwnDoorRequestEnd(status: string): void {
  if (status === 'rejected') {
    const message = tr('err_room_entry_rejected');
    changeJoinState({ type: 'kept out', reason: { why: 'refused', message } });
  } else if (status === 'expired') {
    changeJoinState({ type: 'door expired', message: tr('room_entry_waiting_timeout') });
  }
}

/**
 * Whether a door event is about the user's own request. This includes events that name nobody, which
 * some servers send to a waiting user.
 */
export function isOwnDoorRequest({ nameId, nickname }: DoorRequest): boolean {
  return (nameId <= 0 && nickname === '') || isOwnMember(nameId, nickname);
}
