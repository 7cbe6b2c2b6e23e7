import type { PrivateLine, PrivateMessage } from '../../model/lines';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { memory } from '../memory';
import { tell } from '../requests';
import { connectedSession } from '../room_session';

// What the peer of a private conversation hears of it.

interface Told {
  /** Over whatever connection. */
  readonly ids: Set<number>;
  /** Up to there the page before had told them, by conversation: ids grow. */
  readonly before: RoomState['readUpTo'];
}

/** Of which messages the server has heard that they were read. */
const told = memory<RoomState, Told>(({ readUpTo }) => ({ ids: new Set(), before: readUpTo }));

/** Tells the peer that the messages of the conversation on screen were read. */
export async function tellRead(peerNameId: number): Promise<void> {
  const { room } = model;
  const { number: roomNo, privateLines, openConversationId: conversationId } = room;
  if (!connectedSession() || peerNameId <= 0) return;
  const known = told(room);
  const isUntold = (line: PrivateLine): line is PrivateMessage =>
    line.kind === 'message' &&
    line.conversationId === conversationId &&
    line.delivery === null &&
    line.messageId > (known.before[conversationId] ?? 0) &&
    !known.ids.has(line.messageId);
  const ids = privateLines.rows.filter(isUntold).map(({ messageId }) => messageId);
  if (ids.length === 0) return;
  const isTold = await tell((transport) =>
    transport.dmControl({ action: 'read', peerNameId, roomNo, ids }),
  );
  if (!isTold) return;
  for (const id of ids) known.ids.add(id);
  const newest = Math.max(room.readUpTo[conversationId] ?? 0, ...ids);
  room.readUpTo = { ...room.readUpTo, [conversationId]: newest };
}

function tellPeer(action: 'open' | 'close', peerNameId: number): void {
  if (peerNameId <= 0) return;
  const { number: roomNo } = model.room;
  void tell((transport) => transport.dmControl({ action, peerNameId, roomNo }));
}

export function tellOpened(peerNameId: number): void {
  tellPeer('open', peerNameId);
}

export function tellClosed(peerNameId: number): void {
  tellPeer('close', peerNameId);
}
