import close from '@material-symbols/svg-400/rounded/close.svg';
import nobody from '@material-symbols/svg-400/rounded/group_off.svg';
import { compareShallow, computed } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useMemo, useRef, useState } from 'react';
import { Virtualizer } from 'virtua';
import { tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { LoadingLines } from '../../../ui/loading';
import { roomPalette } from '../../../ui/room_palette';
import { SearchField } from '../../../ui/search_field';
import { useAnnounceResults } from '../../shared/announce_results';
import { useRoom } from '../room_context';
import { roomSurfaces } from '../room_surfaces';
import { MemberItem } from './member_item';
import { searchMembers, sortForDisplay } from './member_order';
import styles from './members_list.module.css';

interface MembersListProps {
  /** While the list is hidden, it is not updated. */
  readonly isVisible: boolean;
}

/** The list of members, with a search field. */
export const MembersList = observer(({ isVisible }: MembersListProps) => {
  const [query, setQuery] = useState('');
  // Computed, so that the list re-renders only if it contains different members, not whenever an
  // icon in a row changes.
  const results = useMemo(() => {
    const findMembers = () => searchMembers(sortForDisplay(model.room.members.all), query);
    return computed(findMembers, { equals: compareShallow });
  }, [query]);
  const lastShown = useRef<readonly Member[]>([]);
  if (isVisible || lastShown.current.length === 0) lastShown.current = results.get();
  const shown = lastShown.current;
  const isEmptyRoom = computed(() => model.room.members.size === 0).get();
  const scroller = useRef<HTMLDivElement>(null);
  useAnnounceResults(query, tr('users_tooltip'), shown.length);
  return (
    <div className={styles.panel}>
      <Header resultCount={query.trim() ? shown.length : null} />
      {!isEmptyRoom && (
        <div className={styles.search}>
          <SearchField label={tr('search_users')} onChange={setQuery} text={query} />
        </div>
      )}
      <div className={styles.scroller} ref={scroller}>
        {shown.length > 0 ? (
          // `itemSize` is the assumed height of rows that haven't been measured. Without it, a list
          // that once fitted the screen draws no members out of view, and screen readers can't
          // reach them. If it were less than the height of the tallest rows, a jump to the end would
          // stop too early.
          <Virtualizer as="ul" data={shown} item="li" itemSize={60} scrollRef={scroller}>
            {(member) => <MemberItem key={member.nameId} member={member} />}
          </Virtualizer>
        ) : isEmptyRoom && model.room.isJoining ? (
          <div aria-busy="true" className={styles.empty}>
            <LoadingLines />
          </div>
        ) : (
          <p className={styles.empty}>
            {isEmptyRoom && <Icon size={44} src={nobody} />}
            {tr(isEmptyRoom ? 'no_users_online' : 'no_search_results')}
          </p>
        )}
      </div>
    </div>
  );
});

/**
 * Visible only on wide screens. On phones, the members button in the room's app bar shows the count
 * and closes the list.
 */
const Header = observer(({ resultCount }: { readonly resultCount: number | null }) => {
  const room = useRoom();
  const all = model.room.members.size;
  return (
    <header className={styles.header} style={roomSurfaces.compactPanelHeader(roomPalette())}>
      <h2>{tr('users_tooltip')}</h2>
      <span>{resultCount === null ? all : `${resultCount}/${all}`}</span>
      <IconButton icon={close} label={tr('close')} onClick={() => room.toggleMemberPanel()} />
    </header>
  );
});
