import { compareStructural, reaction } from 'mobx';
import type { Conversation } from '../../model/conversations';
import { lookOf } from '../../model/members';
import { model } from '../../model/model';
import { memberOf } from '../members/peers';

/** Keeps name and look of each peer as the room last had them: they stay when the peer has left. */
export function followFaces(): void {
  const lookNow = (conversation: Conversation) => {
    const member = memberOf(conversation);
    const peerNickname = member?.nickname.trim() || conversation.peerNickname;
    return { ...lookOf(member ?? conversation), peerNickname };
  };
  reaction(
    () => model.room.conversations.watched().map(lookNow),
    () => {
      const { conversations } = model.room;
      for (const one of conversations.rows) conversations.change(one, lookNow(one));
    },
    { equals: compareStructural },
  );
}
