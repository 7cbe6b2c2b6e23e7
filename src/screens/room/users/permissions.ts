import type { MemberRow } from '../../../model/members';
import { model } from '../../../model/model';
import {
  canBypassRoomWarningPolicy,
  isLocalMember,
  selfAuthoritySource,
} from '../../../session/self';
import { integerOf } from '../../../text/lenient';

/**
 * What the screens offer the user to do in this room. The server judges every request again.
 */

/** What the user is in the room. */
export interface Authority {
  /** 0 guest to 10 owner. */
  readonly rank: number;
  /** One "0" or "1" per right. */
  readonly rights: string;
  /** Who gave the rank; "color_server" stands for the service itself. */
  readonly source: string;
}

export function ownAuthority(): Authority {
  const { MyRank, MySla7yat } = model.room;
  return { rank: integerOf(MyRank), rights: MySla7yat, source: selfAuthoritySource() };
}

const RIGHTS = { banDevice: 0, suspend: 1, kick: 2, micTurn: 3, clearText: 4, unban: 6 } as const;

type Rule = (own: Authority) => boolean;

/** Moderators need the right itself; from rank 8 on they have them all. */
const withRight =
  (right: keyof typeof RIGHTS): Rule =>
  ({ rank, rights }) =>
    rank >= 8 || (rank >= 2 && rights[RIGHTS[right]] === '1');

const fromRank =
  (lowest: number): Rule =>
  ({ rank }) =>
    rank >= lowest;

/** For bans from the whole service, which an owner of a room has no part in. */
const ofTheService =
  (lowest: number): Rule =>
  ({ rank, source }) =>
    rank >= lowest && source === 'color_server';

const RULES = {
  kick: withRight('kick'),
  mute: withRight('suspend'),
  unmute: withRight('suspend'),
  ban: withRight('banDevice'),
  block_pc: withRight('banDevice'),
  block_ip: withRight('banDevice'),
  unban: withRight('unban'),
  unblock_pc: withRight('unban'),
  unblock_ip: withRight('unban'),
  band_pc: fromRank(7),
  band_ip: fromRank(7),
  unband_pc: mayUnbandDevice,
  unband_ip: mayUnbandDevice,
  final_ban: ofTheService(8),
  final_unban: (own) => own.rank >= 10 || ofTheService(8)(own),
  black_ban: ofTheService(9),
  software_ban: ofTheService(10),
  mic_time_reset: withRight('micTurn'),
  camera_disable: withRight('micTurn'),
  mic_pull: withRight('clearText'),
  mic_pull_all: withRight('clearText'),
  mic_pull_all_except_me: withRight('clearText'),
  mic_pull_all_but_selected: withRight('clearText'),
  mic_give: withRight('clearText'),
  mic_duplex: withRight('clearText'),
  mic_time_unlimited: withRight('clearText'),
} satisfies Record<string, Rule>;

export type ModerationAction = keyof typeof RULES;

function mayUnbandDevice(own: Authority): boolean {
  return own.rank !== 7 && own.rank >= 6 && withRight('unban')(own);
}

/** Whether the user may do this to anybody at all. */
export function canUseModerationAction(action: ModerationAction, own = ownAuthority()): boolean {
  return RULES[action](own);
}

/** Whether the member stands below the user. All masters stand side by side. */
export function canModerateTarget({ UStype }: MemberRow, { rank } = ownAuthority()): boolean {
  const target = integerOf(UStype);
  const areMasters = [rank, target].every((one) => one === 4 || one === 5);
  return rank >= 2 && target < 10 && target < rank && !areMasters;
}

/** Those who may not begin a private conversation may still go on with one, unless all are off. */
export function canOpenPrivateWith(
  member: MemberRow,
  hasConversation: boolean,
  { rank } = ownAuthority(),
): boolean {
  if (member.USnickname.trim() === '' || isSelf(member)) return false;
  switch (model.room.Room_private_set) {
    case '3':
      return false;
    case '2':
      return rank >= 2 || hasConversation;
    case '1':
      return rank >= 1 || hasConversation;
    default:
      return true;
  }
}

export function canSendWarningTo(member: MemberRow, { rank } = ownAuthority()): boolean {
  if (rank < 2 || isSelf(member)) return false;
  return model.room.Room_alertset !== '1' || canBypassRoomWarningPolicy();
}

const MEMBER_ACTIONS = [
  'mute',
  'kick',
  'block_pc',
  'block_ip',
  'mic_pull',
  'final_ban',
  'black_ban',
  'software_ban',
] as const;

/** Whether there is anything that the user may do about this member. */
export function canOpenAdminFor(member: MemberRow, own = ownAuthority()): boolean {
  if (own.rank < 2 || isSelf(member)) return false;
  return (
    MEMBER_ACTIONS.some((action) => canUseModerationAction(action, own)) ||
    canSendWarningTo(member, own)
  );
}

/** Guests have no profile to edit. */
export function hasEditableProfile(): boolean {
  return model.PassName.trim() !== '' && integerOf(model.MyNameId) > 0;
}

export function isSelf({ USnameId, USnickname }: MemberRow): boolean {
  return isLocalMember(integerOf(USnameId), USnickname);
}
