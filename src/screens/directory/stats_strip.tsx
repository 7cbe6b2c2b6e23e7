/*
 * Shows two counters side by side, each with an icon, a label and a number. The strip is an
 * observer, so it renders again when the observable values it reads change, while the pills only
 * lay out the props they get. The numbers come from different places: the room count is the length
 * of the controller's filtered list, and the user count is read from the directory model.
 */
import forum from '@material-symbols/svg-400/rounded/forum-fill.svg';
import group from '@material-symbols/svg-400/rounded/group-fill.svg';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { DirectoryController } from '../../directory/directory_controller';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { Icon } from '../../ui/icon';
import styles from './stats_strip.module.css';

/** The number of rooms in the list, and the number of people in all rooms. */
export const StatsStrip = observer(() => (
  <dl className={styles.strip}>
    <StatPill
      icon={<Icon size={22} src={forum} />}
      label={tr('rooms_count')}
      value={DirectoryController.current.filteredRooms.length}
    />
    <StatPill
      icon={<Icon size={22} src={group} />}
      label={tr('users')}
      value={model.directory.memberCount}
    />
  </dl>
));

interface StatPillProps {
  readonly icon: ReactNode;
  readonly label: string;
  readonly value: number;
}

/**
 * Must be rendered inside a dl, because HTML allows a div around dt and dd only there.
 */
function StatPill({ icon, label, value }: StatPillProps) {
  return (
    <div className={styles.pill}>
      {icon}
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}
