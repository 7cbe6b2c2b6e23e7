import { newLineKey, type PublicMessage } from '../model/lines';
import { UNKNOWN_LOOK } from '../model/look';
import { asNickname } from '../model/nicknames';

/** Creates a public message for tests, with default values for the other fields. */
export function publicMessage(fields: Partial<PublicMessage>): PublicMessage {
  return {
    key: newLineKey(),
    time: 0,
    kind: 'message',
    messageId: '',
    sender: asNickname('Sara'),
    writtenSender: 'Sara',
    senderId: 0,
    look: UNKNOWN_LOOK,
    textColor: '#000000',
    body: '',
    media: null,
    reply: null,
    ...fields,
  };
}
