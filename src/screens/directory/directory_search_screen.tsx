/*
 * Keeps the query in local state and filters the controller's sorted rooms on each render, so
 * results follow both typing and directory updates. Nothing is written back to the controller,
 * which leaves the directory page's own search and filters untouched.
 */
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import { DirectoryController } from '../../directory/directory_controller';
import { searchRooms } from '../../directory/room_list';
import { tr } from '../../i18n/translations';
import { BackButton } from '../../ui/back_button';
import { SearchField } from '../../ui/search_field';
import { useAnnounceResults } from '../shared/announce_results';
import styles from './directory_search_screen.module.css';
import { NoRooms } from './missing_rooms';
import { RoomCards } from './room_cards';

/** Searches the whole directory, ignoring the filters set on the directory page. */
export const DirectorySearchScreen = observer(() => {
  const [query, setQuery] = useState('');
  const scroller = useRef<HTMLDivElement>(null);
  const { sortedRooms } = DirectoryController.current;
  const found = searchRooms(sortedRooms, query);
  // With no rooms loaded, the typed text is withheld: a count of zero would then say nothing about
  // the query.
  useAnnounceResults(sortedRooms.length > 0 ? query : '', tr('rooms'), found.length);
  return (
    <main aria-label={tr('search')} className={styles.screen}>
      <header className={styles.bar}>
        <BackButton />
        <h1>{tr('search')}</h1>
        <SearchField
          label={tr('search')}
          onChange={(text) => {
            // The list is a different one after each keystroke, so go back to the top. Otherwise
            // the old offset could land in the middle of the new results.
            setQuery(text);
            scroller.current?.scrollTo(0, 0);
          }}
          text={query}
        />
      </header>
      <div className={styles.scroller} ref={scroller}>
        {found.length > 0 ? (
          <RoomCards label={tr('rooms')} rooms={found} scroller={scroller} />
        ) : sortedRooms.length > 0 ? (
          <p className={styles.empty}>{tr('no_results')}</p>
        ) : (
          <NoRooms />
        )}
      </div>
    </main>
  );
});
