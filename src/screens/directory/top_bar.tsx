import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import support from '@material-symbols/svg-400/rounded/support_agent.svg';
import { observer } from 'mobx-react-lite';
import { spelledOut, tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { languageChoice } from '../../settings/language_choice';
import { Icon } from '../../ui/icon';
import { showLanguageChooser } from '../../ui/language_chooser';
import { SearchField } from '../../ui/search_field';
import { homeDrawer } from '../home/drawer_state';
import { DirectoryController } from './directory_controller';
import { loadingText } from './directory_skeleton';
import { showSupportCenter, supportTitle } from './support';
import styles from './top_bar.module.css';

export const TopBar = observer(() => {
  const rooms = DirectoryController.current;
  return (
    <header className={styles.bar}>
      <div className={styles.line}>
        <button
          aria-label={tr('menu_tooltip')}
          className={styles.logo}
          onClick={() => {
            homeDrawer.isOpen = true;
          }}
          type="button"
        >
          <img alt="" height="40" src="/assets/images/kestro_cube.png" width="40" />
        </button>
        <div className={styles.brand}>
          <h1>Kestro</h1>
          {rooms.loading && <p>{loadingText()}</p>}
          {model.directory.rooms.length > 0 && (
            <p className={styles.online}>
              {model.directory.memberCount} {tr('online_now')}
            </p>
          )}
        </div>
        <button
          aria-busy={rooms.refreshing}
          aria-label={refreshText()}
          className={styles.tile}
          disabled={rooms.refreshing}
          onClick={() => rooms.refreshAll()}
          type="button"
        >
          <Icon size={22} src={refresh} />
        </button>
        <button
          aria-label={supportTitle()}
          className={styles.tile}
          onClick={showSupportCenter}
          type="button"
        >
          <Icon size={22} src={support} />
        </button>
        <button
          aria-label={tr('choose_language_title')}
          className={styles.tile}
          onClick={chooseLanguage}
          type="button"
        >
          <img alt="" height="22" src="/assets/images/kq_ui_language.svg" width="22" />
        </button>
      </div>
      <SearchField
        label={tr('home_search_rooms')}
        onChange={(text) => rooms.setSearch(text)}
        text={rooms.search}
      />
    </header>
  );
});

async function chooseLanguage(): Promise<void> {
  const language = await showLanguageChooser();
  if (language) await languageChoice.changeLanguage(language);
}

function refreshText(): string {
  return spelledOut({ ar: 'تحديث', en: 'Refresh', fr: 'Actualiser' });
}
