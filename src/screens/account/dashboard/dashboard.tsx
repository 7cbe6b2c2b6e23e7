/*
 * Lays out the signed-in user's page: a header with the balance, a strip of tabs and one panel for
 * each section. The chosen section is local state that both the tabs and sideways swipes change,
 * so the two stay in step. Account data isn't passed down beyond `user`; the page only triggers
 * the refresh, when it is shown or when the user presses the button.
 */
import { Tabs } from '@base-ui/react/tabs';
import settings from '@material-symbols/svg-400/rounded/settings.svg';
import swipe from '@material-symbols/svg-400/rounded/swipe.svg';
import coin from '@material-symbols/svg-400/rounded/toll.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { account, type User } from '../../../account/account';
import { tr, withColon } from '../../../i18n/translations';
import { wallet } from '../../../session/wallet';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { RefreshButton } from '../../../ui/refresh_button';
import { useRefreshOnShow } from '../../../ui/screen_visibility';
import { sidewaysSwipe } from '../../../ui/sideways_swipe';
import { TabStrip } from '../../../ui/tab_strip';
import { Avatar } from '../../shared/avatar';
import { refreshDashboard } from '../actions';
import styles from './dashboard.module.css';
import { HomeSection } from './home_section';
import { OwnedSection } from './owned_section';
import { SECTIONS, type SectionName } from './sections';
import { ServicesSection } from './services_section';
import { showSettings } from './settings';

/**
 * Tabs, panels and swipes all take their order from `SECTIONS`, so a swipe leads to the
 * neighbouring tab.
 */
const NAMES = SECTIONS.map(({ name }) => name);

/** The signed-in user's dashboard, divided into sections. */
export const Dashboard = observer(({ user }: { user: User }) => {
  const [section, setSection] = useState<SectionName>('home');
  // Ignores a failed refresh, unlike `refreshDashboard`, which shows an error because the user
  // asked for it.
  useRefreshOnShow(() => void account.refresh(), user.id);

  return (
    <div className={styles.dashboard} ref={scrollToTop}>
      <Header user={user} />
      <Tabs.Root onValueChange={setSection} value={section}>
        <TabStrip
          chosen={section}
          className={styles.strip}
          label={tr('dashboard')}
          look="line"
          tabs={SECTIONS.map(({ name, icon }) => ({ id: name, icon, label: tr(`panel_${name}`) }))}
        />
        <div className={styles.hint}>
          <Icon size={18} src={swipe} />
          <p>{tr('panel_swipe_hint')}</p>
          <RefreshButton isBusy={account.isRefreshing} onClick={refreshDashboard} size={22} />
        </div>
        <div {...sidewaysSwipe(NAMES, section, setSection)}>
          {NAMES.map((name) => (
            <Tabs.Panel className={styles.panel} key={name} value={name}>
              <Section name={name} user={user} />
            </Tabs.Panel>
          ))}
        </div>
      </Tabs.Root>
    </div>
  );
});

/** Scrolls to the top after sign-in, because the page is still scrolled down to the form's button. */
function scrollToTop(dashboard: HTMLElement | null): void {
  // React passes null when the dashboard is removed, hence the optional chaining. The function has
  // to stay outside the component: an inline ref would be new in each render, and React would call
  // it again and scroll the user back up.
  dashboard?.parentElement?.scrollIntoView();
}

function Section({ name, user }: { name: SectionName; user: User }) {
  switch (name) {
    case 'home':
      return <HomeSection user={user} />;
    case 'names':
    case 'rooms':
    case 'roots':
      return <OwnedSection kind={name} />;
    // TypeScript narrows `name` to the sections without a case above. A section added to
    // `SECTIONS` ends up here too, so it needs its own case unless `ServicesSection` can show it.
    default:
      return <ServicesSection kind={name} />;
  }
}

/**
 * Observes the wallet itself, so a new balance doesn't have to render the whole dashboard. A
 * balance of 0 is shown as 0; only a missing one becomes a dash. The `img` role lets screen
 * readers announce the coin and number as one label.
 */
const Header = observer(({ user }: { user: User }) => (
  <header className={styles.header}>
    <Avatar icon={String(user.avatarIndex)} name={user.name} photo="" size={42} />
    <div className={styles.identity}>
      <h1>{tr('panel_hello', { name: user.name }).trim()}</h1>
      <p>{tr('panel_number_is', { id: user.id })}</p>
    </div>
    <div className={styles.tools}>
      <span
        aria-label={`${withColon(tr('own_balance'))} ${wallet.balance ?? '–'}`}
        className={styles.wallet}
        role="img"
      >
        <Icon size={18} src={coin} />
        {wallet.balance ?? '–'}
      </span>
      <IconButton icon={settings} label={tr('panel_settings')} onClick={showSettings} />
    </div>
  </header>
));
