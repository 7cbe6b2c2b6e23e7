import { observer } from 'mobx-react-lite';
import type { Conversation } from '../../../model/conversations';
import { UNKNOWN_LOOK } from '../../../model/look';
import { model } from '../../../model/model';
import type { Person } from '../../../session/member_reader';
import { Avatar } from '../../shared/avatar';

interface MemberFaceProps {
  readonly person: Person;
  /** In pixels. */
  readonly size: number;
}

/** A member's avatar. If the member has already left the room, neither their photo nor their icon is shown. */
export const MemberFace = observer(({ person, size }: MemberFaceProps) => {
  const { nickname, nameId } = person;
  const { avatarIcon, avatarUrl } = model.room.members.find(nameId) ?? UNKNOWN_LOOK;
  return <Avatar icon={avatarIcon} name={nickname} photo={avatarUrl} size={size} />;
});

interface PeerFaceProps {
  readonly peer: Conversation;
  /** In pixels. */
  readonly size: number;
}

/**
 * The avatar of a conversation's peer. Not an observer, because the conversation is mutated in
 * place. The list that contains the avatar re-renders it instead.
 */
export function PeerFace({ peer, size }: PeerFaceProps) {
  const { avatarIcon, avatarUrl, peerNickname } = peer;
  return <Avatar icon={avatarIcon} name={peerNickname} photo={avatarUrl} size={size} />;
}
