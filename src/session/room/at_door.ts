import { tr } from '../../i18n/translations';
import type { DoorRequest } from '../../model/door';
import { type AtDoor, wasInside } from '../../model/join_state';
import { model } from '../../model/model';
import { refusalCode, serverMessageIn } from '../../remote/refusal';
import { integerOrNull, type JsonObject, textOf } from '../../text/lenient_json';
import { plainText } from '../../text/plain_text';
import { changeJoinState } from '../join_state_changes';
import { isOwnMember } from '../own_member';

/** What the room itself says to who is not let in, or waits; servers keep it as HTML, or as typed. */
export function doorText(data: JsonObject): string {
  const message = plainText(textOf(data.message));
  const words = serverMessageIn({ code: refusalCode(data), message }) ?? '';
  // What some servers send in place of words.
  return words.toLowerCase() === 'legacy' ? '' : words;
}

/** Whether the server says that nobody is there who could open. */
export const isUnattended = ({ approverCount }: JsonObject) => integerOrNull(approverCount) === 0;

/** Nobody opens "in a moment" where nobody is; and not every server tells when somebody comes. */
function waitingText(data: JsonObject): string {
  return isUnattended(data)
    ? tr('door_unattended')
    : doorText(data) || tr('info_room_entry_request_sent');
}

/** The door holds the user until a moderator decides, also on the way back. */
export function holdAtDoor(data: JsonObject): AtDoor {
  const isBack = wasInside(model.room.joinState);
  const place: AtDoor = { kind: 'at the door', words: waitingText(data), isBack };
  changeJoinState({ type: 'confirmed', joinState: place });
  return place;
}

/** What becomes of the user's own request. What lets them in is the state of the room. */
export function applyOwnRequest(status: string): void {
  if (status === 'rejected') {
    const words = tr('err_room_entry_rejected');
    changeJoinState({ type: 'kept out', reason: { why: 'refused', words } });
  } else if (status === 'expired') {
    changeJoinState({ type: 'door expired', words: tr('room_entry_waiting_timeout') });
  }
}

/** Whoever waits outside is told of their own request, also where the server names nobody. */
export function isOwnRequest({ nameId, nickname }: DoorRequest): boolean {
  return (nameId <= 0 && nickname === '') || isOwnMember(nameId, nickname);
}
