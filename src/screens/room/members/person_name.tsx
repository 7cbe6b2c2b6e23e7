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
  /**
   * The last known look of a person who may have left. By default, the current look of the member
   * with this id.
   */
  readonly look?: Look;
}

/**
 * The name and badge of a person who has written to the user or requests something. Long names are
 * truncated to leave space for the badge.
 */
export const PersonName = observer(({ person, look }: PersonNameProps) => {
  const { nameId } = person;
  const member = model.room.members.find(nameId);
  return (
    <span className={styles.person}>
      <Name>{shownNick(person.nickname, person.nameId)}</Name>
      <NameBadge look={look ?? member ?? UNKNOWN_LOOK} nameId={nameId} />
    </span>
  );
});
