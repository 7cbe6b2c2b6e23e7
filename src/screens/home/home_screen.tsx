import { observer } from 'mobx-react-lite';
import { type ComponentType, Suspense, useEffect } from 'react';
import { tr, translations } from '../../i18n/translations';
import { onBack } from '../../ui/back';
import { homePages, homeTabs, type TabName } from '../../ui/home_pages';
import { Icon } from '../../ui/icon';
import { lazyComponent } from '../../ui/lazy_component';
import { loadWithRetry } from '../../ui/load_with_retry';
import { Loading } from '../../ui/loading';
import { DirectoryScreen } from '../directory/directory_screen';
import { waitForFirstList } from '../directory/first_list';
import { exitApp } from './exit_question';
import styles from './home_screen.module.css';

const AccountScreen = lazyComponent(
  async () => (await import('../account/account_screen')).AccountScreen,
);

const StoreScreen = lazyComponent(async () => (await import('../store/store_screen')).StoreScreen);

const pages: Readonly<Record<TabName, ComponentType>> = {
  rooms: DirectoryScreen,
  store: StoreScreen,
  dashboard: AccountScreen,
};

const HomeDrawer = lazyComponent(async () => {
  await waitForFirstList();
  return (await loadWithRetry(() => import('./home_drawer'))).HomeDrawer;
});

/** The main screen: three pages, the bar that switches between them, and the side menu. */
export const HomeScreen = observer(() => {
  const { current, forwards } = homePages;
  const Page = pages[current];
  // The key remounts the page when the language changes, because some parts of it don't update automatically.
  const key = `${current} ${translations.language}`;

  useEffect(() => onBack(exitApp, 'first screen'), []);

  return (
    <div className={styles.screen}>
      <main aria-label={tr(current)} className={styles.page} data-forwards={forwards} key={key}>
        <Suspense fallback={<Loading />}>
          <Page />
        </Suspense>
      </main>
      <BottomBar />
      <Suspense>
        <HomeDrawer />
      </Suspense>
    </div>
  );
});

const BottomBar = observer(() => (
  <nav className={styles.bar} data-gives-way>
    {homeTabs.map(({ name, icon }) => (
      <button
        aria-current={homePages.current === name ? 'page' : undefined}
        key={name}
        onClick={() => homePages.choose(name)}
        type="button"
      >
        <Icon size={21} src={icon} />
        <span>{tr(name)}</span>
      </button>
    ))}
  </nav>
));
