/*
 * Draws the side menu from a list of entries. Whether it is open is kept outside the component, in
 * homeDrawer.isOpen, so that other code can open it too. The drawer's own gestures, the back
 * action and the entries all close it through setOpen, and the observer then renders the new
 * state.
 */
import { Drawer } from '@base-ui/react/drawer';
import chevron from '@material-symbols/svg-400/rounded/chevron_right.svg';
import globe from '@material-symbols/svg-400/rounded/globe.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import logout from '@material-symbols/svg-400/rounded/logout.svg';
import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import search from '@material-symbols/svg-400/rounded/search.svg';
import settings from '@material-symbols/svg-400/rounded/settings.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { DirectoryController } from '../../directory/directory_controller';
import { direction } from '../../i18n/direction';
import { type TranslationKey, tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { onBack } from '../../ui/back';
import { homeDrawer } from '../../ui/home_drawer';
import { Icon } from '../../ui/icon';
import { navigation } from '../../ui/navigation';
import { screenArea } from '../../ui/screen_area';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { exitApp } from './exit_question';
import styles from './home_drawer.module.css';

interface Entry {
  readonly label: TranslationKey;
  readonly icon: string;
  /**
   * May be asynchronous, as refreshRooms and exitApp are. The promise is dropped, so an action has
   * to report its own failures.
   */
  readonly run: () => void;
}

/**
 * Shown in this order. The label also serves as the React key, so it must not occur twice.
 */
const entries: readonly Entry[] = [
  {
    label: 'drawer_personal_settings',
    icon: settings,
    run: () => navigation.open('/GeneralSetSrc'),
  },
  { label: 'drawer_search_room', icon: search, run: () => navigation.open('/RoomsSearchScr') },
  { label: 'drawer_refresh_rooms', icon: refresh, run: refreshRooms },
  // There is no "About us" page yet, so this entry only closes the drawer.
  { label: 'drawer_about_us', icon: info, run: () => {} },
  { label: 'drawer_logout', icon: logout, run: exitApp },
];

async function refreshRooms(): Promise<void> {
  // The drawer is already closed by now, so the outcome is told in a notice, whether the refresh
  // worked or not.
  const isRefreshed = await DirectoryController.current.refreshAll();
  if (isRefreshed) showNotice(tr('done'), tr('drawer_refresh_done'));
  else showFailure(tr('network'), tr('rooms_not_refreshed'));
}

/**
 * The side menu. Opens with a swipe from the start edge or, because some phones use that swipe for going back,
 * with the menu button above the list of rooms.
 */
export const HomeDrawer = observer(() => {
  // Reading the flag while rendering is what makes the observer render again when other code
  // changes it.
  const open = homeDrawer.isOpen;
  // While the drawer is open, going back closes it. The value returned by onBack serves as the
  // effect's cleanup, so the handler is removed on closing, and a closed drawer registers none.
  useEffect(() => (open ? onBack(() => setOpen(false)) : undefined), [open]);
  // The flag outlives the component. Without this reset, a drawer left open would be open again
  // the next time it is mounted.
  useEffect(() => () => setOpen(false), []);

  // swipeDirection is the way the drawer is swiped shut, towards the start edge: left, or right in
  // right-to-left languages.
  return (
    <Drawer.Root
      onOpenChange={setOpen}
      open={open}
      swipeDirection={direction.isRtl ? 'right' : 'left'}
    >
      <Drawer.SwipeArea className={styles.edge} />
      <Drawer.Portal container={screenArea()}>
        <Drawer.Backdrop className={styles.backdrop} />
        <Drawer.Viewport className={styles.viewport}>
          <Drawer.Popup className={styles.popup}>
            <Drawer.Content className={styles.content}>
              <header className={styles.header}>
                <img alt="" src="/assets/images/kestro_cube.png" />
                <Drawer.Title className={styles.title}>Kestro - كيسترو</Drawer.Title>
                <p>{tr('app_slogan')}</p>
              </header>
              <ul className={styles.entries}>
                {entries.map((entry) => (
                  <li key={entry.label}>
                    <button
                      onClick={() => {
                        // Closing comes first, so that the menu doesn't stay open behind the page
                        // or dialog that the entry brings up.
                        setOpen(false);
                        entry.run();
                      }}
                      type="button"
                    >
                      <span className={styles.tile}>
                        <Icon size={22} src={entry.icon} />
                      </span>
                      <span>{tr(entry.label)}</span>
                      <span className={styles.chevron}>
                        <Icon size={20} src={chevron} />
                      </span>
                    </button>
                  </li>
                ))}
              </ul>
              <footer className={styles.footer}>
                <button onClick={openWebsite} type="button">
                  <Icon size={18} src={globe} />
                  <bdi>{new URL(platform.network.servers.web).host}</bdi>
                </button>
                <p>{tr('version_label', { version: '1.0.0 • Build 1' })}</p>
              </footer>
            </Drawer.Content>
          </Drawer.Popup>
        </Drawer.Viewport>
      </Drawer.Portal>
    </Drawer.Root>
  );
});

/**
 * Declared outside the component, so it stays the same function across renders and the effects
 * needn't list it as a dependency.
 */
function setOpen(isOpen: boolean): void {
  homeDrawer.isOpen = isOpen;
}

function openWebsite(): void {
  // The same setting supplies the host shown on the button, so the label and the destination
  // change together.
  platform.phone.openLink(platform.network.servers.web);
}
