import { reaction } from 'mobx';
import { PUBLIC_ROOM } from '../../model/conversations';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { personalSettings } from '../../settings/personal_settings';
import { patternOfName } from '../../text/plain_text';
import { alertUser } from '../alerts';
import { conversationInFront, conversationInSight } from '../in_sight';
import { isIgnored } from '../members/ignoring';
import { mayMakeNoise } from '../members/insistence';
import { nameInWords } from '../members/naming';
import { keyOfPeer, known, peerOf } from '../members/peers';
import { memory } from '../memory';
import { notifications } from '../notifications';
import { isOwnMember } from '../own_member';

const TAG = 'mention';

/** The message that the notification tells. */
const notified = memory<RoomState, { messageId: string }>(() => ({ messageId: '' }));

interface Said {
  readonly nameId: number;
  readonly nickname: Nickname;
  readonly text: string;
  readonly messageId: string;
}

// Made anew for each message, it would cost more than all else that is done with one.
let ownName = patternOfName('');

/** Calls the user when somebody else writes their name in the room's chat. */
export function applyMention({ nameId, nickname, text, messageId }: Said): void {
  if (personalSettings.muteNameMentions || !ownName.test(text)) return;
  if (isOwnMember(nameId, nickname) || isIgnored(nickname)) return;
  const person = known({ nameId, nickname });
  const data = { type: 'mention', messageId };
  // Who reads older lines hears that there is a new one.
  const isInFront = conversationInFront() === PUBLIC_ROOM;
  if (!isInFront) notified(model.room).messageId = messageId;
  void alertUser({
    sound: 'notice',
    isMuted: personalSettings.muteVoiceNoti,
    isSilent: !mayMakeNoise('mention', person),
    notification: isInFront
      ? null
      : {
          tag: TAG,
          title: nameInWords(person),
          person: keyOfPeer(peerOf(person)),
          body: text,
          data,
        },
  });
}

/** Lines were taken away for everybody: the notification goes with its own. */
export function clearDeletedMention(): void {
  const { messageId } = notified(model.room);
  const isThere = model.room.publicLines.rows.some(
    (line) => line.kind === 'message' && line.messageId === messageId,
  );
  if (messageId && !isThere) void notifications.cancel(TAG);
}

/** Knows how the user is called, and clears what they have seen. */
export function followMentions(): void {
  reaction(
    () => model.ownNickname,
    (nickname) => {
      ownName = patternOfName(nickname);
    },
    { fireImmediately: true },
  );

  // The notification goes when the user sees the chat's newest lines.
  reaction(
    () => conversationInSight() === PUBLIC_ROOM,
    (isSeen) => {
      if (isSeen) void notifications.cancel(TAG);
    },
  );
}
