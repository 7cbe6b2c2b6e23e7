import { reaction } from 'mobx';
import type { Conversation } from '../../model/conversations';
import { model } from '../../model/model';
import { memberOf } from '../members/peers';

/** Keeps the face of each peer as the room last had it: it stays when they have left. */
export function followFaces(): void {
  reaction(
    () => model.room.conversations.watched().map(faceNow).join('\n'),
    () => {
      const { conversations } = model.room;
      for (const one of conversations.rows) conversations.change(one, faceOf(one));
    },
  );
}

function faceOf(conversation: Conversation): Pick<Conversation, 'avatarIcon' | 'avatarUrl'> {
  const { avatarIcon, avatarUrl } = memberOf(conversation) ?? conversation;
  return { avatarIcon, avatarUrl };
}

const faceNow = (conversation: Conversation) => Object.values(faceOf(conversation)).join();
