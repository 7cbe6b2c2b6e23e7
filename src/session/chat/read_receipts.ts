import type { Peer } from '../../model/conversations';
import type { PrivateLine, PrivateMessage, PrivateMessageId } from '../../model/lines';
import { model } from '../../model/model';
import { reachableIdOf } from '../members/peers';
import { persistedStay } from '../persistence/persisted_stay';
import { notifyServer } from '../requests';

// Tells the peer of a private conversation when the user opens, closes or reads it.

/** Tells the peer that the user has read the messages of the open conversation. */
export async function sendReadReceipt(peer: Peer): Promise<void> {
  const { privateLines, openConversationId } = model.room;
  const unreported = receivedMessages(openConversationId).filter(({ isReadTold }) => !isReadTold);
  if (unreported.length === 0 || !reachableIdOf(peer)) return;
  await acknowledgeSeen(unreported);
  if (!(await notifyPeer('read', peer, idsOf(unreported)))) return;
  const reportedKeys = new Set(unreported.map(({ key }) => key));
  privateLines.replaceAll(
    privateLines.rows.map((line) =>
      reportedKeys.has(line.key) ? { ...line, isReadTold: true } : line,
    ),
  );
}

/** The peer's messages in that conversation, if they have an id from the server. */
export function receivedMessages(conversationId: number): readonly PrivateMessage[] {
  const isReceived = (line: PrivateLine): line is PrivateMessage =>
    line.kind === 'message' && line.delivery === null && line.messageId !== 0;
  return model.room.privateLines.rows
    .filter(isReceived)
    .filter((line) => line.conversationId === conversationId);
}

/**
 * Acknowledges messages that the user has seen or deleted. Until then, messages that the device can't
 * save stay on the server.
 */
export async function acknowledgeSeen(messages: readonly PrivateMessage[]): Promise<void> {
  if (messages.length === 0 || (await persistedStay.flush())) return;
  void notifyServer((transport) => transport.dmAck(idsOf(messages)));
}

const idsOf = (lines: readonly PrivateMessage[]) => lines.map(({ messageId }) => messageId);

/**
 * Tells the peer that the user has opened, closed or read the conversation. Resolves with whether the
 * server has received this.
 */
export async function notifyPeer(
  action: 'open' | 'close' | 'read',
  peer: Peer,
  ids: readonly PrivateMessageId[] = [],
): Promise<boolean> {
  const { number: roomNo } = model.room;
  const peerNameId = reachableIdOf(peer);
  if (peerNameId === 0) return false;
  return notifyServer((transport) => transport.dmControl({ action, peerNameId, roomNo, ids }));
}
