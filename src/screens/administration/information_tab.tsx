/*
 * Shows basic facts about the current room as a list of labelled values. The facts are first
 * collected as rows of icon, label and value, which one loop then renders alike.
 */
import people from '@material-symbols/svg-400/rounded/group.svg';
import numbers from '@material-symbols/svg-400/rounded/numbers.svg';
import online from '@material-symbols/svg-400/rounded/sensors.svg';
import title from '@material-symbols/svg-400/rounded/title.svg';
import translate from '@material-symbols/svg-400/rounded/translate.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { IconTile } from '../../ui/icon_tile';
import styles from './information_tab.module.css';

/** General information about the room. */
export const InformationTab = observer(() => {
  const { number, settings, members } = model.room;
  // A capacity of 0 becomes an empty string, which is shown as a dash below. If nobody is online,
  // the count stays the number 0 and is shown as such.
  const facts = [
    [title, tr('arabic_name'), settings.nameAr],
    [translate, tr('english_name'), settings.nameEn],
    [numbers, tr('room_number_label'), number],
    [people, tr('room_capacity'), settings.capacity || ''],
    [online, tr('members_online'), members.size],
  ] as const;
  return (
    // Focusable, so that the arrow keys can scroll the list on short screens.
    <dl className={styles.facts} tabIndex={0}>
      {facts.map(([icon, label, value]) => (
        <div key={label}>
          <IconTile src={icon} />
          <dt>{label}</dt>
          <dd>
            <bdi>{value === '' ? '—' : value}</bdi>
          </dd>
        </div>
      ))}
    </dl>
  );
});
