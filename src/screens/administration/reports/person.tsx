import type { Look } from '../../../model/look';
import { Icon } from '../../../ui/icon';
import { Name } from '../../../ui/name';
import { nameColor } from '../../../ui/name_color';
import { Avatar } from '../../shared/avatar';
import { Flag } from '../../shared/flag';
import styles from './person.module.css';

/** A person's appearance and country. `avatarIcon` is "" if it is unknown. */
export interface PersonLook extends Look {
  /** The name of the country in the user's language. */
  readonly country: string;
  /** The country's code of two capital letters, or "". */
  readonly countryCode: string;
}

interface PersonProps {
  /** The person's role in the report. */
  readonly label: string;
  /** "" for nobody. */
  readonly name: string;
  readonly look: PersonLook | undefined;
  /** The icon shown if the person's avatar is unknown. */
  readonly icon: string;
}

/** A person mentioned in a report. */
export function Person({ label, name, look, icon }: PersonProps) {
  if (!name) return null;
  return (
    <span className={styles.person}>
      {look?.avatarIcon || look?.avatarUrl ? (
        <Avatar icon={look.avatarIcon} name={name} photo={look.avatarUrl} size={22} />
      ) : (
        <Icon size={20} src={icon} />
      )}
      <small>{label}</small>
      <Name style={look && { color: nameColor(look.rank, look.nameColorType) }}>{name}</Name>
      {look && <Flag code={look.countryCode} country={look.country} />}
    </span>
  );
}
