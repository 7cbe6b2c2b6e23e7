import { observer } from 'mobx-react-lite';
import type { Peer } from '../../../model/conversations';
import { model } from '../../../model/model';
import { memberOf } from '../../../session/members/peers';
import { Avatar } from './avatar';

interface MemberFaceProps {
  readonly nameId: number;
  /** In pixels. */
  readonly size: number;
}

/** The face of somebody who is mostly, but not surely, still in the room. */
export const MemberFace = observer(({ nameId, size }: MemberFaceProps) => {
  const member = model.room.members.watchedMember(nameId);
  return <Avatar icon={member?.avatarIcon ?? '0'} photo={member?.avatarUrl ?? ''} size={size} />;
});

interface PeerFaceProps {
  readonly peer: Peer;
  /** In pixels. */
  readonly size: number;
}

/** The face of whom a private conversation is with; of who has left, the icon that they had. */
export const PeerFace = observer(({ peer, size }: PeerFaceProps) => {
  const { avatarIcon, avatarUrl } = memberOf(peer) ?? { ...peer, avatarUrl: '' };
  return <Avatar icon={avatarIcon} photo={avatarUrl} size={size} />;
});
