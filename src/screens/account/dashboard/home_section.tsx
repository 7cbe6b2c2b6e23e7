/*
 * Draws the dashboard's opening page: a welcome text, the account number with a copy button, a
 * grid of counts, and buttons that open the profile and reload the data. The user comes in as a
 * prop, while the counts and the refresh state are read from the shared `account` during
 * rendering, so the observer redraws when they change. The page doesn't wait for the entitlements:
 * the grid is drawn at once with dashes, which give way to numbers when the counts arrive.
 */
import ticket from '@material-symbols/svg-400/rounded/confirmation_number.svg';
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import active from '@material-symbols/svg-400/rounded/event_available.svg';
import person from '@material-symbols/svg-400/rounded/person.svg';
import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import { observer } from 'mobx-react-lite';
import { account, type User } from '../../../account/account';
import { SERVICE_KINDS } from '../../../account/entitlements';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { navigation } from '../../../ui/navigation';
import { copyNumber, refreshDashboard } from '../actions';
import { AccountDataGate } from './account_data_gate';
import styles from './home_section.module.css';
import { sectionIcon } from './sections';

/**
 * Each name serves three lookups: the icon in `sectionIcon`, the title's key after `panel_`, and
 * the field of `counts`. A name added here needs all three. The active services get their own
 * Count below because `active` is not a section and has no icon in that list.
 */
const COUNTED_SECTIONS = ['names', 'rooms', 'roots', ...SERVICE_KINDS] as const;

/** The user's account number, the counts of what they own, and the main actions. */
export const HomeSection = observer(({ user }: { user: User }) => {
  // Undefined while there are no entitlements. The optional chaining hands that on to each Count
  // instead of throwing.
  const counts = account.entitlements?.counts;
  return (
    <div className={styles.section}>
      <div className={styles.welcome}>
        <h2>{tr('panel_welcome')}</h2>
        <p>{tr('panel_welcome_text')}</p>
      </div>
      <div className={styles.number}>
        <Icon size={28} src={ticket} />
        <div>
          <span>{tr('panel_number')}</span>
          <strong dir="ltr">#{user.id}</strong>
        </div>
        <IconButton icon={copy} label={tr('panel_copy_number')} onClick={() => copyNumber(user)} />
      </div>
      <AccountDataGate />
      <dl className={styles.counts}>
        {COUNTED_SECTIONS.map((name) => (
          <Count
            icon={sectionIcon(name)}
            key={name}
            label={tr(`panel_${name}`)}
            value={counts?.[name]}
          />
        ))}
        <Count icon={active} label={tr('panel_active_services')} value={counts?.active} />
      </dl>
      <button
        className={styles.action}
        onClick={() => navigation.open('/ProfileCenterScr')}
        type="button"
      >
        <Icon src={person} />
        {tr('panel_view_profile')}
      </button>
      <button
        aria-busy={account.isRefreshing}
        className={styles.action}
        disabled={account.isRefreshing}
        onClick={refreshDashboard}
        type="button"
      >
        <Icon src={refresh} />
        {tr('panel_refresh_data')}
      </button>
    </div>
  );
});

interface CountProps {
  readonly icon: string;
  readonly label: string;
  /** The number of items; undefined until the server has sent it. */
  readonly value: number | undefined;
}

/**
 * The `??` replaces null and undefined but not zero, so a user who owns no rooms sees 0 and the
 * dash is kept for a number that isn't there yet.
 */
function Count({ icon, label, value }: CountProps) {
  return (
    <div>
      <Icon size={22} src={icon} />
      <dt>{label}</dt>
      <dd>{value ?? '–'}</dd>
    </div>
  );
}
