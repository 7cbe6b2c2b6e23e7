/*
 * Opens the shared directory controller and chooses between a skeleton, the room list and an empty
 * message. Data comes from the controller and the model, both observed, so the page redraws as
 * they change. The outer element is the scroll container, and its ref is handed down so that the
 * list can measure and scroll within it.
 */
import { observer } from 'mobx-react-lite';
import { type RefObject, useEffect, useRef } from 'react';
import { DirectoryController } from '../../directory/directory_controller';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { useAutoRetry } from '../../ui/use_auto_retry';
import { useAnnounceResults } from '../shared/announce_results';
import styles from './directory_screen.module.css';
import { DirectorySkeleton } from './directory_skeleton';
import { NoResults, NoRooms, OutdatedRoomsNotice, ShowHiddenRooms } from './missing_rooms';
import { NetworksBar } from './networks_bar';
import { RoomCards } from './room_cards';
import { RoomsHead } from './rooms_head';
import { StatsStrip } from './stats_strip';
import { TopBar } from './top_bar';

/** The room directory as a separate screen on top of the home screen. */
export const StandaloneDirectory = () => <DirectoryScreen isStandalone />;

/** The room directory, which is the app's start page. */
export const DirectoryScreen = observer(
  ({ isStandalone = false }: { readonly isStandalone?: boolean }) => {
    const rooms = DirectoryController.current;
    const scroller = useRef<HTMLDivElement>(null);
    useEffect(() => {
      // Runs on mount and again if the current controller is replaced by another.
      rooms.open();
    }, [rooms]);
    useAutoRetry(rooms.failed, () => rooms.open());

    // Loading is checked first, so the empty message can't flash before the first answer. If a
    // request fails while rooms are already known, they stay visible and a notice is added above
    // them.
    return (
      <div className={styles.page} ref={scroller}>
        <TopBar isStandalone={isStandalone} />
        {rooms.loading ? (
          <DirectorySkeleton />
        ) : model.directory.rooms.length > 0 ? (
          <Directory scroller={scroller} />
        ) : (
          <NoRooms />
        )}
      </div>
    );
  },
);

interface DirectoryProps {
  /**
   * Belongs to the parent's outer element, which stays mounted while the skeleton, list and empty
   * message swap places.
   */
  readonly scroller: RefObject<HTMLDivElement | null>;
}

const Directory = observer(({ scroller }: DirectoryProps) => {
  const rooms = DirectoryController.current;
  const aboveRooms = useRef<HTMLDivElement>(null);

  // The keyboard leaves little room, so scroll the results up to the search field.
  useEffect(() => {
    // Scrolls by exactly the height of the networks and statistics, which puts the heading at the
    // top. With 180 pixels above, the page goes to 180. Clearing the search leaves the position
    // alone. The element is always rendered here, so its ref is set when the effect runs.
    if (rooms.search) scroller.current?.scrollTo(0, aboveRooms.current!.offsetHeight);
  }, [rooms.search, scroller]);
  // The count covers the filtered rooms, with matches hidden by the selected network passed
  // separately.
  useAnnounceResults(
    rooms.filterKey,
    tr('rooms'),
    rooms.filteredRooms.length,
    rooms.matchesInOtherNetworks,
  );

  return (
    <>
      <div className={styles.above} ref={aboveRooms}>
        {model.directory.regularNetworks.length > 0 && <NetworksBar />}
        <StatsStrip />
      </div>
      <div className={styles.head}>
        <RoomsHead />
        {rooms.failed && <OutdatedRoomsNotice />}
      </div>
      <div className={styles.results}>
        {rooms.filteredRooms.length > 0 ? (
          <>
            <RoomCards label={tr('rooms')} rooms={rooms.filteredRooms} scroller={scroller} />
            <ShowHiddenRooms />
          </>
        ) : (
          <NoResults />
        )}
      </div>
    </>
  );
});
