import { compareStructural, reaction } from 'mobx';
import type { Conversation } from '../../model/conversations';
import { lookOf } from '../../model/look';
import { model } from '../../model/model';
import { addressOf, memberOf } from '../members/peers';
import { meet } from './guests';

/** Keeps id, name and look of each peer as the room last had them: they stay when the peer has left. */
export function followPeers(): void {
  const peerNow = (conversation: Conversation) => {
    const member = memberOf(conversation);
    const peerNickname = member?.nickname.trim() || conversation.peerNickname;
    return { nameId: addressOf(conversation), ...lookOf(member ?? conversation), peerNickname };
  };
  reaction(
    () => model.room.conversations.watched().map(peerNow),
    () => {
      const { conversations } = model.room;
      for (const one of conversations.rows) {
        const { nameId, ...told } = peerNow(one);
        meet(one, nameId);
        conversations.change(one, told);
      }
    },
    { equals: compareStructural },
  );
}
