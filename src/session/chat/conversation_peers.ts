import { compareStructural, reaction } from 'mobx';
import type { Conversation } from '../../model/conversations';
import { lookOf } from '../../model/look';
import { model } from '../../model/model';
import { isRegistered } from '../../model/people';
import { memberOf, reachableIdOf } from '../members/peers';
import { updatePeerId } from './guest_identity';

/** Keeps id, name and look of each peer as the room last had them: they stay when the peer has left. */
export function followPeers(): void {
  const peerNow = (conversation: Conversation) => {
    const member = memberOf(conversation);
    const peerNickname = member?.nickname || conversation.peerNickname;
    const bearer = member ?? conversation;
    // Anybody can take a guest's name: the rank of who bears it now shows only once they have written.
    const isSure = isRegistered(conversation.peerNameId);
    const rank = isSure ? bearer.rank : Math.min(bearer.rank, conversation.rank);
    return { nameId: reachableIdOf(conversation), ...lookOf(bearer, { rank }), peerNickname };
  };
  reaction(
    () => model.room.conversations.observed().map(peerNow),
    () => {
      const { conversations } = model.room;
      for (const one of conversations.rows) {
        const { nameId, ...told } = peerNow(one);
        updatePeerId(one, nameId);
        conversations.change(one, told);
      }
    },
    { equals: compareStructural },
  );
}
