import { compareStructural, reaction } from 'mobx';
import type { Conversation } from '../../model/conversations';
import { lookOf } from '../../model/members';
import { model } from '../../model/model';
import { memberOf } from '../members/peers';

/** Keeps the look of each peer as the room last had it: it stays when they have left. */
export function followFaces(): void {
  const lookNow = (conversation: Conversation) => lookOf(memberOf(conversation) ?? conversation);
  reaction(
    () => model.room.conversations.watched().map(lookNow),
    () => {
      const { conversations } = model.room;
      for (const one of conversations.rows) conversations.change(one, lookNow(one));
    },
    { equals: compareStructural },
  );
}
