import { reaction } from 'mobx';
import { PUBLIC_ROOM } from '../../model/conversations';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { isNamedIn, plainLine, plainNick } from '../../text/plain_text';
import { alertUser } from '../alerts';
import { conversationInSight } from '../in_sight';
import { isIgnored } from '../members/ignoring';
import { notifications } from '../notifications';
import { isOwnMember } from '../own_member';

const TAG = 'mention';

interface Said {
  readonly nameId: number;
  readonly nickname: string;
  readonly body: string;
  readonly messageId: string;
}

/** Calls the user when somebody else writes their name in the room's chat. */
export function followMention({ nameId, nickname, body, messageId }: Said): void {
  if (personalSettings.muteNameMentions || isOwnMember(nameId, nickname)) return;
  const text = plainLine(body);
  if (isIgnored(nickname) || !isNamedIn(text, plainNick(model.ownNickname))) return;
  const data = { type: 'mention', messageId };
  const isSeen = conversationInSight() === PUBLIC_ROOM;
  void alertUser({
    family: 'kestro_alerts',
    sound: 'notice',
    isMuted: personalSettings.muteVoiceNoti,
    notification: isSeen ? null : { tag: TAG, title: nickname, body: text, data },
  });
}

const forget = () => void notifications.cancel(TAG);

// The notification goes when the user sees the chat, or has left the room.
reaction(
  () => conversationInSight() === PUBLIC_ROOM,
  (isSeen) => {
    if (isSeen) forget();
  },
);
reaction(
  () => model.room,
  (_, left) => {
    if (left.entry !== 'none') forget();
  },
);
