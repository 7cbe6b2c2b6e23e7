import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import type { Person } from '../../session/member_reader';
import { isNewBearer } from '../../session/members/insistence';
import { seenName } from '../../session/members/naming';
import styles from './new_bearer.module.css';

/** Says of a guest who asks for something that their name, which the user knows, is anybody's. */
export const NewBearer = observer(
  ({ person }: { readonly person: Person }) =>
    isNewBearer(person) && (
      <small className={styles.words}>{tr('guest_came_anew', { name: seenName(person) })}</small>
    ),
);
