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
 * The room's own text for users who are rejected or wait at the door. Servers store it as HTML, or as
 * it was typed.
 */
export function doorText(data: JsonObject): string {
  const message = plainText(textOf(data.message));
  const text = serverMessageIn({ code: refusalCode(data), message }) ?? '';
  // Some servers send this word if there is no text.
  return text.toLowerCase() === 'legacy' ? '' : text;
}

/** Whether the server says that nobody is there to open the door. */
export const isUnattended = ({ approverCount }: JsonObject) => integerOrNull(approverCount) === 0;

/**
 * The room's text may promise that somebody opens in a moment, which is wrong if nobody is there. The
 * text shown instead has to stay true when a moderator arrives, since not every server reports that.
 */
function waitingText(data: JsonObject): string {
  return isUnattended(data)
    ? tr('door_unattended')
    : doorText(data) || tr('info_room_entry_request_sent');
}

/**
 * The door holds the user until a moderator decides. This can also happen when they return after a lost
 * connection.
 */
export function waitAtDoor(data: JsonObject): AtDoor {
  const isReturning = wasInside(model.room.joinState);
  const atDoor: AtDoor = { kind: 'at the door', message: waitingText(data), isReturning };
  changeJoinState({ type: 'confirmed', joinState: atDoor });
  return atDoor;
}

/**
 * Handles the end of the user's own door request. If it was accepted, nothing is left to do: the state
 * of the room lets the user in.
 */
export function applyOwnDoorRequest(status: string): void {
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
