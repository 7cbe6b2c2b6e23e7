/*
 * Turns the server's messages about a room's door into entry state, the list of waiting visitors
 * and Arabic chat lines, and sends a moderator's decision back. A visitor's own path runs through
 * `model.room.entry`: a wait message sets it to 'waiting', and a refusal of that same user moves
 * it to 'rejected'. Requests and decisions first go through `applyV2GateEvent`, which keeps the
 * queue, and are then announced in the chat.
 */
import { model } from '../model/model';
import { type Data, integerOf, mapOf, textOf } from '../text/lenient';
import { applyV2GateEvent } from './door_queue';
import { isDone } from './requests';
import type { MessageHandlers } from './room_session';
import { localRoomNameId } from './self';
import { appendSystem } from './system_lines';

function requesterName(data: Data): string {
  return textOf(mapOf(data.requester).nickname);
}

/**
 * A missing name selects the wording without one. An expired and a cancelled request share the
 * same sentence.
 */
function decisionLine(status: string, name: string): string {
  switch (status) {
    case 'accepted':
      return name ? `تم قبول دخول ${name}` : 'تم قبول طلب الدخول';
    case 'rejected':
      return name ? `تم رفض دخول ${name}` : 'تم رفض طلب الدخول';
    case 'expired':
    case 'cancelled':
      return name ? `انتهى طلب دخول ${name}` : 'انتهى طلب الدخول';
    default:
      return '';
  }
}

/** Whether the user is the one who waits outside, and waits in vain. */
function isOwnRefusal(data: Data, status: string): boolean {
  const isOwn = integerOf(mapOf(data.requester).nameId) === localRoomNameId();
  // Requiring 'waiting' means a refusal for somebody who isn't at the door leaves the entry state
  // alone.
  return model.room.entry === 'waiting' && isOwn && ['rejected', 'expired'].includes(status);
}

/** Rooms whose visitors knock: what the visitor and the moderators inside hear of it. */
export const doorHandlers: MessageHandlers = {
  ROOM_GATE_WAIT(data) {
    model.room.entry = 'waiting';
    // A count of 0 selects the text saying that no moderator is online at the moment.
    const text =
      integerOf(data.approverCount) > 0
        ? 'طلب الدخول بانتظار موافقة المشرف'
        : 'طلب الدخول بانتظار الموافقة، لا يوجد مشرف متصل حالياً';
    appendSystem(text, 'RoomAction');
  },

  ROOM_GATE_REQUEST(data) {
    applyV2GateEvent(data);
    const name = requesterName(data);
    const text = name ? `${name} يطلب الدخول للغرفة` : 'طلب دخول جديد للغرفة';
    const requestId = textOf(data.requestId);
    appendSystem(requestId ? `${text} • ${requestId}` : text, 'RoomAction');
  },

  ROOM_GATE_EVENT(data) {
    applyV2GateEvent(data);
    const status = textOf(data.status);
    if (isOwnRefusal(data, status)) model.room.entry = 'rejected';
    appendSystem(decisionLine(status, requesterName(data)), 'RoomAction');
  },
};

export const doorOperations = {
  /** Lets somebody in, or sends them away. */
  async roomGateDecide(accept: boolean, requestId: string, roomNo: string): Promise<boolean> {
    // A blank id names no request, so the result is false and nothing is sent.
    if (requestId.trim() === '') return false;
    const action = accept ? 'accept' : 'reject';
    return isDone((transport) => transport.roomGateDecide({ roomNo, requestId, action }));
  },
};
