/*
 * Draws the list of roots and runs the actions for them. Tapping a tile opens a menu, from which a
 * root can be renewed, moved to another room, renamed, given a new password or pinned. Moving,
 * renaming and changing the password all go through `roots.change`, which resolves with a message
 * when the change was refused and with nothing when it succeeded. Moving also runs as a pending
 * task, so the tile shows that it is waiting.
 */
import add from '@material-symbols/svg-400/rounded/add.svg';
import renew from '@material-symbols/svg-400/rounded/autorenew.svg';
import rank from '@material-symbols/svg-400/rounded/badge.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import calendar from '@material-symbols/svg-400/rounded/event.svg';
import network from '@material-symbols/svg-400/rounded/hub.svg';
import pin from '@material-symbols/svg-400/rounded/keep.svg';
import unpin from '@material-symbols/svg-400/rounded/keep_off.svg';
import transfer from '@material-symbols/svg-400/rounded/move_down.svg';
import password from '@material-symbols/svg-400/rounded/password.svg';
import chosen from '@material-symbols/svg-400/rounded/radio_button_checked.svg';
import other from '@material-symbols/svg-400/rounded/radio_button_unchecked.svg';
import shield from '@material-symbols/svg-400/rounded/shield_person.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { daysLeftText, dayText, isExpired } from '../../../account/owned/expiry';
import {
  fetchOwnRooms,
  type OwnRoom,
  readOwnRoom,
  roomTitle,
} from '../../../account/owned/own_rooms';
import { networkText, OwnRoots, type Root } from '../../../account/owned/own_roots';
import { dirAndLang } from '../../../i18n/direction';
import { tr, translate } from '../../../i18n/translations';
import { showDialog } from '../../../ui/dialogs';
import { TextField } from '../../../ui/fields';
import { showMenu } from '../../../ui/menu/menu';
import type { MenuAnchor } from '../../../ui/menu/menu_position';
import { pendingTasks } from '../../../ui/pending_tasks';
import { rememberScreen } from '../../../ui/remember_screen';
import { RequestForm } from '../../../ui/request_form';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { showDigitsDialog } from '../../shared/digits_dialog';
import { useAccountForm } from '../../shared/unsaved_form';
import { openStore } from '../../store/open_store';
import { OwnedPage } from '../owned_page';
import { Tile, TileDetail } from '../tile';
import styles from './roots_screen.module.css';

/** Lists the account's roots, which are purchased logins that give a rank in a room. */
export const RootsScreen = observer(() => {
  // Created once per mounted screen, so the loaded list survives rendering again.
  const [roots] = useState(() => new OwnRoots());
  // When this isn't empty, the screen names these rooms in a note, so the user can tell that the
  // list is incomplete.
  const { unavailableRooms } = roots;
  return (
    <OwnedPage
      add={{ label: tr('roots_add'), icon: add, run: () => openStore('root') }}
      renderItem={(root) => <RootTile roots={roots} root={root} />}
      empty={{ icon: shield, title: tr('roots_none'), text: tr('roots_none_hint') }}
      missingNote={
        unavailableRooms.length > 0
          ? tr('roots_missing', { rooms: unavailableRooms.join(', ') })
          : ''
      }
      list={roots.list}
      searchLabel={tr('roots_search')}
      visibleItems={roots.visibleRoots}
      title={tr('roots_title')}
    />
  );
});

const RootTile = observer(({ root, roots }: { root: Root; roots: OwnRoots }) => {
  const { endsAt } = root;
  // Used for both the tap and the three dots, because the menu is the main action of a root. Just
  // the place where it opens differs.
  const open = (at: MenuAnchor) => showRootMenu(roots, root, at);
  return (
    <Tile
      badge={<span className={styles.number}>{root.roomNumber}</span>}
      isPinned={roots.list.pinned.has(root.id)}
      isWaiting={pendingTasks.has(taskName(root))}
      onMore={open}
      onTap={open}
      title={root.name}
    >
      <TileDetail icon={rank} text={root.rank} />
      <TileDetail icon={network} text={networkText(root)} />
      {endsAt && (
        <TileDetail
          icon={calendar}
          text={daysLeftText(endsAt)}
          tone={isExpired(endsAt) ? 'bad' : 'good'}
        />
      )}
    </Tile>
  );
});

/** Opens a menu with a root's details and the actions for it. */
function showRootMenu(roots: OwnRoots, root: Root, anchor: MenuAnchor): void {
  // Read once when the menu opens; it decides both the label and the icon of the last entry.
  const isPinned = roots.list.pinned.has(root.id);
  void showMenu({
    label: root.name,
    header: <RootDetails root={root} />,
    anchor,
    entries: [
      {
        label: tr('panel_renew'),
        icon: renew,
        // The store gets the id of the root to renew. The button for adding one passes no item,
        // and that is the difference between renewing and buying.
        run: () => openStore('root', { id: root.id, title: root.name }),
      },
      { label: tr('roots_transfer'), icon: transfer, run: () => chooseRoom(roots, root) },
      { label: tr('roots_edit'), icon: edit, run: () => renameRoot(roots, root) },
      { label: tr('roots_password'), icon: password, run: () => changeRootPassword(roots, root) },
      {
        label: tr(isPinned ? 'owned_unpin' : 'owned_pin'),
        icon: isPinned ? unpin : pin,
        run: () => roots.list.togglePin(root),
      },
    ],
  });
}

