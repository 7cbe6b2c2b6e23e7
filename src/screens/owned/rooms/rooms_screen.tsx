/*
 * Draws the list of rooms from a `RoomsPage` and carries out what the user does with a room. A
 * tile shows details from the directory, a tap enters the room, and the three dots open a menu for
 * settings, renewal, sharing and pinning. Entering may first have to refresh the directory; that
 * runs as a pending task under the room's name, which is how the tile knows to show itself as
 * waiting.
 */
import add from '@material-symbols/svg-400/rounded/add.svg';
import renew from '@material-symbols/svg-400/rounded/autorenew.svg';
import chat from '@material-symbols/svg-400/rounded/chat.svg';
import grid from '@material-symbols/svg-400/rounded/grid_view.svg';
import people from '@material-symbols/svg-400/rounded/group.svg';
import pin from '@material-symbols/svg-400/rounded/keep.svg';
import unpin from '@material-symbols/svg-400/rounded/keep_off.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import enter from '@material-symbols/svg-400/rounded/login.svg';
import world from '@material-symbols/svg-400/rounded/public.svg';
import over from '@material-symbols/svg-400/rounded/schedule.svg';
import live from '@material-symbols/svg-400/rounded/sensors.svg';
import settings from '@material-symbols/svg-400/rounded/settings.svg';
import share from '@material-symbols/svg-400/rounded/share.svg';
import star from '@material-symbols/svg-400/rounded/star-fill.svg';
import sort from '@material-symbols/svg-400/rounded/swap_vert.svg';
import rows from '@material-symbols/svg-400/rounded/view_list.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { account } from '../../../account/account';
import { isExpired, isRenewalDue } from '../../../account/owned/expiry';
import { directoryEntryOf, type OwnRoom, roomTitle } from '../../../account/owned/own_rooms';
import { DirectoryController } from '../../../directory/directory_controller';
import { tr } from '../../../i18n/translations';
import { platform } from '../../../platform/platform';
import { copyText } from '../../../ui/copy_text';
import { Icon } from '../../../ui/icon';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import type { MenuAnchor } from '../../../ui/menu/menu_position';
import { pendingTasks } from '../../../ui/pending_tasks';
import { rememberScreen } from '../../../ui/remember_screen';
import { showFailure } from '../../../ui/snack_bars';
import { useAutoRetry } from '../../../ui/use_auto_retry';
import { showEntryDialog } from '../../entry/entry_dialog';
import { openRoomOwner } from '../../room_owner/managed_room';
import { openStore } from '../../store/open_store';
import { chooseSortOrder } from '../choose_sort_order';
import { OwnedPage } from '../owned_page';
import { Tile, TileDetail } from '../tile';
import { ROOM_ORDERS, RoomsPage } from './rooms_page';

/** Lists the rooms that the account owns. */
export const RoomsScreen = observer(() => {
  // The initializer runs once per mounted screen, so rendering again keeps the same page with its
  // list, order and layout.
  const [page] = useState(() => new RoomsPage());
  // A pending order isn't enough by itself: an account that already has rows keeps its usual list.
  // This flag also selects the text for the empty list below.
  const awaitsFirstRoom = page.hasPendingOrder && page.list.rows.length === 0;
  // New data of the account also reloads the list, without showing it as busy.
  useAutoRetry(awaitsFirstRoom, () => account.refresh());
  const [emptyTitle, emptyText] = awaitsFirstRoom
    ? (['service_order_pending', 'service_order_pending_desc'] as const)
    : (['rooms_none', 'rooms_none_hint'] as const);
  return (
    <OwnedPage
      add={{ label: tr('rooms_add'), icon: add, run: () => openStore('room') }}
      renderItem={(room) => <RoomTile page={page} room={room} />}
      empty={{ icon: chat, title: tr(emptyTitle), text: tr(emptyText) }}
      isGrid={page.isGrid}
      list={page.list}
      searchLabel={tr('rooms_search')}
      visibleItems={page.visibleRooms}
      standInNote={tr('rooms_favorites_instead')}
      title={tr('rooms_title')}
      tools={[
        {
          label: tr('owned_sort'),
          icon: sort,
          // The translation keys are built from the names of the orders, so each entry of
          // `ROOM_ORDERS` needs a `rooms_order_` text.
          run: () => chooseSortOrder(page, ROOM_ORDERS, (order) => tr(`rooms_order_${order}`)),
        },
        {
          label: tr(page.isGrid ? 'rooms_as_list' : 'rooms_as_grid'),
          icon: page.isGrid ? rows : grid,
          run: () => void page.toggleGrid(),
        },
      ]}
    />
  );
});

/**
 * Observes the page and the pending tasks by itself, so a change to one room's task can redraw its
 * tile without the whole screen.
 */
