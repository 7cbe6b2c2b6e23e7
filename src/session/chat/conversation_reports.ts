import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { keptStay } from '../kept/kept_stay';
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
  const { number: roomNo, openConversationId: conversationId } = room;
  if (!connectedSession() || peerNameId <= 0) return;
  const known = told(room);
  const isUntold = (id: number) => id > (known.before[conversationId] ?? 0) && !known.ids.has(id);
  const ids = receivedIn(conversationId).filter(isUntold);
  if (ids.length === 0) return;
  await acknowledgeSeen(ids);
  const isTold = await tell((transport) =>
    transport.dmControl({ action: 'read', peerNameId, roomNo, ids }),
  );
  if (!isTold) return;
  for (const id of ids) known.ids.add(id);
  const newest = Math.max(room.readUpTo[conversationId] ?? 0, ...ids);
  room.readUpTo = { ...room.readUpTo, [conversationId]: newest };
}

/** The server's ids of what the peer has written there. */
export function receivedIn(conversationId: number): readonly number[] {
  return model.room.privateLines.rows.flatMap((line) => {
    const isReceived = line.kind === 'message' && line.delivery === null && line.messageId > 0;
    return isReceived && line.conversationId === conversationId ? [line.messageId] : [];
  });
}

/** What the device can't keep stays with the server until the user has seen it, or wants it no more. */
export async function acknowledgeSeen(ids: readonly number[]): Promise<void> {
  if (ids.length === 0 || (await keptStay.isWritten())) return;
  void tell((transport) => transport.dmAck(ids));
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
