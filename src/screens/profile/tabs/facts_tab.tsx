/*
 * Lists personal facts from the profile as rows with an icon and a label, or shows a single
 * message if none is filled in. The same table supplies the rows and the check for emptiness.
 */
import cake from '@material-symbols/svg-400/rounded/cake.svg';
import heart from '@material-symbols/svg-400/rounded/favorite.svg';
import flag from '@material-symbols/svg-400/rounded/flag.svg';
import place from '@material-symbols/svg-400/rounded/location_on.svg';
import gender from '@material-symbols/svg-400/rounded/wc.svg';
import work from '@material-symbols/svg-400/rounded/work.svg';
import { observer } from 'mobx-react-lite';
import type { ProfileField } from '../../../account/profile/profile_records';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import type { ProfileViewer } from '../profile_viewer';
import { EmptyTab } from './empty_tab';
import styles from './facts_tab.module.css';

/**
 * Profile field, label and icon, in display order. A field added here also counts in the emptiness
 * check.
 */
const ROWS: readonly (readonly [ProfileField, TranslationKey, string])[] = [
  ['gender', 'profile_info_gender', gender],
  ['birth', 'profile_info_birth', cake],
  ['country', 'profile_info_country', flag],
  ['residence', 'profile_info_residence', place],
  ['marital', 'profile_info_marital', heart],
  ['job', 'profile_info_job', work],
];

export const FactsTab = observer(({ viewer }: { readonly viewer: ProfileViewer }) => {
  const { profile } = viewer;
  // Missing facts are empty strings. One filled fact is enough to show all six rows, with a dash
  // in the other five.
  if (ROWS.every(([fact]) => profile[fact] === '')) {
    return <EmptyTab isLoaded={viewer.isLoaded} text="no_info" />;
  }
  return (
    <dl className={styles.facts}>
      {ROWS.map(([fact, label, icon]) => (
        <div key={fact}>
          <Icon size={22} src={icon} />
          <dt>{tr(label)}</dt>
          <dd>
            <bdi>{profile[fact] || '—'}</bdi>
          </dd>
        </div>
      ))}
    </dl>
  );
});