/**
 * Header of the menu. The end date and the list of rights are left out when the root has none.
 */
function RootDetails({ root }: { root: Root }) {
  const { name, powers, endsAt, roomNumber } = root;
  // Each right is stored as a position that is also the end of its translation key: position 3 is
  // shown with the text `roots_power_3`.
  return (
    <div className={styles.details}>
      <strong {...dirAndLang(name)}>{name}</strong>
      <span>
        {root.rank} • {networkText(root)} • {tr('rooms_number', { number: roomNumber })}
      </span>
      {endsAt && (
        <span>{tr('roots_ends', { date: dayText(endsAt), left: daysLeftText(endsAt) })}</span>
      )}
      <span>{tr('root_way_in')}</span>
      {powers.length > 0 && (
        <ul aria-label={tr('roots_powers')}>
          {powers.map((position) => (
            <li key={position}>{translate(`roots_power_${position}`)}</li>
          ))}
        </ul>
      )}
    </div>
  );
}

/**
 * The id keeps the tasks of different roots apart. Loading the rooms and moving the root share
 * this name, so the tile waits during both.
 */
const taskName = ({ id }: Root) => `root ${id}`;

/**
 * Fetches the account's rooms, then offers them in a second menu. The rooms are loaded at each
 * use, so one bought since the last time is included.
 */
async function chooseRoom(roots: OwnRoots, root: Root): Promise<void> {
  const title = tr('root_transfer_title');
  // Stays undefined when the rooms couldn't be fetched. That must remain distinct from an empty
  // array, which means that the account has no rooms.
  let rooms: readonly OwnRoom[] | undefined;
  // Taken before the wait, so that the check below can tell whether the user has left this screen.
  const isStillHere = rememberScreen();
  await pendingTasks.run(taskName(root), async () => {
    // `readOwnRoom` gives an array for each row, hence `flatMap`.
    rooms = (await fetchOwnRooms())?.flatMap(readOwnRoom);
  });
  // Comes before the messages too, so that neither a failure nor the menu turns up on a screen
  // that the user has since opened.
  if (!isStillHere()) return;
  if (!rooms) return showFailure(title, tr('rooms_load_failed'));
  if (rooms.length === 0) return showNotice(tr('info'), tr('no_owned_rooms'));
  await showMenu({
    label: title,
    header: title,
    entries: rooms.map((room) => {
      const { number } = room;
      // Marks the root's present room with the filled icon. Choosing it does nothing: with a root
      // in room 20, tapping 20 sends no request, while tapping 50 starts `moveRoot`.
      const isHere = number === root.roomNumber;
      return {
        label: roomTitle(room),
        hint: `#${number}`,
        icon: isHere ? chosen : other,
        run: () =>
          void (isHere || pendingTasks.run(taskName(root), () => moveRoot(roots, root, number))),
      };
    }),
  });
}

/**
 * Runs inside the pending task started by `chooseRoom`, and reports the outcome itself because the
 * menu has already been answered.
 */
async function moveRoot(roots: OwnRoots, root: Root, roomNumber: string): Promise<void> {
  const refusal = await roots.change(root, { roomNumber });
  if (refusal) showFailure(tr('root_transfer_title'), refusal);
  else showNotice(tr('done'), tr('root_transferred'));
}

async function changeRootPassword(roots: OwnRoots, root: Root): Promise<void> {
  // The dialog asks for 6 digits and calls `send` with them.
  const isDone = await showDigitsDialog({
    title: tr('roots_password'),
    label: tr('names_new_password'),
    count: 6,
    hint: tr('roots_password_hint'),
    wrongCountError: tr('names_password_wanted'),
    // The refusal text is handed back to the dialog instead of being shown in a snack bar, so the
    // user can be told while the digits are still at hand.
    send: (digits) => roots.change(root, { password: digits }),
  });
  // A dialog that ends without a change leaves no notice.
  if (isDone) showNotice(tr('done'), tr('roots_password_changed'));
}

async function renameRoot(roots: OwnRoots, root: Root): Promise<void> {
  await showDialog({
    label: tr('root_rename_title'),
    // The form gets the dialog's own `close`, so it can end the dialog that contains it.
    content: (close) => <NameForm onClose={close} roots={roots} root={root} />,
  });
}

interface NameFormProps {
  readonly roots: OwnRoots;
  readonly root: Root;
  readonly onClose: () => void;
}

function NameForm({ roots, root, onClose }: NameFormProps) {
  // The key contains the root's id, so the text typed for one root doesn't mix with that for
  // another. The current name is the starting text.
  const [name, setName] = useAccountForm(`root ${root.id}`, root.name);
  const send = async () => {
    const newName = name.trim();
    // An empty or unchanged name gives the same result as a success, but without a request or a
    // notice. With the name 'Night', typing 'Night ' is trimmed back to 'Night' and stops here.
    if (!newName || newName === root.name) return undefined;
    const refusal = await roots.change(root, { name: newName });
    if (!refusal) showNotice(tr('done'), tr('root_updated'));
    // Returned to `RequestForm`, which called `send`, so a refusal is reported in the form and not
    // by this function.
    return refusal;
  };
  return (
    <RequestForm
      actions={[{ label: tr('save'), send }]}
      icon={edit}
      onClose={onClose}
      title={tr('root_rename_title')}
    >
      <TextField hasInitialFocus label={tr('root_name')} onChange={setName} text={name} />
    </RequestForm>
  );
}
