import type { PrivateMessage, PublicMessage } from '../../../../model/lines';
import { type Member, rankColor } from '../../../../model/members';
import { model } from '../../../../model/model';
import { isOwnMessage } from '../../../../session/chat/delivery';
import { memberOf } from '../../../../session/members/peers';
import { ownMember } from '../../../../session/own_member';

type Message = PublicMessage | PrivateMessage;

/** How the sender of a message looks now. */
interface SenderLook {
  readonly icon: string;
  /** "" for none. Whether photos are shown is the user's setting. */
  readonly photo: string;
  readonly rank: number;
  readonly nameColor: string;
}

/** The look of a sender: as a member of the room, else as oneself, else as the message left it. */
export function senderLook(message: Message): SenderLook {
  const { avatarIcon, avatarUrl } = message;
  const member = writerOf(message);
  if (member) {
    return look(member.avatarIcon, member.avatarUrl, member.rank, member.nameColorType);
  }
  if (isOwnMessage(message)) {
    const icon = avatarIcon || String(model.chosenAvatarIcon);
    const photo = model.ownAvatarUrl.trim() || avatarUrl;
    return look(icon, photo, model.room.ownRank, model.ownNameColorType);
  }
  return look(avatarIcon, avatarUrl, 0, '0');
}

/** Who wrote it, if they are still here; privately that is the peer, whoever has their nickname now. */
function writerOf(message: Message): Member | undefined {
  const { members, conversations } = model.room;
  if (isOwnMessage(message)) return ownMember();
  const conversationId = 'conversationId' in message ? message.conversationId : undefined;
  const peer = conversations.rows.find(({ id }) => id === conversationId);
  return peer ? memberOf(peer) : members.findByNickname(message.sender);
}

function look(icon: string, photo: string, rank: number, colorType: string): SenderLook {
  return { icon, photo, rank, nameColor: rankColor(rank, colorType) };
}
