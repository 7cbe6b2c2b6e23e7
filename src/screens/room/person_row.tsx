import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { shownNick } from '../../model/nicknames';
import type { Person } from '../../session/member_reader';
import { IconButton } from '../../ui/icon_button';
import { pendingTasks } from '../../ui/pending_tasks';
import { NamesakeWarning } from '../shared/namesake_warning';
import { PersonName } from './members/person_name';
import styles from './person_row.module.css';

interface PersonRowProps {
  /**
   * Identifies the request or the person in `pendingTasks`, to disable the buttons while the user's
   * response is being sent.
   */
  readonly task: unknown;
  readonly face: ReactNode;
  readonly person: Person;
  /** Details about the person or their request. */
  readonly children?: ReactNode;
  readonly actions: readonly PersonAction[];
}

interface PersonAction {
  readonly icon: string;
  /** What the button does. The person's name is added for screen readers. */
  readonly label: string;
  readonly onPress: () => unknown;
  readonly isAccept?: boolean;
}

/** A person who requests something or has been granted it, with buttons for the user's response. */
export const PersonRow = observer((row: PersonRowProps) => {
  const { task, face, person, children, actions } = row;
  const isPending = pendingTasks.has(task);
  return (
    <div className={styles.row}>
      {face}
      <span className={styles.text}>
        <strong>
          <PersonName person={person} />
        </strong>
        {children}
        <NamesakeWarning person={person} />
      </span>
      <span className={styles.actions}>
        {actions.map(({ icon, label, onPress, isAccept = false }) => (
          <IconButton
            icon={icon}
            label={`${label} ${shownNick(person.nickname, person.nameId)}`}
            className={isAccept ? styles.accept : styles.decline}
            aria-busy={isPending}
            disabled={isPending}
            key={label}
            onClick={() => pendingTasks.run(task, async () => onPress())}
          />
        ))}
      </span>
    </div>
  );
});
