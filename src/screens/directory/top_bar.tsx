/*
 * Draws the header of the room directory: a back or menu button, the app's name with its status,
 * three action buttons and the search field. It is an observer that reads the loading state, the
 * search text and the counts while rendering, so it follows their changes. User actions go the
 * other way, through calls on the controller, and the new state then comes back through the next
 * render. The search field keeps no text of its own here: it shows what the controller holds.
 */
import language from '@material-symbols/svg-400/rounded/language.svg';
import menu from '@material-symbols/svg-400/rounded/menu.svg';
import support from '@material-symbols/svg-400/rounded/support_agent.svg';
import { observer } from 'mobx-react-lite';
import { DirectoryController } from '../../directory/directory_controller';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { languageChoice } from '../../settings/language_choice';
import { BackButton } from '../../ui/back_button';
import { homeDrawer } from '../../ui/home_drawer';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { RefreshButton } from '../../ui/refresh_button';
import { SearchField } from '../../ui/search_field';
import { showSupportCenter } from './support';
import styles from './top_bar.module.css';

export const TopBar = observer(({ isStandalone }: { readonly isStandalone: boolean }) => {
  // Read on each render instead of once for the module, so the bar uses whichever controller is
  // current. The online count waits until the model has rooms, so no count appears beside an empty
  // directory.
  const rooms = DirectoryController.current;
  return (
    <header className={styles.bar}>
      <div className={styles.row}>
        {isStandalone ? <BackButton /> : <MenuButton />}
        <div className={styles.brand}>
          <h1>Kestro</h1>
          {rooms.loading && <p>{tr('rooms_loading')}</p>}
          {model.directory.rooms.length > 0 && (
            <p className={styles.online}>
              {model.directory.memberCount} {tr('online_now')}
            </p>
          )}
        </div>
        <RefreshButton
          className={styles.tile}
          isBusy={rooms.refreshing}
          onClick={() => rooms.refreshAll()}
          size={22}
        />
        <IconButton
          icon={support}
          label={tr('support_title')}
          size={22}
          className={styles.tile}
          onClick={showSupportCenter}
        />
        <IconButton
          icon={language}
          label={tr('choose_language_title')}
          size={22}
          className={styles.tile}
          onClick={languageChoice.openChooser}
        />
      </div>
      <SearchField
        label={tr('home_search_rooms')}
        onChange={(text) => rooms.setSearch(text)}
        text={rooms.search}
      />
    </header>
  );
});

/**
 * The image has an empty alt text because the button's label already names it for screen readers.
 */
const MenuButton = () => (
  <IconButton
    icon={
      <>
        <Icon size={22} src={menu} />
        <img alt="" height="34" src="/assets/images/kestro_cube.png" width="34" />
      </>
    }
    label={tr('menu_tooltip')}
    className={`${styles.tile} ${styles.menu}`}
    onClick={() => {
      // The drawer isn't rendered here. Opening it only means setting this shared flag.
      homeDrawer.isOpen = true;
    }}
  />
);
