import { reaction } from 'mobx';
import { PUBLIC_ROOM } from '../../model/conversations';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { patternOfName, plainNick } from '../../text/plain_text';
import { alertUser } from '../alerts';
import { conversationInFront, conversationInSight } from '../in_sight';
import { isIgnored } from '../members/ignoring';
import { notifications } from '../notifications';
import { isOwnMember } from '../own_member';

const TAG = 'mention';

interface Said {
  readonly nameId: number;
  readonly nickname: string;
  readonly text: string;
  readonly messageId: string;
}

// Made anew for each message, it would cost more than all else that is done with one.
let ownName = patternOfName('');
reaction(
  () => model.ownNickname,
  (nickname) => {
    ownName = patternOfName(plainNick(nickname));
  },
  { fireImmediately: true },
);

/** Calls the user when somebody else writes their name in the room's chat. */
export function followMention({ nameId, nickname, text, messageId }: Said): void {
  if (personalSettings.muteNameMentions || !ownName.test(text)) return;
  if (isOwnMember(nameId, nickname) || isIgnored(nickname)) return;
  const data = { type: 'mention', messageId };
  // Who reads older lines hears that there is a new one.
  const isInFront = conversationInFront() === PUBLIC_ROOM;
  void alertUser({
    family: 'kestro_alerts',
    sound: 'notice',
    isMuted: personalSettings.muteVoiceNoti,
    notification: isInFront ? null : { tag: TAG, title: nickname, body: text, data },
  });
}

// The notification goes when the user sees the chat's newest lines.
reaction(
  () => conversationInSight() === PUBLIC_ROOM,
  (isSeen) => {
    if (isSeen) void notifications.cancel(TAG);
  },
);
