import { observer } from 'mobx-react-lite';
import { type ComponentType, lazy, Suspense, useEffect, useState } from 'react';
import { tr } from '../../i18n/translations';
import { onBack } from '../../ui/back';
import { Icon } from '../../ui/icon';
import { DirectoryScreen } from '../directory/directory_screen';
import { firstListShown } from '../directory/first_list';
import { AccountPage, StorePage } from './coming_page';
import { exitApp } from './exit_question';
import { HomePages, type TabName, tabs } from './home_pages';
import styles from './home_screen.module.css';

const pages: Readonly<Record<TabName, ComponentType>> = {
  rooms: DirectoryScreen,
  store: StorePage,
  dashboard: AccountPage,
};

const HomeDrawer = lazy(loadDrawer);

/** Tries until the network lets it through; the rooms can be used meanwhile. */
async function loadDrawer(): Promise<{ default: ComponentType }> {
  await firstListShown();
  try {
    return { default: (await import('./home_drawer')).HomeDrawer };
  } catch {
    return loadDrawer();
  }
}

/** The main screen: three pages, the bar that switches them, and the drawer at the start edge. */
export const HomeScreen = observer(() => {
  const [home] = useState(() => new HomePages());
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
      <Suspense>
        <HomeDrawer />
      </Suspense>
    </div>
  );
});

const BottomBar = observer(({ home }: { home: HomePages }) => (
  <nav className={styles.bar}>
    {tabs.map(({ name, icon }) => (
      <button
        aria-current={home.current === name ? 'page' : undefined}
        key={name}
        onClick={() => home.choose(name)}
        type="button"
      >
        <Icon size={21} src={icon} />
        <span>{tr(name)}</span>
      </button>
    ))}
  </nav>
));
