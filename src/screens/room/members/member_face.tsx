import { observer } from 'mobx-react-lite';
import type { Conversation } from '../../../model/conversations';
import { model } from '../../../model/model';
import { Avatar } from '../../shared/avatar';

interface MemberFaceProps {
  readonly nameId: number;
  /** In pixels. */
  readonly size: number;
}

/** The face of somebody who is mostly, but not surely, still in the room. */
export const MemberFace = observer(({ nameId, size }: MemberFaceProps) => {
  const member = model.room.members.findObserved(nameId);
  return <Avatar icon={member?.avatarIcon ?? '0'} photo={member?.avatarUrl ?? ''} size={size} />;
});

interface PeerFaceProps {
  readonly peer: Conversation;
  /** In pixels. */
  readonly size: number;
}

/** The face of whom a private conversation is with. It changes in place and is drawn anew with its list. */
export function PeerFace({ peer, size }: PeerFaceProps) {
  return <Avatar icon={peer.avatarIcon} photo={peer.avatarUrl} size={size} />;
}
