import campaign from '@material-symbols/svg-400/rounded/campaign.svg';
import flag from '@material-symbols/svg-400/rounded/flag.svg';
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import unlock from '@material-symbols/svg-400/rounded/lock_open.svg';
import available from '@material-symbols/svg-400/rounded/radio_button_unchecked.svg';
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
import type { Point } from '../../../ui/menu/menu_position';
import { navigation } from '../../../ui/navigation';
import { editProfile } from '../../profile/edit_profile';
import { runWithFeedback } from '../../shared/request_feedback';
import type { RoomController } from '../room_controller';
import { showAnnouncementDialog } from './announcement_dialog';
import { canChangePassword, showPasswordDialog } from './password_dialog';
import { copyRoomReport } from './room_report';

/** Opens the menu with the actions for the room as a whole. */
export function showRoomMenu(room: RoomController, anchor: Point): void {
  void showMenu({ label: tr('menu_tooltip'), anchor, entries: roomEntries(room) });
}

function roomEntries(room: RoomController): readonly MenuEntry[] {
  const entries: (MenuEntry | false)[] = [
    model.room.isActivePage && {
      label: tr('status'),
      icon: iconPath('mn_st_01'),
      more: statusEntries(),
    },
    {
      label: tr('settings_personal_title'),
      icon: iconPath('mn_st_02'),
      run: () => navigation.open('/GeneralSetSrc'),
    },
    canOpenAdministration() && {
      label: tr('room_settings'),
      icon: iconPath('mn_st_04'),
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
      icon: iconPath('mn_st_06'),
      run: editProfile,
    },
    canChangePassword() && {
      label: tr('change_password'),
      icon: iconPath('mn_st_05'),
      run: showPasswordDialog,
    },
    favoriteEntry(model.room.number),
    { label: tr('report'), icon: flag, run: () => void copyRoomReport() },
    {
      label: tr('exit_room'),
      icon: iconPath('mn_st_08'),
      tone: 'danger',
      run: () => void room.exit.confirmAndLeaveRoom(),
    },
  ];
  return entries.filter((entry) => entry !== false);
}

function canEditProfile(): boolean {
  return ownNameStatus() !== 'guest' && model.ownNameId > 0;
}

function statusEntries(): readonly MenuEntry[] {
  return STATUSES.map((label, code) => ({
    label: tr(label),
    icon: code === 0 ? available : iconPath(`state0${code}`),
    run: () => chooseStatus(code),
  }));
}

function writeLockEntry(isLocked: boolean): MenuEntry {
  const doneMessage = isLocked ? 'owner_write_lock_enabled' : 'owner_write_lock_disabled';
  return {
    label: tr(isLocked ? 'owner_write_lock_on' : 'owner_write_lock_off'),
    icon: isLocked ? lock : unlock,
    run: () =>
      runWithFeedback({
        task: 'write lock',
        title: tr('owner_write_lock_title'),
        successText: tr(doneMessage),
        request: () => lockWriting(isLocked),
      }),
  };
}

function favoriteEntry(roomNumber: string): MenuEntry {
  const directory = DirectoryController.current;
  const isFavorite = directory.favorites.has(roomNumber);
  return {
    label: tr(isFavorite ? 'remove_from_favorites' : 'add_to_favorites'),
    icon: iconPath('mn_st_03'),
    run: () => void directory.toggleFavorite(roomNumber),
  };
}

function iconPath(name: string): string {
  return `assets/images/icons/${name}.png`;
}