const RoomTile = observer(({ room, page }: { room: OwnRoom; page: RoomsPage }) => {
  // A room that the directory lacks is shown as public with 0 members and no live label. The lock
  // is renamed to `door` because `lock` is already the icon. An expired room shows none of this,
  // just that it has expired.
  const { memberCount = 0, lock: door = 'open' } = directoryEntryOf(room) ?? {};
  const isPrivate = door === 'closed';
  const { list } = page;
  return (
    <Tile
      badge={
        <span data-first={isPrivate || undefined}>
          <Icon src={isPrivate ? lock : chat} />
        </span>
      }
      isNarrow={page.isGrid}
      isPinned={list.pinned.has(room.id)}
      isWaiting={pendingTasks.has(taskName(room))}
      onMore={(at) => showRoomMenu(page, room, at)}
      onTap={() => enterRoom(room)}
      title={roomTitle(room)}
    >
      {isExpired(room.end) ? (
        <TileDetail icon={over} text={tr('panel_expired')} tone="bad" />
      ) : (
        <>
          <TileDetail icon={people} text={String(memberCount)} />
          <TileDetail
            icon={isPrivate ? lock : world}
            text={tr(isPrivate ? 'rooms_private' : 'rooms_public')}
          />
          {memberCount > 0 && <TileDetail icon={live} text={tr('rooms_live')} tone="bad" />}
        </>
      )}
    </Tile>
  );
});

/**
 * Builds the entries from the room's state at the moment of opening. An owned room gets its
 * settings, while a favorite standing in for one gets an entry to remove it from the favorites.
 * Renewal is added only when `isRenewalDue` accepts the end date.
 */
function showRoomMenu(page: RoomsPage, room: OwnRoom, anchor: MenuAnchor): void {
  const isPinned = page.list.pinned.has(room.id);
  // The store and the room's settings take the same three fields, so both start from the same id,
  // number and title.
  const managedRoom = { id: room.id, number: room.number, title: roomTitle(room) };
  const renewal: MenuEntry = {
    label: tr('panel_renew'),
    icon: renew,
    run: () => openStore('room', managedRoom),
  };
  void showMenu({
    label: roomTitle(room),
    header: roomTitle(room),
    anchor,
    entries: [
      { label: tr('rooms_enter'), icon: enter, run: () => enterRoom(room) },
      room.isOwned
        ? { label: tr('rooms_settings'), icon: settings, run: () => openRoomOwner(managedRoom) }
        : {
            label: tr('remove_from_favorites'),
            icon: star,
            // Favorites are kept by room number, unlike pins, which go by id.
            run: () => DirectoryController.current.toggleFavorite(room.number),
          },
      ...(isRenewalDue(room.end) ? [renewal] : []),
      { label: tr('owned_share'), icon: share, run: () => shareRoom(room) },
      {
        label: tr(isPinned ? 'owned_unpin' : 'owned_pin'),
        icon: isPinned ? unpin : pin,
        run: () => page.list.togglePin(room),
      },
    ],
  });
}

/**
 * Opens the entry dialog at once if the directory has the room. Otherwise it refreshes the
 * directory and looks again, which ends in the dialog, in a message that the room isn't listed, or
 * in a network failure.
 */
async function enterRoom(room: OwnRoom): Promise<void> {
  const { number } = room;
  // Starts as true because no refresh is needed when the room is already known. It becomes false
  // when a refresh was tried and failed, and then the message blames the network rather than the
  // room.
  let isRefreshed = true;
  // Must be called before the wait, since it records the screen that the user was on.
  const isStillHere = rememberScreen();
  // The loaded directory may be too old to contain a room that was just bought.
  if (!directoryEntryOf(room)) {
    // The same name as in `RoomTile`, whose buttons are disabled while this runs, so a second tap
    // can't start another refresh.
    await pendingTasks.run(taskName(room), async () => {
      isRefreshed = await DirectoryController.current.refreshAll();
    });
  }
  // If the user has moved to another screen during the refresh, neither a dialog nor a message
  // should appear there.
  if (!isStillHere()) return;
  // Looked up again instead of reusing the first result, because the refresh may have just added
  // the room. For example, a new room 50 is missing at first, arrives with the refresh, and its
  // dialog opens here.
  if (directoryEntryOf(room)) void showEntryDialog(number);
  else if (isRefreshed) showFailure(tr('rooms_title'), tr('rooms_not_listed', { number }));
  else showFailure(tr('network'), tr('rooms_not_refreshed'));
}

/**
 * Built from the id so that each room waits separately. The prefix keeps it apart from the tasks
 * of roots, which are named `root` and an id.
 */
const taskName = ({ id }: OwnRoom) => `find room ${id}`;

async function shareRoom({ number }: OwnRoom): Promise<void> {
  // The number is text, so it is encoded to stay a single path segment even if it contains a slash
  // or a question mark.
  const link = `${platform.network.servers.web}/r/${encodeURIComponent(number)}`;
  await copyText(link, tr('rooms_link_copied'), link);
}
