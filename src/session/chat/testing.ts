import type { Peer } from '../../model/conversations';
import type { PrivateMessage } from '../../model/lines';
import { UNKNOWN_LOOK } from '../../model/look';
import { asNickname } from '../../model/nicknames';
import { conversations } from './conversations';

/** Creates a peer. The default id 0 means that the server hasn't sent one. */
export function peer(peerNickname: string, peerNameId = 0): Peer {
  return { peerNickname: asNickname(peerNickname), peerNameId };
}

/** Adds a private message from the peer, with the fields that matter to the test. */
export function addPrivateMessage(
  sender: string | Peer,
  fields: Partial<PrivateMessage> = {},
): void {
  const from = typeof sender === 'string' ? peer(sender) : sender;
  conversations.appendMessage(from, {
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
