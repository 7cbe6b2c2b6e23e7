import { observer } from 'mobx-react-lite';
import { type Look, UNKNOWN_LOOK } from '../../../model/look';
import { model } from '../../../model/model';
import { shownNick } from '../../../model/nicknames';
import type { Person } from '../../../session/member_reader';
import { Name } from '../../../ui/name';
import { NameBadge } from './name_badge';
import styles from './person_name.module.css';

interface PersonNameProps {
  readonly person: Person;
  /** Where it is kept of those who have left; otherwise as the room has them. */
  readonly look?: Look;
}

/** Somebody who writes to the user, or asks something of them. A long name leaves room for whose it is. */
export const PersonName = observer(({ person, look }: PersonNameProps) => {
  const { nameId } = person;
  const member = model.room.members.findObserved(nameId);
  return (
    <span className={styles.person}>
      <Name>{shownNick(person.nickname, person.nameId)}</Name>
      <NameBadge look={look ?? member ?? UNKNOWN_LOOK} nameId={nameId} />
    </span>
  );
});
