import { compareStructural, reaction } from 'mobx';
import type { Conversation } from '../../model/conversations';
import { lookOf } from '../../model/look';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { memberOf, reachableIdOf } from '../members/peers';
import { updatePeerId } from './guest_identity';

/**
 * Keeps each peer's id, name and look up to date with the member list. If a peer leaves, the last
 * values are kept.
 */
export function followPeers(): void {
  const currentPeer = (conversation: Conversation) => {
    const member = memberOf(conversation);
    const peerNickname = member?.nickname || conversation.peerNickname;
    const currentLook = member ?? conversation;
    // Anybody can take a guest's name, so a higher rank is shown only after the person has sent a message.
    const isSamePerson = isRegistered(conversation.peerNameId);
    const rank = isSamePerson ? currentLook.rank : Math.min(currentLook.rank, conversation.rank);
    return { nameId: reachableIdOf(conversation), ...lookOf(currentLook, { rank }), peerNickname };
  };
  reaction(
    () => model.room.conversations.rows.map(currentPeer),
    () => {
      const { conversations } = model.room;
      for (const one of conversations.rows) {
        const { nameId, ...changes } = currentPeer(one);
        updatePeerId(one, nameId);
        conversations.change(one, changes);
      }
    },
    { equals: compareStructural },
  );
}
