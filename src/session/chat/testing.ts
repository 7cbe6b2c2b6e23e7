import type { PrivateMessage } from '../../model/lines';
import { conversations } from './conversations';

/** A private message of the peer, with the fields that matter to a test. */
export function write(peer: string, fields: Partial<PrivateMessage> = {}): void {
  conversations.append(peer, {
    sender: peer,
    senderTier: 0,
    avatarIcon: '7',
    nameColorType: '0',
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
