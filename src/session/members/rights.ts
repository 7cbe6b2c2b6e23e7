import { tr } from '../../i18n/translations';
import { type Member, OWNER_RANK } from '../../model/members';
import { model } from '../../model/model';
import type { Policy } from '../../model/room_settings';
import { FULL_AUTHORITY_SOURCES, isOwnMember, ownAuthoritySource, ownLook } from '../own_member';

// Decides which actions the app offers the user in this room. The server checks each request again.

/** The lowest rank that a policy in the room's settings allows. */
const LOWEST_RANK: Readonly<Record<Policy, number>> = {
  everybody: 0,
  members: 1,
  admins: 2,
  nobody: Number.POSITIVE_INFINITY,
};
export const ADMIN_RANK = LOWEST_RANK.admins;

/** The rights, in the order of their positions in the string that the server sends. */
export const RIGHT_NAMES = [
  'banDevice',
  'suspend',
  'kick',
  'micTurn',
  'clearText',
  'announce',
  'unban',
  'entryLog',
  'manageAccounts',
  'manageMembers',
  'manageAdmins',
  'manageSuperAdmins',
  'manageMasters',
  'roomSettings',
  'adminReports',
] as const;

export type Right = (typeof RIGHT_NAMES)[number];

export function hasRight(right: Right): boolean {
  return model.room.ownRights[RIGHT_NAMES.indexOf(right)] === '1';
}

/** Whether the user has at least one of these rights. Users with rank 8 or higher have all rights. */
export function hasAnyRight(...rights: readonly Right[]): boolean {
  return model.room.ownRank >= 8 || rights.some(hasRight);
}

type Rule = () => boolean;

/** Moderators need this specific right. Users with rank 8 or higher have all rights. */
const requiresRight =
  (right: Right): Rule =>
  () => {
    const { ownRank } = model.room;
    return ownRank >= 8 || (ownRank >= ADMIN_RANK && hasRight(right));
  };

/** Whether the user administers the whole service, and not only a room. */
const runsService: Rule = () => ownAuthoritySource() === 'color_server';

/** For bans from the whole service, which the owner of a room can't impose. */
const requiresServiceRank =
  (minRank: number): Rule =>
  () =>
    model.room.ownRank >= minRank && runsService();

const RULES = {
  kick: requiresRight('kick'),
  mute: requiresRight('suspend'),
  unmute: requiresRight('suspend'),
  block_pc: requiresRight('banDevice'),
  block_ip: requiresRight('banDevice'),
  band_pc: canBanAtServer,
  band_ip: canBanAtServer,
  final_ban: requiresServiceRank(8),
  black_ban: requiresServiceRank(9),
  software_ban: requiresServiceRank(10),
  mic_time_reset: requiresRight('micTurn'),
  camera_disable: requiresRight('micTurn'),
  mic_pull: requiresRight('clearText'),
  mic_pull_all_except_me: requiresRight('clearText'),
  mic_pull_all_but_selected: requiresRight('clearText'),
  mic_give: requiresRight('clearText'),
  mic_duplex: requiresRight('clearText'),
  mic_time_unlimited: requiresRight('clearText'),
} satisfies Record<string, Rule>;

export type ModerationAction = keyof typeof RULES;

/**
 * Whether the user may impose bans that are stored by the room's server. They still apply only to the
 * room, but only higher ranks can lift them.
 */
function canBanAtServer(): boolean {
  return model.room.ownRank >= 7;
}

/** Whether the user may use this action in general. `canApplyTo` also compares the member's rank. */
export function canUseModerationAction(action: ModerationAction): boolean {
  return RULES[action]();
}

/** Whether the member's rank is below the user's. Masters can't moderate each other. */
export function canModerate({ rank }: Member): boolean {
  const { ownRank } = model.room;
  const areMasters = [ownRank, rank].every((one) => one === 4 || one === 5);
  return ownRank >= ADMIN_RANK && rank < OWNER_RANK && rank < ownRank && !areMasters;
}

/** Actions that are allowed on members of any rank. */
const IGNORES_RANK: ReadonlySet<ModerationAction> = new Set([
  'mic_time_reset',
  'mic_time_unlimited',
  'mic_pull',
  'mic_pull_all_except_me',
  'mic_pull_all_but_selected',
  'mic_give',
  'mic_duplex',
  'camera_disable',
  'unmute',
]);

/** Whether the user may use this action on the member. */
export function canApplyTo(member: Member, action: ModerationAction): boolean {
  return canUseModerationAction(action) && (IGNORES_RANK.has(action) || canModerate(member));
}

/** Whether the user may ban the member from the room, with a normal ban or one that its server stores. */
export function canBan(member: Member): boolean {
  return canApplyTo(member, 'block_pc') || canApplyTo(member, 'band_pc');
}

