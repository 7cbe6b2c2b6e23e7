import room from '@material-symbols/svg-400/rounded/meeting_room.svg';
import refresh from '@material-symbols/svg-400/rounded/refresh.svg';
import search from '@material-symbols/svg-400/rounded/search_off.svg';
import star from '@material-symbols/svg-400/rounded/star.svg';
import offline from '@material-symbols/svg-400/rounded/wifi_off.svg';
import { observer } from 'mobx-react-lite';
import { DirectoryController } from '../../directory/directory_controller';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import styles from './missing_rooms.module.css';

/** The message shown if the directory is empty or could not be loaded. */
export const NoRooms = observer(() => {
  const rooms = DirectoryController.current;
  return (
    <div className={styles.centered}>
      <section className={styles.card}>
        <Icon size={40} src={rooms.failed ? offline : room} />
        <h2>{tr('no_rooms_data')}</h2>
        {rooms.failed && <p>{tr('check_connection')}</p>}
        <button
          aria-busy={rooms.refreshing}
          disabled={rooms.refreshing}
          onClick={() => rooms.refreshAll()}
          type="button"
        >
          <Icon size={20} src={refresh} />
          {tr('reconnect')}
        </button>
      </section>
    </div>
  );
});

/** The message shown if no room matches the search and the filters. */
export const NoResults = observer(() => {
  const rooms = DirectoryController.current;
  const hasNoFavorites = rooms.favoritesOnly && rooms.favorites.size === 0;
  return (
    <section className={styles.card}>
      <Icon size={40} src={hasNoFavorites ? star : search} />
      <h2>{tr('no_results')}</h2>
      {hasNoFavorites && <p>{tr('favorites_empty_hint')}</p>}
      <ShowHiddenRooms />
    </section>
  );
});

/** A button that shows the rooms hidden by the selected network or a filter. */
export const ShowHiddenRooms = observer(() => {
  const rooms = DirectoryController.current;
  if (rooms.matchesInOtherNetworks > 0) {
    return (
      <button className={styles.showHidden} onClick={() => rooms.selectAllNetworks()} type="button">
        {tr('rooms_elsewhere', { count: rooms.matchesInOtherNetworks })}
      </button>
    );
  }
  return (
    rooms.hasFilters && (
      <button className={styles.showHidden} onClick={() => rooms.clearFilters()} type="button">
        {tr('show_all_rooms')}
      </button>
    )
  );
});

/** Warns that the rooms listed below may be out of date, because the latest request failed. */
export const OutdatedRoomsNotice = observer(() => {
  const rooms = DirectoryController.current;
  return (
    <p className={styles.outdated} role="status">
      <Icon size={18} src={offline} />
      <span>{tr('rooms_not_refreshed')}</span>
      <button disabled={rooms.refreshing} onClick={() => rooms.refreshAll()} type="button">
        {tr('retry')}
      </button>
    </p>
  );
});
