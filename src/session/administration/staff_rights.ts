import { OWNER_RANK } from '../../model/members';
import { model } from '../../model/model';
import { hasAnyRight, hasRight, RIGHT_NAMES, type Right } from '../members/rights';
import { ownAuthoritySource } from '../own_member';

// These functions decide what the administration panel offers the user. The server checks every request again.

const MANAGE_RIGHTS: readonly (Right | undefined)[] = [
  undefined,
  'manageMembers',
  'manageAdmins',
  'manageSuperAdmins',
  'manageMasters',
];

/** Whether the user can add, change and delete accounts of this rank, from 1 to 4. */
export function canManageRank(rank: number): boolean {
  const right = MANAGE_RIGHTS[rank];
  if (!right) return false;
  return model.room.ownRank >= OWNER_RANK || (hasRight('manageAccounts') && hasRight(right));
}

/** How many rights each rank can have. These are always the first ones in `RIGHT_NAMES`. */
const RIGHT_COUNT_BY_RANK = [0, 0, 6, 8, RIGHT_NAMES.length, RIGHT_NAMES.length];

/** Whether an account of this rank can have the right with this index. */
export const canRankHaveRight = (index: number, rank: number): boolean =>
  index < (RIGHT_COUNT_BY_RANK[rank] ?? 0);

/** Whether the user can give the right with this index to an account of this rank. */
export function canGrantRight(index: number, rank: number): boolean {
  const right = RIGHT_NAMES[index];
  if (!right || !canRankHaveRight(index, rank) || !canManageRank(rank)) return false;
  return hasAnyRight(right);
}

/** Whether the user sees the server's bans in the room's ban list, too. */
export function canSeeServerBans(): boolean {
  return ['owner', 'color_server'].includes(ownAuthoritySource());
}

/** Whether the user can lift bans by other moderators. They can always lift their own. */
export function canLiftBans({ atServer }: { readonly atServer: boolean }): boolean {
  const { ownRank } = model.room;
  if (atServer) return [6, 8, 9, 10].includes(ownRank);
  return (ownRank >= 6 && ownRank <= OWNER_RANK) || hasRight('unban');
}

export function canBanFromLog(): boolean {
  return hasAnyRight('banDevice');
}

export function canClearLogs(): boolean {
  return [6, 8, 9, 10].includes(model.room.ownRank);
}
