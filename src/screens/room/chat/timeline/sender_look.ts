import type { PrivateMessage, PublicMessage } from '../../../../model/lines';
import { type Look, lookOf, UNKNOWN_LOOK } from '../../../../model/look';
import { model } from '../../../../model/model';
import { isOwnMessage } from '../../../../session/chat/delivery';
import { lastKnownMember, memberWithSameId } from '../../../../session/members/peers';
import { ownLook } from '../../../../session/own_member';

/**
 * The current look of a message's sender, or their last look if they have left. The setting that
 * hides photos is applied by `Avatar`.
 */
export function senderLook(message: PublicMessage | PrivateMessage): Look {
  if (isOwnMessage(message)) {
    const currentLook = ownLook();
    return lookOf(currentLook, {
      avatarUrl: currentLook.avatarUrl.trim() || message.look.avatarUrl,
    });
  }
  if ('conversationId' in message) {
    const conversations = model.room.conversations.rows;
    return lookOf(conversations.find(({ id }) => id === message.conversationId) ?? UNKNOWN_LOOK);
  }
  const sender = { nameId: message.senderId, nickname: message.sender };
  const member = memberWithSameId(sender);
  if (member) return lookOf(member);
  // In the public chat, people who have left the room are shown without a rank.
  return lookOf(lastKnownMember(sender) ?? message.look, { rank: 0, nameColorType: '0' });
}
