import { tr } from '../../i18n/translations';
import type { DoorRequest } from '../../model/door';
import { model } from '../../model/model';
import type { Outcome } from '../../remote/outcome';
import { integerOf, textOf } from '../../text/lenient';
import { isOwnMember } from '../own_member';
import { ask } from '../requests';
import type { MessageHandlers } from '../room_session';
import { appendSystemLine } from '../system_lines';
import { applyDoorEvent, doorDecisions, readRequest } from './door_queue';

function decisionLine(status: string, name: string): string {
  switch (status) {
    case 'accepted':
      return name ? tr('door_let_in_for', { name }) : tr('door_let_in');
    case 'rejected':
      return name ? tr('door_refused_for', { name }) : tr('door_refused');
    case 'expired':
    case 'cancelled':
      return name ? tr('door_ended_for', { name }) : tr('door_ended');
    default:
      return '';
  }
}

/** The user may be the one who waits outside, and waits in vain. */
function applyOwnRequest({ nameId, nickname }: DoorRequest, status: string): void {
  if (model.room.entry !== 'waiting' || !isOwnMember(nameId, nickname)) return;
  if (status === 'rejected' || status === 'expired') model.room.entry = status;
}

/** Rooms whose visitors knock: what the visitor and the moderators inside hear of it. */
export const doorHandlers: MessageHandlers = {
  ROOM_GATE_WAIT(data) {
    model.room.entry = 'waiting';
    const isAlone = integerOf(data.approverCount) <= 0;
    appendSystemLine(tr(isAlone ? 'door_waiting_alone' : 'door_waiting'));
  },

  ROOM_GATE_REQUEST(data) {
    applyDoorEvent(data);
    const { nickname: name, requestId } = readRequest(data);
    const text = name ? tr('door_asked_for', { name }) : tr('door_asked');
    appendSystemLine(requestId ? `${text} • ${requestId}` : text);
  },

  ROOM_GATE_EVENT(data) {
    applyDoorEvent(data);
    const status = textOf(data.status);
    const request = readRequest(data);
    applyOwnRequest(request, status);
    appendSystemLine(decisionLine(status, request.nickname));
  },
};

/** Lets somebody in, or sends them away. */
export function answerDoorRequest(requestId: string, accept: boolean): Promise<Outcome> {
  const { number: roomNo } = model.room;
  const action = accept ? 'accept' : 'reject';
  return ask((transport) =>
    doorDecisions.orReply(requestId, transport.roomGateDecide({ roomNo, requestId, action })),
  );
}
