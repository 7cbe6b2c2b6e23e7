import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import styles from './information_tab.module.css';

/** General information about the room. */
export const InformationTab = observer(() => {
  const { number, settings, members } = model.room;
  const facts = [
    [tr('arabic_name'), settings.nameAr],
    [tr('english_name'), settings.nameEn],
    [tr('room_number_label'), number],
    [tr('room_capacity'), settings.capacity || ''],
    [tr('members_online'), members.observed().length],
  ] as const;
  return (
    // Focusable, so that the arrow keys can scroll it on a low screen.
    <dl className={styles.facts} tabIndex={0}>
      {facts.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>
            <bdi>{value === '' ? '—' : value}</bdi>
          </dd>
        </div>
      ))}
    </dl>
  );
});
