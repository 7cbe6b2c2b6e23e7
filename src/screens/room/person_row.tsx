import type { ReactNode } from 'react';
import { IconButton } from '../../ui/icon_button';
import styles from './person_row.module.css';

interface PersonRowProps {
  readonly face: ReactNode;
  readonly name: string;
  /** What there is to know of them. */
  readonly children?: ReactNode;
  readonly answers: readonly Answer[];
}

interface Answer {
  readonly icon: string;
  /** What the button does; the name is added for those who don't see it. */
  readonly label: string;
  readonly onPress: () => void;
  readonly isYes?: boolean;
  readonly isBusy?: boolean;
}

/** Somebody who asks for something, or has got it, with the user's answers. */
export function PersonRow({ face, name, children, answers }: PersonRowProps) {
  return (
    <div className={styles.row}>
      {face}
      <span className={styles.words}>
        <strong dir="auto">{name}</strong>
        {children}
      </span>
      {answers.map(({ icon, label, onPress, isYes = false, isBusy = false }) => (
        <IconButton
          icon={icon}
          label={`${label} ${name}`}
          className={isYes ? styles.yes : styles.no}
          disabled={isBusy}
          key={label}
          onClick={onPress}
        />
      ))}
    </div>
  );
}
