import type { PrivateLine, PrivateMessage } from '../../model/lines';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import { memory } from '../memory';
import { ask, isDone } from '../requests';
import { connectedSession } from '../room_session';

// What the peer of a private conversation hears of it.

/** What the server has been told, be it over an earlier connection. */
const told = memory<RoomState, Set<number>>(() => new Set());

/** Tells the peer that the messages of the conversation on screen were read. */
export async function tellRead(peerNameId: number): Promise<void> {
  if (!connectedSession() || peerNameId <= 0) return;
  const known = told(model.room);
  const { number: roomNo, privateLines, openConversationId } = model.room;
  const isUnread = (line: PrivateLine): line is PrivateMessage =>
    line.kind === 'message' &&
    line.conversationId === openConversationId &&
    line.delivery === null &&
    line.messageId > 0 &&
    !known.has(line.messageId);
  const ids = privateLines.rows.filter(isUnread).map(({ messageId }) => messageId);
  if (ids.length === 0) return;
  const isTold = await isDone((transport) =>
    transport.dmControl({ action: 'read', peerNameId, roomNo, ids }),
  );
  if (isTold) for (const id of ids) known.add(id);
}

function tellPeer(action: 'open' | 'close', peerNameId: number): void {
  if (peerNameId <= 0) return;
  const { number: roomNo } = model.room;
  void ask((transport) => transport.dmControl({ action, peerNameId, roomNo }));
}

export function tellOpened(peerNameId: number): void {
  tellPeer('open', peerNameId);
}

export function tellClosed(peerNameId: number): void {
  tellPeer('close', peerNameId);
}
