import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { shownNick } from '../../model/nicknames';
import type { Person } from '../../session/member_reader';
import { mayBeNamesake } from '../../session/members/alert_rate_limit';
import styles from './namesake_warning.module.css';

/** Warns that this person may not be the guest whom the user knows by the same name. */
export const NamesakeWarning = observer(
  ({ person }: { readonly person: Person }) =>
    mayBeNamesake(person) && (
      <small className={styles.warning}>
        {tr('maybe_a_namesake', { name: shownNick(person.nickname) })}
      </small>
    ),
);
