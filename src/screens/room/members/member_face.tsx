import { observer } from 'mobx-react-lite';
import { model } from '../../../model/model';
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
