/*
 * Turns a visit in the entry log into a ban without end. The visit supplies the rank, name id and
 * origin, so the address and device in the request serve only to find it.
 */
import { Refusal } from '../protocol/refusal';
import { requireLowerRank, roomAuthority } from './rights';
import type { Room } from './room';
import { type Actor, STAFF_ACTIONS } from './staff_log';

interface BanRequest {
  readonly action: 'block_pc' | 'block_ip';
  readonly name: string;
  readonly ip?: string | undefined;
  readonly device?: string | undefined;
}

/** Bans somebody who appears in the entry log, whether they are still in the room or not. */
export function banFromLog(
  room: Room,
  actor: Actor,
  { action, name, ip = '', device = '' }: BanRequest,
): void {
  const visit = room.entryLog.find(name, ip, device);
  if (!visit) throw new Refusal('USER_NOT_FOUND');
  // The rank comes from the logged visit, since the person may have left the room.
  requireLowerRank(actor.authority, roomAuthority(visit.rank));
  const ban = {
    by: action === 'block_ip' ? ('address' as const) : ('device' as const),
    nameId: visit.nameId,
    nickname: visit.nickname,
    origin: visit.origin,
  };
  // An infinite end never counts as expired, so the ban holds until somebody lifts it.
  room.bans.add(actor, { ...ban, reason: '', until: Number.POSITIVE_INFINITY });
  room.removeBanned(ban, actor.authority, action);
  room.logStaffAction('blocks', actor, STAFF_ACTIONS.ban, name);
}
