import { publicRoom } from '../../../../model/conversations';
import type { PrivateMessage, PublicMessage } from '../../../../model/lines';
import { type Look, lookOf } from '../../../../model/members';
import { model } from '../../../../model/model';
import { isOwnMessage } from '../../../../session/chat/delivery';
import { ownMember } from '../../../../session/own_member';

type Message = PublicMessage | PrivateMessage;

/** How the sender of a message looks now. Whether photos are shown is the user's setting. */
export function senderLook(message: Message): Look {
  return lookOf(writerOf(message));
}

/**
 * Privately that is the peer, whoever has their nickname now, and whether they are here or not. Who has left the
 * public chat keeps the picture that the message came with.
 */
function writerOf(message: Message): Look {
  const { members, conversations } = model.room;
  const isPrivate = 'conversationId' in message;
  if (isOwnMessage(message)) return ownMember() ?? ownLook(isPrivate ? undefined : message);
  if (!isPrivate) {
    return members.findByNickname(message.sender) ?? { ...message, rank: 0, nameColorType: '0' };
  }
  return conversations.watched().find(({ id }) => id === message.conversationId) ?? publicRoom();
}

/** That of the user while the room's list doesn't have them. */
function ownLook(left?: PublicMessage): Look {
  return {
    avatarIcon: left?.avatarIcon || String(model.chosenAvatarIcon),
    avatarUrl: model.ownAvatarUrl.trim() || left?.avatarUrl || '',
    rank: model.room.ownRank,
    nameColorType: model.ownNameColorType,
  };
}