/**
 * Users who may not start private conversations can still continue existing ones, unless private chat
 * is disabled for everybody.
 */
export function canOpenPrivateWith(member: Member, hasConversation: boolean): boolean {
  const { ownRank, settings } = model.room;
  if (member.nickname.trim() === '' || isOwn(member) || settings.privatePolicy === 'nobody') {
    return false;
  }
  return hasConversation || ownRank >= LOWEST_RANK[settings.privatePolicy];
}

export function canSendWarningTo(member: Member): boolean {
  const { ownRank, settings } = model.room;
  if (ownRank < ADMIN_RANK || isOwn(member)) return false;
  return !settings.warningsBlocked || canWarnWhenBlocked();
}

export function canWarnWhenBlocked(): boolean {
  const { ownRank } = model.room;
  const ownsRoom = ownAuthoritySource() === 'owner' && ownRank >= OWNER_RANK;
  return ownsRoom || (runsService() && ownRank >= 8);
}

/** Staff can see the locations and devices of members, and decide who may enter at the door. */
export function isStaff(): boolean {
  const { ownRank } = model.room;
  return ownRank >= ADMIN_RANK && ownRank <= OWNER_RANK;
}

/** Whether the user may speak, or join the queue for the mic. */
export function canRequestMic(): boolean {
  const { ownRank, settings } = model.room;
  const { talkPolicy } = settings;
  return ownRank >= OWNER_RANK || talkPolicy === 'fourSeats' || ownRank >= LOWEST_RANK[talkPolicy];
}

/** Whether the user may switch on a camera in the room. */
export function canShowCamera(): boolean {
  return allowsOwnRank(model.room.settings.cameraPolicy);
}

/** Whether the user may ask to watch cameras. The owner of the camera then decides. */
export function canWatchCameras(): boolean {
  return allowsOwnRank(model.room.settings.cameraViewPolicy);
}

function allowsOwnRank(policy: Policy): boolean {
  const { ownRank } = model.room;
  return ownRank >= OWNER_RANK || ownRank >= LOWEST_RANK[policy];
}

/** Whether the room allows this group of smiles, from 1 to 6. */
export function canUseSmileGroup(group: number): boolean {
  const { smilesAllowed, smileGroupsAllowed } = model.room.settings;
  // The last two groups share one setting.
  const setting = Math.min(group, smileGroupsAllowed.length) - 1;
  return smilesAllowed && smileGroupsAllowed[setting] === true;
}

/** Why the user may not send photos; "" if they may. Lower ranks also need a protected name. */
export function photoRefusalReason(): string {
  const { ownRank } = model.room;
  if (ownRank < 1 || ownRank > OWNER_RANK) return tr('photo_send_for_members');
  return ownRank >= 6 || ownLook().tier >= 1 ? '' : tr('photo_send_not_allowed');
}

export function canSendAnnouncement(): boolean {
  return hasAnyRight('announce');
}

/** Whether the menu of a chat line offers to send an announcement. */
export function canAnnounceFromLineMenu(): boolean {
  return model.room.ownRank >= ADMIN_RANK && hasRight('announce');
}

/** Whether the user may clear the public chat for everybody. */
export function canClearPublicChat(): boolean {
  const { ownRank } = model.room;
  return ownRank === OWNER_RANK || (ownRank >= ADMIN_RANK && hasRight('clearText'));
}

/** Whether the user can see announcements for admins. */
export function canReadAdminAnnouncements(): boolean {
  return model.room.ownRank >= ADMIN_RANK;
}

/** Whether the user may stop everybody from writing in an emergency. */
export function canLockWriting(): boolean {
  return model.room.ownRank >= OWNER_RANK && runsService();
}

const MANAGEMENT_RIGHTS = [
  'manageMembers',
  'manageAdmins',
  'manageSuperAdmins',
  'manageMasters',
] as const;

/** Which parts of the room's administration the user may open. */
export const canOpen = {
  staff: () => hasAnyRight('manageAccounts') && hasAnyRight(...MANAGEMENT_RIGHTS),
  settings: () =>
    model.room.ownRank >= OWNER_RANK ||
    FULL_AUTHORITY_SOURCES.has(ownAuthoritySource()) ||
    (model.room.ownRank >= ADMIN_RANK && hasRight('roomSettings')),
  bans: () => hasAnyRight('banDevice', 'unban'),
  entryLog: () => hasAnyRight('entryLog'),
  reports: () => hasAnyRight('adminReports'),
} as const;

/** Whether the user may open any part of the room's administration. */
export function canOpenAdministration(): boolean {
  return Object.values(canOpen).some((mayOpen) => mayOpen());
}

function isOwn({ nameId, nickname }: Member): boolean {
  return isOwnMember(nameId, nickname);
}
