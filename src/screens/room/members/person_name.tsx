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
  /** The last known look of a person who may have left; by default, that of the member in the room. */
  readonly look?: Look;
}

/**
 * The name of somebody who writes to the user or requests something, with a badge. A long name leaves
 * space for the badge.
 */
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
