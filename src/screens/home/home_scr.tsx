import { observer } from 'mobx-react-lite';
import { type ComponentType, useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { onBack } from '../../ui/back';
import { Icon } from '../../ui/icon';
import { AccountScr } from './dashboard/account_scr';
import { CustomDrawer } from './drawer';
import { exitApp } from './exit_question';
import { HomeCtrl, type TabName, tabs } from './home_ctrl';
import styles from './home_scr.module.css';
import { RoomsScr } from './rooms/rooms_scr';
import { StoreScr } from './store/store_scr';

const pages: Readonly<Record<TabName, ComponentType>> = {
  rooms: RoomsScr,
  store: StoreScr,
  dashboard: AccountScr,
};

/** The main screen: three pages, the bar that switches them, and the drawer at the start edge. */
export const HomeScr = observer(() => {
  const [home] = useState(() => new HomeCtrl());
  const Page = pages[home.current];

  useEffect(() => onBack(exitApp), []);

  return (
    <div className={styles.screen}>
      <main
        aria-label={tr(home.current)}
        className={styles.page}
        data-forwards={home.forwards}
        key={home.current}
      >
        <Page />
      </main>
      <BottomBar home={home} />
      <CustomDrawer />
    </div>
  );
});

const BottomBar = observer(({ home }: { home: HomeCtrl }) => (
  <nav className={styles.bar}>
    {tabs.map(({ name, icon }) => (
      <button
        aria-current={home.current === name ? 'page' : undefined}
        key={name}
        onClick={() => home.onNavChange(name)}
        type="button"
      >
        <Icon size={21} src={icon} />
        <span>{tr(name)}</span>
      </button>
    ))}
  </nav>
));
