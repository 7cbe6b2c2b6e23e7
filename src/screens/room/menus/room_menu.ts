/*
 * Builds and opens the menu of actions for the whole room, from the user's own status to leaving.
 * The entries are computed anew at each opening from the room model, the user's rights and the
 * favorites, so they show the state of that moment. Entries that don't apply become `false` and
 * are filtered out before the menu gets the list. Choosing an entry opens a screen or dialog, or
 * starts a request whose result is reported separately.
 */
import status from '@material-symbols/svg-400/rounded/add_reaction.svg';
import sleep from '@material-symbols/svg-400/rounded/bedtime.svg';
import phone from '@material-symbols/svg-400/rounded/call.svg';
import campaign from '@material-symbols/svg-400/rounded/campaign.svg';
import car from '@material-symbols/svg-400/rounded/directions_car.svg';
import outside from '@material-symbols/svg-400/rounded/directions_walk.svg';
import busy from '@material-symbols/svg-400/rounded/do_not_disturb_on.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import flag from '@material-symbols/svg-400/rounded/flag.svg';
import key from '@material-symbols/svg-400/rounded/key.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import unlock from '@material-symbols/svg-400/rounded/lock_open.svg';
import exit from '@material-symbols/svg-400/rounded/logout.svg';
import available from '@material-symbols/svg-400/rounded/radio_button_unchecked.svg';
import food from '@material-symbols/svg-400/rounded/restaurant.svg';
import settings from '@material-symbols/svg-400/rounded/settings.svg';
import star from '@material-symbols/svg-400/rounded/star.svg';
import favorite from '@material-symbols/svg-400/rounded/star-fill.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { DirectoryController } from '../../../directory/directory_controller';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { lockWriting } from '../../../session/members/moderation';
import { chooseStatus, STATUSES } from '../../../session/members/own_status';
import {
  canLockWriting,
  canOpenAdministration,
  canSendAnnouncement,
} from '../../../session/members/rights';
import { ownNameStatus } from '../../../session/own_member';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import { navigation } from '../../../ui/navigation';
import { editProfile } from '../../profile/edit_profile';
import { runWithFeedback } from '../../shared/request_feedback';
import type { RoomController } from '../room_controller';
import { showAnnouncementDialog } from './announcement_dialog';
import { canChangePassword, showPasswordDialog } from './password_dialog';
import { copyRoomReport } from './room_report';

/** Opens the menu with actions that concern the whole room. */
export function showRoomMenu(room: RoomController, button: HTMLElement): void {
  void showMenu({ label: tr('menu_tooltip'), anchor: button, entries: roomEntries(room) });
}

function roomEntries(room: RoomController): readonly MenuEntry[] {
  // The order here is the order in which the menu receives the entries. A condition in front of an
  // entry yields `false` when it fails, which keeps the place in the list without a separate `if`
  // for each entry.
  const entries: (MenuEntry | false)[] = [
    model.room.isActivePage && {
      label: tr('status'),
      icon: status,
      more: statusEntries(),
    },
    {
      label: tr('settings_personal_title'),
      icon: tune,
      run: () => navigation.open('/GeneralSetSrc'),
    },
    canOpenAdministration() && {
      label: tr('room_settings'),
      icon: settings,
      run: () => navigation.open('/SettingScr'),
    },
    canSendAnnouncement() && {
      label: tr('room_announcement'),
      icon: campaign,
      run: showAnnouncementDialog,
    },
    canLockWriting() && writeLockEntry(true),
    canLockWriting() && writeLockEntry(false),
    canEditProfile() && {
      label: tr('edit_profile'),
      icon: edit,
      run: editProfile,
    },
    canChangePassword() && {
      label: tr('change_password'),
      icon: key,
      run: showPasswordDialog,
    },
    favoriteEntry(model.room.number),
    { label: tr('report'), icon: flag, run: () => void copyRoomReport() },
    {
      label: tr('exit_room'),
      icon: exit,
      tone: 'danger',
      run: () => void room.exit.confirmAndLeaveRoom(),
    },
  ];
  // TypeScript infers from this comparison that no `false` remains, so the result needs no cast.
  // Filtering with `Boolean` would not narrow the type.
  return entries.filter((entry) => entry !== false);
}

/**
 * Both conditions must hold: a name status other than guest, and a name ID above zero.
 */
function canEditProfile(): boolean {
  return ownNameStatus() !== 'guest' && model.ownNameId > 0;
}

/** In the order of `STATUSES`. */
const STATUS_ICONS = [available, outside, busy, phone, food, sleep, car];

function statusEntries(): readonly MenuEntry[] {
  // The index serves as the status code and also selects the icon. Index 3, for example, gets the
  // phone icon and calls `chooseStatus(3)`. Reordering or extending `STATUSES` therefore requires
  // the same change in `STATUS_ICONS`; the `!` keeps the compiler from pointing out a missing
  // icon.
  return STATUSES.map((label, code) => ({
    label: tr(label),
    icon: STATUS_ICONS[code]!,
    run: () => chooseStatus(code),
  }));
}

/**
 * Depends on the argument alone and not on whether writing is locked at present. That is why the
 * menu lists one entry for locking and another for unlocking, both under the same right.
 */
function writeLockEntry(isLocked: boolean): MenuEntry {
  const doneMessage = isLocked ? 'owner_write_lock_enabled' : 'owner_write_lock_disabled';
  return {
    label: tr(isLocked ? 'owner_write_lock_on' : 'owner_write_lock_off'),
    icon: isLocked ? lock : unlock,
    // Both entries use the same `task` name, so locking and unlocking count as one task, unlike
    // the moderation actions, whose task names contain the action and the member.
    run: () =>
      runWithFeedback({
        task: 'write lock',
        title: tr('owner_write_lock_title'),
        successText: tr(doneMessage),
        // Sends the wanted state and not a toggle, so choosing the lock twice asks for a locked
        // room both times.
        request: () => lockWriting(isLocked),
      }),
  };
}

/**
 * Label and icon come from a single reading of the favorites while the menu is being built, so
 * they always match each other. The entry itself passes on just the room number.
 */
function favoriteEntry(roomNumber: string): MenuEntry {
  const directory = DirectoryController.current;
  const isFavorite = directory.favorites.has(roomNumber);
  return {
    label: tr(isFavorite ? 'remove_from_favorites' : 'add_to_favorites'),
    icon: isFavorite ? favorite : star,
    // The promise is dropped on purpose with `void`, since a menu entry has nothing to wait for.
    run: () => void directory.toggleFavorite(roomNumber),
  };
}
