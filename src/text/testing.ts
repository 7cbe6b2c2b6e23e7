import { newLineKey, type PublicMessage } from '../model/lines';

/** A public message for tests, with the fields that matter to them. */
export function publicMessage(fields: Partial<PublicMessage>): PublicMessage {
  return {
    key: newLineKey(),
    time: 0,
    kind: 'message',
    messageId: '',
    sender: 'Sara',
    senderRank: 0,
    senderTier: 0,
    avatarIcon: '0',
    avatarUrl: '',
    nameColorType: '0',
    textColor: '#000000',
    body: '',
    media: null,
    reply: null,
    ...fields,
  };
}
