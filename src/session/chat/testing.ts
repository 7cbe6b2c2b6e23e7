import type { Peer } from '../../model/conversations';
import type { PrivateMessage } from '../../model/lines';
import { UNKNOWN_LOOK } from '../../model/look';
import { asNickname } from '../../model/nicknames';
import { conversations } from './conversations';

/** Somebody of whom the server told no name id, unless the test does. */
export function peer(peerNickname: string, peerNameId = 0): Peer {
  return { peerNickname: asNickname(peerNickname), peerNameId };
}

/** A private message of the peer, with the fields that matter to a test. */
export function write(sender: string | Peer, fields: Partial<PrivateMessage> = {}): void {
  const from = typeof sender === 'string' ? peer(sender) : sender;
  conversations.append(from, {
    sender: from.peerNickname,
    writtenSender: from.peerNickname,
    look: UNKNOWN_LOOK,
    textColor: '#000000',
    body: 'Hi',
    media: null,
    reply: null,
    messageId: 0,
    clientId: '',
    delivery: null,
    ...fields,
  });
}
