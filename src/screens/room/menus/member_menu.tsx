/*
 * Builds and opens the menu of actions for a member. The member is looked up by id, then the
 * entries are chosen by the user's rights, by whether the member is the user, and by the member's
 * state. Moderation actions come from elsewhere and are split into quick actions and a submenu.
 * Since people come and go while a menu is open, actions that need the member present look them up
 * again when chosen.
 */
import adminOptions from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import mention from '@material-symbols/svg-400/rounded/alternate_email.svg';
import chat from '@material-symbols/svg-400/rounded/chat_bubble.svg';
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import info from '@material-symbols/svg-400/rounded/info.svg';
import profile from '@material-symbols/svg-400/rounded/person.svg';
import gift from '@material-symbols/svg-400/rounded/redeem.svg';
import camera from '@material-symbols/svg-400/rounded/videocam.svg';
import seen from '@material-symbols/svg-400/rounded/visibility.svg';
import ignored from '@material-symbols/svg-400/rounded/visibility_off.svg';
import warning from '@material-symbols/svg-400/rounded/warning.svg';
import { tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { model } from '../../../model/model';
import { isRegistered } from '../../../model/name_ids';
import { conversations } from '../../../session/chat/conversations';
import { isIgnored, toggleIgnored } from '../../../session/members/ignoring';
import { memberOf, peerOf } from '../../../session/members/peers';
import { canOpenPrivateWith, canSendWarningTo, isStaff } from '../../../session/members/rights';
import { isOwnMember } from '../../../session/own_member';
import { copyText } from '../../../ui/copy_text';
import { type MenuEntry, showMenu } from '../../../ui/menu/menu';
import type { Point } from '../../../ui/menu/menu_position';
import { navigation } from '../../../ui/navigation';
import { showFailure } from '../../../ui/snack_bars';
import type { RoomController } from '../room_controller';
import { showGiftDialog } from './gift_dialog';
import { showMemberInformation } from './member_information';
import { MemberName } from './member_name';
import { moderationEntries } from './moderation_entries';
import { showWarningDialog } from './warning_dialog';

/** Opens the menu for a member, who can also be the user. */
export function showMemberMenu(room: RoomController, nameId: number, anchor: Point): void {
  // The caller has just an id, and its owner may have left already. In that case the user gets a
  // failure notice and no menu opens.
  const member = model.room.members.find(nameId);
  if (!member) {
    showFailure(tr('users'), tr('user_not_available'));
    return;
  }
  // Preloads the profile screen, since it would take a long time to open on a slow network.
  if (member.tier > 0) void import('../../profile/profile_screen').catch(() => {});
  // The urgent actions are placed directly in the menu as quick actions, the others behind the
  // admin entry. That entry is added only if there are others, so nobody gets an empty submenu.
  const { urgent, others } = moderationEntries(member);
  const entries = memberEntries(member, room);
  const admin = { label: tr('admin_options'), icon: adminOptions, more: others };
  void showMenu({
    label: member.nickname,
    header: <MemberName member={member} />,
    anchor,
    quickActions: urgent,
    entries: others.length > 0 ? [...entries, admin] : entries,
  });
}

/**
 * Conditions are evaluated once, when the menu opens, so an open menu doesn't follow later changes
 * such as a camera being turned off.
 */
function memberEntries(member: Member, room: RoomController): readonly MenuEntry[] {
  const { nameId, nickname, tier } = member;
  // For the user's own name, the camera, mention, gift and ignore entries are left out, while
  // copying the name remains.
  const isOwn = isOwnMember(nameId, nickname);
  // The rights check is also told whether a conversation with this member exists already.
  const canTalk = canOpenPrivateWith(member, !!conversations.withMember(nameId));
  // The order here is the order in the menu. An entry whose condition fails leaves `false` in its
  // place, which is filtered out at the end.
  const entries: (MenuEntry | false)[] = [
    canTalk && {
      label: tr('private_message'),
      icon: chat,
      run: ifStillHere(member, (found) => conversations.open(peerOf(found))),
    },
    !isOwn &&
      member.isCameraOn && {
        label: tr('watch_camera'),
        icon: camera,
        run: ifStillHere(member, (found) => void room.cameras.watch(found)),
      },
    // Guests have no profile.
    tier > 0 && {
      label: tr('view_profile'),
      icon: profile,
      run: ifStillHere(member, () => navigation.open('/ProfileScr', nameId)),
    },
    !isOwn && {
      label: tr('mention_name'),
      icon: mention,
      run: ifStillHere(member, () => mentionName(room, nickname)),
    },
    {
      label: tr('copy_name'),
      icon: copy,
      // Needs no check for presence, because the nickname was read when the menu opened and can be
      // copied after the member has left.
      run: () => void copyText(nickname, tr('name'), nickname),
    },
    // Guests can't receive gifts, since they have no account.
    !isOwn &&
      isRegistered(nameId) && {
        label: tr('send_gift'),
        icon: gift,
        run: ifStillHere(member, showGiftDialog),
      },
    !isOwn && {
      label: tr(isIgnored(nickname) ? 'unignore_user' : 'ignore_user'),
      icon: isIgnored(nickname) ? seen : ignored,
      // Ignoring goes by nickname and not by id, so this works for somebody who has left, too.
      run: () => toggleIgnored(nickname),
    },
    isStaff() && {
      label: tr('user_information'),
      icon: info,
      run: ifStillHere(member, showMemberInformation),
    },
    canSendWarningTo(member) && {
      label: tr('warning_message'),
      icon: warning,
      run: ifStillHere(member, showWarningDialog),
    },
  ];
  // The explicit comparison with `false` lets TypeScript narrow the elements to `MenuEntry`, which
  // `filter(Boolean)` would not do.
  return entries.filter((entry) => entry !== false);
}

/**
 * Runs the action if the member is still in the room. While the menu was open, they may have left,
 * or returned with another id.
 */
function ifStillHere(chosen: Member, run: (member: Member) => void): () => void {
  // The lookup must happen inside the returned function. Done outside, it would run while the menu
  // is being built and miss what changes before the click.
  return () => {
    // Searches by the peer made from the chosen member and passes on the member found now. Actions
    // that use their argument, such as opening a conversation, thus get the current id and not the
    // one from when the menu opened.
    const member = memberOf(peerOf(chosen));
    if (member) run(member);
    else showFailure(tr('users'), tr('user_list_changed_retry'));
  };
}

/** Adds the member's name to the text that the user is writing in the public chat. */
function mentionName({ composer }: RoomController, nickname: string): void {
  // The public chat is opened first, so that the user sees the text to which the name is added,
  // even if a private conversation was open.
  conversations.openPublicChat();
  composer.addMention(nickname);
}
