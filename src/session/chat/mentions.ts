import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { isNamedIn, plainLine, plainNick } from '../../text/plain_text';
import { alertUser } from '../alerts';
import { isIgnored } from '../members/ignoring';
import { isOwnMember } from '../own_member';

/** Calls the user when somebody else writes their name in the room's chat. */
export function followMention(nameId: number, nickname: string, body: string): void {
  if (personalSettings.muteNameMentions || isOwnMember(nameId, nickname)) return;
  const text = plainLine(body);
  if (isIgnored(nickname) || !isNamedIn(text, plainNick(model.ownNickname))) return;
  const { number, openConversationId } = model.room;
  const isSeen = model.isAppInForeground && openConversationId === 0;
  alertUser({
    family: 'kestro_alerts',
    sound: 'notice',
    isMuted: false,
    notification: isSeen
      ? null
      : {
          tag: `mention-${nameId}`,
          title: nickname,
          body: text,
          data: { type: 'mention', roomNo: number },
        },
  });
}
