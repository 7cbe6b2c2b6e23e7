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

/** The avatar of a member. Without photo and icon if they have already left the room. */
export const MemberFace = observer(({ person, size }: MemberFaceProps) => {
  const { nickname, nameId } = person;
  const { avatarIcon, avatarUrl } = model.room.members.findObserved(nameId) ?? UNKNOWN_LOOK;
  return <Avatar icon={avatarIcon} name={nickname} photo={avatarUrl} size={size} />;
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
  const { avatarIcon, avatarUrl, peerNickname } = peer;
  return <Avatar icon={avatarIcon} name={peerNickname} photo={avatarUrl} size={size} />;
}
