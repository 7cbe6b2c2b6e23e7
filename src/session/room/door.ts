import { tr } from '../../i18n/translations';
import type { DoorRequest } from '../../model/door';
import { model } from '../../model/model';
import type { Outcome } from '../../remote/outcome';
import { textOf } from '../../text/lenient';
import { appendLineOfMany } from '../lines_of_many';
import { type Moderation, measureOn, measures } from '../members/moderation';
import { ask } from '../requests';
import type { MessageHandlers } from '../room_session';
import { appendSystemLine, eventLine } from '../system_lines';
import { applyOwnRequest, holdAtDoor, isOwnRequest, isUnattended } from './at_door';
import { applyDoorEvent, doorDecisions, readRequest } from './door_queue';

function decisionLine(status: string, name: string): string {
  switch (status) {
    case 'accepted':
      return name ? tr('door_let_in_for', { name }) : tr('door_let_in');
    case 'rejected':
      return name ? tr('door_refused_for', { name }) : tr('door_refused');
    default:
      return '';
  }
}

const VISITOR_TEXTS = {
  /** With those who still wait: whoever was let in asks no more. */
  knock({ nickname: name, requestId }: DoorRequest): string {
    const others = model.room.doorRequests.length - 1;
    if (others > 0) return tr('door_asked_by_many', { name, count: others });
    const text = name ? tr('door_asked_for', { name }) : tr('door_asked');
    return requestId ? `${text} • ${requestId}` : text;
  },

  end({ nickname: name }: DoorRequest, others: number): string {
    if (others > 0) return tr('door_ended_for_many', { name, count: others });
    return name ? tr('door_ended_for', { name }) : tr('door_ended');
  },
};

/** Anybody can knock, and go again: one line stands for all. */
function appendVisitorLine(what: keyof typeof VISITOR_TEXTS, visitor: DoorRequest): void {
  appendLineOfMany(what, visitor.nickname, 1, ({ length: others }) =>
    eventLine(VISITOR_TEXTS[what](visitor, others)),
  );
}

/** Rooms whose visitors knock: what the visitor and the moderators inside hear of it. */
export const doorHandlers: MessageHandlers = {
  ROOM_GATE_WAIT(data) {
    holdAtDoor(data);
    appendSystemLine(tr(isUnattended(data) ? 'door_waiting_alone' : 'door_waiting'));
  },

  ROOM_GATE_REQUEST(data) {
    const isNew = applyDoorEvent(data);
    const request = readRequest(data);
    if (isNew) appendVisitorLine('knock', request);
  },

  ROOM_GATE_EVENT(data) {
    const status = textOf(data.status);
    const request = readRequest(data);
    if (model.room.standing.kind === 'at the door') {
      if (!isOwnRequest(request)) return;
      applyOwnRequest(status.toLowerCase());
    }
    applyDoorEvent(data);
    if (status === 'expired' || status === 'cancelled') {
      appendVisitorLine('end', request);
    } else appendSystemLine(decisionLine(status, request.nickname));
  },
};

/** Keeps somebody out who knocks, or who has knocked and gone again. */
export function banVisitor(visitor: DoorRequest, ban: Moderation): Promise<Outcome> {
  const { nameId: targetNameId, writtenName, ip, deviceKey, cpu } = visitor;
  return ask((transport) => {
    const reply = transport.roomMod({
      ...ban,
      targetNameId,
      roomNo: model.room.number,
      targetNickname: writtenName,
      targetIp: ip,
      targetHdd: deviceKey,
      targetCpu: cpu,
    });
    return measures.orReply(measureOn(targetNameId, ban.action), reply);
  });
}

/** Lets somebody in, or sends them away. */
export function answerDoorRequest(requestId: string, accept: boolean): Promise<Outcome> {
  const { number: roomNo } = model.room;
  const action = accept ? 'accept' : 'reject';
  return ask((transport) =>
    doorDecisions.orReply(requestId, transport.roomGateDecide({ roomNo, requestId, action })),
  );
}
