/*
 * Turns a raw member row, the private conversations and some settings into the plain values that a
 * row of the list displays. factsOf first settles whether the row is the user's own and how the
 * private talk with that nickname stands, then passes this to helpers that reduce many columns to
 * one standing and one remark; the mic mark comes from the row and the room's settings. These
 * helpers test their cases in order of precedence and return at the first match, so moving a line
 * changes what is shown.
 */
import type { MemberRow } from '../../../model/members';
import { model } from '../../../model/model';
import { sameNick } from '../../../model/nicknames';
import { KestroV2RoomBridge } from '../../../session/kestro_v2_room_bridge';
import { GeneralSetCtrl } from '../../../settings/general_set_ctrl';
import { integerOf, isUsable } from '../../../text/lenient';
import type { PrivateConversations } from '../private_conversations';
import { canOpenPrivateWith, isSelf } from './permissions';

export type MicMark =
  | { readonly state: 'off' | 'live' | 'shared' | 'selfMuted' | 'blocked' }
  | { readonly state: 'queued'; readonly turn: number };

/** What the row's ground tells; of several things the first. */
export type Standing = 'onMic' | 'queued' | 'unread' | 'open' | 'arrived' | 'prestige' | 'plain';

export type Remark =
  | { readonly kind: 'none' | 'typing' | 'privateOpen' | 'privateUnread' | 'private' }
  | { readonly kind: 'status'; readonly text: string };

/** The columns that tell what a member may not do, or does not hear. */
export const MUTES = ['USno_text', 'USmute_tx', 'USmute_pr', 'outputMuted'] as const;

/** All that a member's row shows. It is drawn anew only when something in here has changed. */
export type MemberFacts = ReturnType<typeof factsOf>;

export function factsOf(row: MemberRow, conversations: PrivateConversations) {
  const nick = row.USnickname;
  const isOwn = isSelf(row);
  // For the user's own row this flag and the two below are false, so its standing is never
  // 'unread' or 'open'.
  const hasConversation = !isOwn && conversations.hasPrivateSessionWith(nick);
  const isUnread = hasConversation && conversations.hasUnreadPrivateWith(nick);
  const isOpen = !isOwn && sameNick(nick, model.room.PrvOpenName);
  // The mic, mutes and remark values are new objects on each call, so two results for an unchanged
  // row are equal only when compared by content.
  return {
    nick,
    icon: row.USicon,
    photo: GeneralSetCtrl.hideProfileImagesEnabled() ? '' : row.USimage_url,
    cover: row.UsBack,
    rank: row.UStype,
    colorType: row.UsColorTp,
    tier: integerOf(row.USclr_type),
    mic: micMark(row),
    camera: cameraMark(row),
    mutes: MUTES.filter((column) => row[column] === '1'),
    state: row.USic_state,
    standing: standingOf(row, isUnread, isOpen),
    remark: remarkOn(row, { hasConversation, isUnread, isOpen }),
    isUnread,
    hasStories: integerOf(row.storyCount) > 0,
    isIgnored: [...model.UserBlocker].some((ignored) => sameNick(ignored, nick)),
    canTalkPrivately: canOpenPrivateWith(row, hasConversation),
  };
}

function micMark(row: MemberRow): MicMark {
  // Comes first, so a blocked member is marked even in a room with four seats, and in place of a
  // queue turn.
  if (row.USmute_au === '1') return { state: 'blocked' };
  // With four seats, the stage shows who speaks.
  if (model.room.Room_talk_setting === '4') return { state: 'off' };
  const place = integerOf(row.USmic);
  // The queue starts at 2: a USmic of '2' is turn 1, and '5' is turn 4.
  if (place >= 2) return { state: 'queued', turn: place - 1 };
  if (!isOnMic(row)) return { state: 'off' };
  if (row.micSelfMuted === '1') return { state: 'selfMuted' };
  return { state: place === 1 ? 'live' : 'shared' };
}

function cameraMark({ UScam, USmute_ca }: MemberRow): 'off' | 'on' | 'blocked' {
  if (USmute_ca === '1') return 'blocked';
  return UScam === '1' ? 'on' : 'off';
}

/**
 * Goes by USmic where micMark also heeds blocking and the four seats: with four seats, a USmic of
 * '1' gives 'onMic' here but the mic mark 'off'. Unread comes before open here, while remarkOn has
 * them the other way round.
 */
function standingOf(row: MemberRow, isUnread: boolean, isOpen: boolean): Standing {
  if (isOnMic(row)) return 'onMic';
  if (integerOf(row.USmic) >= 2) return 'queued';
  if (isUnread) return 'unread';
  if (isOpen) return 'open';
  if (row.recentlyJoined === '1') return 'arrived';
  return hasPrestige(row) ? 'prestige' : 'plain';
}

function remarkOn(
  row: MemberRow,
  talk: { hasConversation: boolean; isUnread: boolean; isOpen: boolean },
): Remark {
  if (KestroV2RoomBridge.roomTypingForNameId(integerOf(row.USnameId))) return { kind: 'typing' };
  // Only %60, the code of a backtick, is decoded; other percent codes stay as they are.
  const status = row.UStx_state.replaceAll('%60', '`').trim();
  // A status takes precedence over the private remarks. Unread messages of a member with a status
  // still show in isUnread and, off the mic and the queue, in the standing.
  if (GeneralSetCtrl.showUserStatusEnabled() && isUsable(status) && status !== 'nil') {
    return { kind: 'status', text: status };
  }
  if (talk.isOpen) return { kind: 'privateOpen' };
  if (talk.isUnread) return { kind: 'privateUnread' };
  return { kind: talk.hasConversation ? 'private' : 'none' };
}

function isOnMic({ USmic }: MemberRow): boolean {
  // Compares the text itself, so '0' and '-2' are neither on the mic nor, being below 2, in the
  // queue.
  return USmic === '1' || USmic === '-1';
}

function hasPrestige({ UsOnwer, UStype, entryFx, UsColorTp }: MemberRow): boolean {
  // Both '' and '0' count as unset. A UStype of '3' with entryFx '0' and an empty UsColorTp is
  // therefore plain, unless UsOnwer is '1'.
  const isSet = (code: string) => code !== '' && code !== '0';
  return UsOnwer === '1' || integerOf(UStype) >= 4 || isSet(entryFx) || isSet(UsColorTp);
}
