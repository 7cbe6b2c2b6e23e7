import { observer } from 'mobx-react-lite';
import type { Conversation } from '../../../model/conversations';
import { model } from '../../../model/model';
import { Avatar } from '../../shared/avatar';

interface MemberFaceProps {
  readonly nameId: number;
  /** In pixels. */
  readonly size: number;
}

/** The avatar of a member. If they have already left the room, it shows a default icon. */
export const MemberFace = observer(({ nameId, size }: MemberFaceProps) => {
  const member = model.room.members.findObserved(nameId);
  return <Avatar icon={member?.avatarIcon ?? '0'} photo={member?.avatarUrl ?? ''} size={size} />;
});

interface PeerFaceProps {
  readonly peer: Conversation;
  /** In pixels. */
  readonly size: number;
}

/**
 * The avatar of a conversation's peer. Not an observer: the conversation changes in place, and its
 * list renders this again.
 */
export function PeerFace({ peer, size }: PeerFaceProps) {
  return <Avatar icon={peer.avatarIcon} photo={peer.avatarUrl} size={size} />;
}
