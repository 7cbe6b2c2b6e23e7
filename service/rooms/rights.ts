import { Refusal } from '../protocol/refusal';
import type { RefusalCode } from '../protocol/refusal_text';
import type { BanScope } from './bans';

/** What a member may do in a room. `source` says where the authority comes from. */
export interface Authority {
  rank: number;
  source: 'guest' | 'member' | 'admin' | 'master' | 'owner' | 'color_server';
  /** One "0" or "1" for each right, in the order of `RIGHTS`. */
  rights: string;
  /** The id of the staff account that gives this authority, if any. */
  accountId?: string;
  /** The color of a master's name, if the owner has chosen one. */
  color?: string | undefined;
}

const RIGHTS = [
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
export type Right = (typeof RIGHTS)[number];

export const MEMBER_RANK = 1;
export const ADMIN_RANK = 2;
export const GENERAL_MASTER_RANK = 6;
export const OWNER_RANK = 10;

const NO_RIGHTS = '0000000000000000';
const ALL_RIGHTS = '1111111111111111';
const ADMIN_RIGHTS = '0111110000000000';
const SUPER_ADMIN_RIGHTS = '1111111100000010';

/** The default authority for a rank: 1 member, 2 admin, 3 super admin, 4 and 5 master, 10 owner. */
export function roomAuthority(rank: number): Authority {
  if (rank >= OWNER_RANK) return { rank, source: 'owner', rights: ALL_RIGHTS };
  if (rank >= 4) return { rank, source: 'master', rights: ALL_RIGHTS };
  if (rank === 3) return { rank, source: 'admin', rights: SUPER_ADMIN_RIGHTS };
  if (rank === 2) return { rank, source: 'admin', rights: ADMIN_RIGHTS };
  return { rank, source: rank === 1 ? 'member' : 'guest', rights: NO_RIGHTS };
}

/** Authority over the whole service, from rank 6 on. */
export const serviceAuthority = (rank: number): Authority => ({
  rank,
  source: 'color_server',
  rights: ALL_RIGHTS,
});

/** Whether the right is ticked, even if the member's rank is too low to use it. */
export function isRightTicked({ rank, rights }: Authority, right: Right): boolean {
  return rank >= 8 || rights[RIGHTS.indexOf(right)] === '1';
}

export function hasRight(authority: Authority, right: Right): boolean {
  return authority.rank >= ADMIN_RANK && isRightTicked(authority, right);
}

export const mayChangeSettings = (authority: Authority): boolean =>
  ['owner', 'master'].includes(authority.source) || hasRight(authority, 'roomSettings');

/** Whether the authority applies to the whole service, not just to one room. */
export const isServiceStaff = ({ source }: Authority) => source === 'color_server';

const hasServiceRank = (authority: Authority, wanted: number) =>
  isServiceStaff(authority) && authority.rank >= wanted;

export const mayBypassWarningBlock = (authority: Authority) =>
  hasServiceRank(authority, 8) || (authority.source === 'owner' && authority.rank >= OWNER_RANK);

interface Rule {
  allows: (authority: Authority) => boolean;
  refusal: RefusalCode;
}

const right = (name: Right, refusal: RefusalCode): Rule => ({
  allows: (authority) => hasRight(authority, name),
  refusal,
});
const micRule = right('clearText', 'PERMISSION_MIC_CONTROL_REQUIRED');
const turnRule = right('micTurn', 'PERMISSION_MIC_CONTROL_REQUIRED');
const talkTimeRule: Rule = {
  ...micRule,
  allows: (authority) => micRule.allows(authority) || turnRule.allows(authority),
};
const suspendRule = right('suspend', 'PERMISSION_MUTE_REQUIRED');
const unbanRule = right('unban', 'PERMISSION_UNBAN_REQUIRED');
const serverBanRule: Rule = {
  allows: ({ rank }) => rank >= 7,
  refusal: 'SERVER_BAN_REQUIRES_ROOT',
};
const serverUnbanRule: Rule = {
  allows: (authority) => mayLiftBan(authority, 'server'),
  refusal: 'SERVER_UNBAN_REQUIRES_RANK_6_OR_8',
};
const finalBanRule = (rank: number): Rule => ({
  allows: (authority) => hasServiceRank(authority, rank),
  refusal: 'FINAL_BAN_REQUIRES_RANK_8',
});
const writeLockRule: Rule = {
  allows: (authority) => hasServiceRank(authority, OWNER_RANK),
  refusal: 'FORBIDDEN',
};

const RULES = {
  kick: right('kick', 'PERMISSION_KICK_REQUIRED'),
  mute: suspendRule,
  unmute: suspendRule,
  ban: right('banDevice', 'PERMISSION_BLOCK_DEVICE_REQUIRED'),
  block_pc: right('banDevice', 'PERMISSION_BLOCK_DEVICE_REQUIRED'),
  block_ip: right('banDevice', 'PERMISSION_BLOCK_IP_REQUIRED'),
  unban: unbanRule,
  unblock_pc: unbanRule,
  unblock_ip: unbanRule,
  band_pc: serverBanRule,
  band_ip: serverBanRule,
  unband_pc: serverUnbanRule,
  unband_ip: serverUnbanRule,
  final_ban: finalBanRule(8),
  final_unban: finalBanRule(8),
  black_ban: finalBanRule(9),
  software_ban: finalBanRule(10),
  mic_time_reset: talkTimeRule,
  camera_disable: turnRule,
  mic_pull: micRule,
  mic_pull_all: micRule,
  mic_pull_all_except_me: micRule,
  mic_pull_all_but_selected: micRule,
  mic_give: micRule,
  mic_duplex: micRule,
  mic_time_unlimited: micRule,
  owner_write_lock_on: writeLockRule,
  owner_write_lock_off: writeLockRule,
} satisfies Record<string, Rule>;

export type ModerationAction = keyof typeof RULES;
export const MODERATION_ACTIONS = Object.keys(RULES) as ModerationAction[];

export function requireAction(authority: Authority, action: ModerationAction): void {
  if (authority.rank < ADMIN_RANK) throw new Refusal('MODERATOR_REQUIRED');
  const rule = RULES[action];
  if (!rule.allows(authority)) throw new Refusal(rule.refusal);
}

export const isMaster = ({ rank }: Authority) => rank === 4 || rank === 5;

/** Returns an error code if the target's rank isn't below the actor's, otherwise "". */
function protectionOf(target: Authority, actor: Authority): RefusalCode | '' {
  if (target.rank >= OWNER_RANK) return 'OWNER_PROTECTED';
  if (isMaster(actor) && isMaster(target)) return 'SAME_MASTER_TIER';
  return target.rank >= actor.rank ? 'TARGET_RANK_NOT_LOWER' : '';
}

export const isBelow = (target: Authority, actor: Authority) => !protectionOf(target, actor);

/** Throws if the target's rank is the same as the actor's or higher. Masters can't act on each other. */
export function requireLowerRank(actor: Authority, target: Authority): void {
  const protection = protectionOf(target, actor);
  if (protection) throw new Refusal(protection);
}

/** The right that is needed to change a staff account, by the account's rank, from member to master. */
const MANAGING_RIGHTS = [
  'manageMembers',
  'manageAdmins',
  'manageSuperAdmins',
  'manageMasters',
] as const satisfies Right[];

export function requireManageable(actor: Authority, rank: number): void {
  // Ranks 4 and 5 are both masters.
  const right = MANAGING_RIGHTS[Math.min(rank, MANAGING_RIGHTS.length) - 1];
  const mayManage = right && isRightTicked(actor, 'manageAccounts') && isRightTicked(actor, right);
  if (!mayManage) throw new Refusal('FORBIDDEN');
}

/** Throws if actors grant rights that they don't have. An account may keep its previous rights. */
export function requireGrantable(actor: Authority, rights: string, previousRights: string): void {
  const exceedsOwnRights = RIGHTS.some(
    (right, index) =>
      rights[index] === '1' && previousRights[index] !== '1' && !isRightTicked(actor, right),
  );
  if (exceedsOwnRights) throw new Refusal('FORBIDDEN');
}

/** Whether somebody with this authority may read a list in a room's administration panel. */
export function mayRead(
  authority: Authority,
  list: 'admins' | 'blocks' | 'logs' | 'reports',
): boolean {
  const hasAnyOf = (...rights: Right[]) => rights.some((right) => isRightTicked(authority, right));
  switch (list) {
    case 'admins':
      return isRightTicked(authority, 'manageAccounts') && hasAnyOf(...MANAGING_RIGHTS);
    case 'blocks':
      return hasAnyOf('banDevice', 'unban');
    case 'logs':
      return isRightTicked(authority, 'entryLog');
    case 'reports':
      return isRightTicked(authority, 'adminReports');
  }
}

export const mayClearLogs = ({ rank }: Authority) => [6, 8, 9, 10].includes(rank);

/**
 * Whether somebody with this authority may lift other moderators' bans. In the list of bans, moderators may
 * also lift their own without this right. Owning a room doesn't include the right to lift service-wide bans.
 */
export function mayLiftBan(authority: Authority, scope: BanScope): boolean {
  const { rank } = authority;
  if (scope === 'room') return rank >= 6 || isRightTicked(authority, 'unban');
  return [6, 8, 9, 10].includes(rank) && (scope === 'server' || isServiceStaff(authority));
}
