import { tr } from '../../i18n/translations';
import { PUBLIC_ROOM } from '../../model/conversations';
import type { DoorRequest } from '../../model/door';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import type { Outcome } from '../../remote/outcome';
import { personalSettings } from '../../settings/personal_settings';
import { textOf } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { announceToScreenReader } from '../../ui/screen_reader';
import { isTextFieldFocused } from '../../ui/soft_keyboard';
import { appendGroupedLine } from '../grouped_lines';
import { allowAlert } from '../members/alert_rate_limit';
import { type Moderation, moderationConfirmations, moderationKey } from '../members/moderation';
import { nameWithRole } from '../members/name_with_role';
import { appendRoomEvent, roomEventLine } from '../non_message_lines';
import { perOwner } from '../per_owner';
import { sendRequest } from '../requests';
import type { MessageHandlers } from '../room_session';
import { conversationOnScreen } from '../visible_conversation';
import { applyDoorEvent, doorDecisions, isEndedBy, readDoorRequest } from './door_queue';
import {
  isOwnDoorRequest,
  isUnattended,
  onOwnDoorRequestEnd,
  waitAtDoor,
} from './own_door_request';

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

/**
 * The texts for a visitor without a name, for one with a name, and for several, of whom only the last is
 * named.
 */
const VISITOR_TEXTS = {
  knock: ['door_asked', 'door_asked_for', 'door_asked_by_many'],
  end: ['door_ended', 'door_ended_for', 'door_ended_for_many'],
} as const;

/** The maximum number of names stored with a line. Nobody reads more. */
const MAX_NAMES = 200;

/**
 * Reports a visitor in the chat. All visitors share one line of each kind, which contains their names, since
 * anybody can knock and leave again and again.
 */
function appendVisitorLine(kind: keyof typeof VISITOR_TEXTS, visitor: DoorRequest): void {
  const [unnamedKey, singleKey, groupKey] = VISITOR_TEXTS[kind];
  const isKnock = kind === 'knock';
  const { nickname: name, requestId } = visitor;
  appendGroupedLine(kind, name, 1, (before) => {
    // The line about knocks names only visitors who are still waiting, not those who were let in.
    const all = isKnock ? model.room.doorRequests.map(({ nickname }) => nickname) : before;
    const others = all.filter((other) => other !== name && other !== '');
    if (name && others.length > 0) {
      const groupedNicknames = [...others, name].slice(-MAX_NAMES);
      return { ...roomEventLine(tr(groupKey, { name, count: others.length })), groupedNicknames };
    }
    const text = name ? tr(singleKey, { name }) : tr(unnamedKey);
    return roomEventLine(isKnock && requestId ? `${text} • ${requestId}` : text);
  });
}

const isRoomOpen = () => navigation.currentRoute === '/RoomChatScr';

/**
 * Whether the chat announces new room events to screen reader users. It doesn't do so while another screen
 * or private conversations are open, or room events are hidden. While the newest lines are out of view, it
 * does so only if the user is typing.
 */
function isAnnouncedInChat(): boolean {
  const { openConversationId, isInboxOpen, isReadingOlder } = model.room;
  const isInPrivate = openConversationId !== PUBLIC_ROOM || isInboxOpen;
  const isLineAnnounced =
    !isReadingOlder || (conversationOnScreen() !== null && isTextFieldFocused());
  return isRoomOpen() && !isInPrivate && personalSettings.showSystemMessages && isLineAnnounced;
}

/** Announces a knock to screen reader users, unless the chat announces the line about it. */
function announceKnock(visitor: DoorRequest): void {
  if (isAnnouncedInChat() || !isRoomOpen() || !allowAlert('knock', visitor)) return;
  announceToScreenReader(tr('door_asked_for', { name: nameWithRole(visitor) }));
}

/** The requests that the user has accepted or rejected, until the server announces the result. */
const ownDecisions = perOwner<RoomState, Set<DoorRequest>>(() => new Set());

/** Whether the user has decided about this request. Returns true only once for each decision. */
function takeOwnDecision(ended: DoorRequest): boolean {
  const decisions = ownDecisions(model.room);
  const decided = [...decisions].find((request) => isEndedBy(ended, request));
  return decided !== undefined && decisions.delete(decided);
}

/** Events at the door, for the visitor who waits and for the moderators inside. */
export const doorHandlers: MessageHandlers = {
  ROOM_GATE_WAIT(data) {
    waitAtDoor(data);
    appendRoomEvent(tr(isUnattended(data) ? 'door_waiting_alone' : 'door_waiting'));
  },

  async ROOM_GATE_REQUEST(data) {
    const isNew = applyDoorEvent(data);
    const request = readDoorRequest(data);
    if (!isNew) return;
    appendVisitorLine('knock', request);
    // Lets the chat scroll to its new line first, unless the user is reading older ones.
    await null;
    announceKnock(request);
  },

  async ROOM_GATE_EVENT(data) {
    const status = textOf(data.status);
    const request = readDoorRequest(data);
    if (model.room.joinState.kind === 'at the door') {
      if (!isOwnDoorRequest(request)) return;
      onOwnDoorRequestEnd(status.toLowerCase());
    }
    applyDoorEvent(data);
    if (status === 'expired' || status === 'cancelled') return appendVisitorLine('end', request);
    const line = decisionLine(status, request.nickname);
    appendRoomEvent(line);
    if (line === '' || !takeOwnDecision(request)) return;
    // Lets the chat scroll first, as for a knock.
    await null;
    if (!isAnnouncedInChat()) announceToScreenReader(line);
  },
};

/** Bans a visitor who is waiting at the door, or who has already left it. */
export function banVisitor(visitor: DoorRequest, ban: Moderation): Promise<Outcome> {
  const { nameId: targetNameId, writtenName, ip, deviceKey, cpu } = visitor;
  return sendRequest((transport) => {
    const reply = transport.roomMod({
      ...ban,
      targetNameId,
      roomNo: model.room.number,
      targetNickname: writtenName,
      targetIp: ip,
      targetHdd: deviceKey,
      targetCpu: cpu,
    });
    return moderationConfirmations.replyOrEvent(moderationKey(targetNameId, ban.action), reply);
  });
}

/** Lets a visitor in, or rejects them. */
export async function answerDoorRequest(request: DoorRequest, accept: boolean): Promise<Outcome> {
  const { requestId } = request;
  const { number: roomNo } = model.room;
  const action = accept ? 'accept' : 'reject';
  const decisions = ownDecisions(model.room);
  decisions.add(request);
  const outcome = await sendRequest((transport) =>
    doorDecisions.replyOrEvent(requestId, transport.roomGateDecide({ roomNo, requestId, action })),
  );
  // If there was no reply, the server may still have carried out the decision.
  if (outcome.status !== 'done' && outcome.status !== 'unanswered') decisions.delete(request);
  return outcome;
}
