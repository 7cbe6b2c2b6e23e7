/*
 * Shows the discovery status beside two toggles kept in the directory controller. They are
 * independent, so both can be on at once, and the list on the page follows because it reads the
 * same controller.
 */
import group from '@material-symbols/svg-400/rounded/group-fill.svg';
import star from '@material-symbols/svg-400/rounded/star-fill.svg';
import { observer } from 'mobx-react-lite';
import { DirectoryController } from '../../directory/directory_controller';
import { tr } from '../../i18n/translations';
import { Icon } from '../../ui/icon';
import styles from './rooms_head.module.css';

/** The heading of the room list, with two filters. The label of each filter says what the next tap will show. */
export const RoomsHead = observer(() => {
  const rooms = DirectoryController.current;
  // The attribute for styling gives the current state and the label the opposite one: with the
  // favorites filter on, the chip is marked as on but offers all rooms. The number on it counts
  // all saved favorites, so it can exceed the rooms listed.
  return (
    <header className={styles.head}>
      <div className={styles.text}>
        <h2>{tr('rooms')}</h2>
        <p>{tr(rooms.discoveryStatus)}</p>
      </div>
      <div className={styles.filters}>
        <button
          className={styles.chip}
          data-on={rooms.busyOnly}
          onClick={() => rooms.toggleBusyOnly()}
          type="button"
        >
          <Icon size={18} src={group} />
          <span>{rooms.busyOnly ? tr('all_ranks') : tr('rooms_occupied')}</span>
        </button>
        <button
          className={styles.chip}
          data-kind="favorites"
          data-on={rooms.favoritesOnly}
          onClick={() => rooms.toggleFavoritesOnly()}
          type="button"
        >
          <Icon size={18} src={star} />
          <span>{tr(rooms.favoritesOnly ? 'show_all_rooms' : 'favorites_only')}</span>
          <b>{rooms.favorites.size}</b>
        </button>
      </div>
    </header>
  );
});
