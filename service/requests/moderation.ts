/*
 * Carries out all actions of moderators, which arrive as the single operation ROOM_MOD. The
 * handler checks the right to the action, collects the details in one `Moderation` object and
 * passes it to the matching entry of `EFFECTS`. That entry finds the target and compares ranks
 * where this matters. Then the action is written to the staff log, if it has a code there, and
 * announced to the room. An effect that fails throws, so a refused action is neither logged nor
 * announced.
 */
import { integer, nameId, oneOf, optional, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import type { BanScope, Bans } from '../rooms/bans';
import type { Member } from '../rooms/member';
import { UNRESTRICTED } from '../rooms/restrictions';
import {
  isBelow,
  MODERATION_ACTIONS,
  type ModerationAction,
  requireAction,
  requireLowerRank,
} from '../rooms/rights';
import type { Room } from '../rooms/room';
import { STAFF_ACTIONS } from '../rooms/staff_log';
import type { ServiceState } from '../state/service_state';
import { forMember, type MemberCaller, type Operations } from './caller';

/**
 * Ten years of 365 days, the longest duration that a request can give.
 */
const MAX_SECONDS = 10 * 365 * 86_400;

/**
 * Everything that an effect may need. It is built once for each request, after the right to the
 * action has been checked.
 */
interface Moderation extends MemberCaller {
  action: ModerationAction;
  targetNameId: number;
  /**
   * Empty if the target isn't in the room and the request has no nickname either.
   */
  targetNickname: string;
  /**
   * In milliseconds since 1970, or infinity for a measure without an end.
   */
  until: number;
  reason: string;
}

/**
 * An effect returns nothing and reports a failure by throwing a `Refusal`.
 */
type Effect = (moderation: Moderation) => void;

/** For actions on a member of the room with a lower rank. */
const onTarget =
  (effect: (target: Member, moderation: Moderation) => void): Effect =>
  (moderation) => {
    const { room, member, targetNameId } = moderation;
    const target = room.find(targetNameId);
    // The check precedes the effect, so a target of the same or a higher rank remains untouched.
    requireLowerRank(member.authority, target.authority);
    effect(target, moderation);
  };

/**
 * For actions on any member, whatever their rank: the mic belongs to everybody, and
 * moderators may lift each other's restrictions.
 */
const onAnybody =
  (effect: (target: Member, moderation: Moderation) => void): Effect =>
  (moderation) =>
    effect(moderation.room.find(moderation.targetNameId), moderation);

/**
 * The bans of the service belong to the shared state and the other two are reached through the
 * room, which is why both are needed here.
 */
function bansOf(state: ServiceState, room: Room, scope: BanScope): Bans {
  return { room: room.bans, server: room.serverBans, service: state.bans }[scope];
}

/** People who wait at the door can be banned, too. */
const ban =
  (by: 'member' | 'device' | 'address', scope: BanScope, removal: string): Effect =>
  ({ state, room, member, targetNameId, until, reason }) => {
    const target = room.members.get(targetNameId) ?? room.door.find(targetNameId);
    requireLowerRank(member.authority, target.authority);
    const { nameId, nickname, origin } = target;
    // The ban has its own copy of the name and the origin, as it must work after the target has
    // left. `by` tells which of them counts.
    const ban = { by, nameId, nickname, origin, reason, until };
    // The ban is added before anybody is removed, so those who reconnect at once are already
    // refused.
    bansOf(state, room, scope).add(member, ban);
    const rooms = scope === 'service' ? state.rooms.values() : [room];
    // The authority of the moderator is passed on because people on the same device or at the same
    // address may outrank them, and those stay.
    for (const one of rooms) one.removeBanned(ban, member.authority, removal);
  };

/**
 * A banned person is usually not in the room, so the ban is searched by the ID and the nickname
 * from the request instead of a member.
 */
const unban =
  (by: 'member' | 'device' | 'address', scope: BanScope): Effect =>
  ({ state, room, targetNameId, targetNickname }) => {
    const isLifted = bansOf(state, room, scope).lift(by, targetNameId, targetNickname);
    if (!isLifted) throw new Refusal('BAN_NOT_FOUND');
  };

/**
 * The lock announces itself with its own event, so the handler of ROOM_MOD sends no second one.
 */
const writeLock =
  (locked: boolean): Effect =>
  ({ room, member, action }) => {
    room.writeLocked = locked;
    room.push('ROOM_ADMIN_EVENT', {
      kind: 'owner_write_lock',
      action,
      actorNickname: member.nickname,
      message: locked ? 'تم إيقاف الكتابة في الغرفة مؤقتاً' : 'تم السماح بالكتابة في الغرفة',
    });
  };

/**
 * The type demands an entry for each action, so a new action without an effect doesn't compile.
 * `onTarget` and `ban` compare ranks; an effect with `onAnybody` has to do so itself if it
 * matters.
 */
const EFFECTS: Record<ModerationAction, Effect> = {
  kick: onTarget((target, { room }) => room.remove(target, 'kicked')),
  mute: onTarget((target, { room, until }) => room.restrict(target, { mutedUntil: until })),
  unmute: onAnybody((target, { room, member }) => {
    // Moderators can't lift their own restrictions. The check is needed here because `onAnybody`
    // accepts the caller as a target.
    if (target === member) throw new Refusal('TARGET_RANK_NOT_LOWER');
    // This ends a mute and a camera ban together.
    room.restrict(target, UNRESTRICTED);
  }),
  ban: ban('member', 'room', 'banned'),
  block_pc: ban('device', 'room', 'block_pc'),
  block_ip: ban('address', 'room', 'block_ip'),
  band_pc: ban('device', 'server', 'band_pc'),
  band_ip: ban('address', 'server', 'band_ip'),
  final_ban: ban('member', 'service', 'final_ban'),
  black_ban: ban('member', 'service', 'banned'),
  software_ban: ban('member', 'service', 'banned'),
  unban: unban('member', 'room'),
  unblock_pc: unban('device', 'room'),
  unblock_ip: unban('address', 'room'),
  unband_pc: unban('device', 'server'),
  unband_ip: unban('address', 'server'),
  final_unban: unban('member', 'service'),
  // For members of the same or a higher rank, the camera is only
  // stopped: they can switch it on again immediately.
  camera_disable: onAnybody((target, { room, member, until }) => {
    // `isBelow` only answers the question, while `requireLowerRank` would refuse the whole action.
    if (isBelow(target.authority, member.authority)) {
      room.restrict(target, { cameraOffUntil: until });
    } else room.stopCamera(target);
  }),
  mic_pull: onAnybody((target, { room }) => {
    // If the target had no mic to lose, the moderator gets an error, and the room sees no event.
    if (!room.mic.leave(target)) throw new Refusal('NOT_ON_MIC');
  }),
  mic_pull_all: ({ room }) => room.mic.clear(),
  // The member given to `clear` keeps the mic, or gets it if they were still waiting. Without one,
  // as above, nobody keeps it.
  mic_pull_all_except_me: ({ room, member }) => room.mic.clear(member),
  mic_pull_all_but_selected: onAnybody((target, { room }) => room.mic.clear(target)),
  mic_give: onAnybody((target, { room }) => room.mic.give(target)),
  mic_duplex: onAnybody((target, { room }) => room.mic.share(target)),
  mic_time_reset: onAnybody((target, { room }) => room.mic.renew(target, false)),
  mic_time_unlimited: onAnybody((target, { room }) => room.mic.renew(target, true)),
  owner_write_lock_on: writeLock(true),
  owner_write_lock_off: writeLock(false),
};

/** The code of each action in the staff log. Mic actions are not logged. */
const LOGGED_ACTIONS: Partial<Record<ModerationAction, string>> = {
  kick: 'kick',
  mute: STAFF_ACTIONS.mute,
  camera_disable: STAFF_ACTIONS.mute,
  unmute: STAFF_ACTIONS.unmute,
  ban: STAFF_ACTIONS.ban,
  block_pc: STAFF_ACTIONS.ban,
  block_ip: STAFF_ACTIONS.ban,
  band_pc: STAFF_ACTIONS.ban,
  band_ip: STAFF_ACTIONS.ban,
  final_ban: STAFF_ACTIONS.ban,
  black_ban: STAFF_ACTIONS.ban,
  software_ban: STAFF_ACTIONS.ban,
  unban: STAFF_ACTIONS.unban,
  unblock_pc: STAFF_ACTIONS.unban,
  unblock_ip: STAFF_ACTIONS.unban,
  unband_pc: STAFF_ACTIONS.unban,
  unband_ip: STAFF_ACTIONS.unban,
  final_unban: STAFF_ACTIONS.unban,
};

export const moderation: Operations = {
  ROOM_MOD: forMember(
    {
      action: oneOf(...MODERATION_ACTIONS),
      targetNameId: nameId,
      targetNickname: optional(text(60)),
      durationSec: optional(integer(0, MAX_SECONDS)),
      reason: optional(text(500)),
    },
    (caller, { action, targetNameId, targetNickname, durationSec, reason = '' }) => {
      const { room, member } = caller;
      // This comes before any lookup, so callers without the right learn nothing about the target.
      requireAction(member.authority, action);
      // The nickname is read before the effect runs, because a kick or a ban takes the target out
      // of the room. For somebody who isn't in it, the nickname from the request is used.
      const nickname = room.members.get(targetNameId)?.nickname ?? targetNickname ?? '';
      // A duration of 60 ends 60,000 ms from now. A missing duration and 0 both mean that there is
      // no end.
      const until = durationSec ? Date.now() + durationSec * 1000 : Number.POSITIVE_INFINITY;
      EFFECTS[action]({ ...caller, action, targetNameId, targetNickname: nickname, until, reason });
      // Write locks have already sent their own event and are not logged.
      if (action.startsWith('owner_write_lock')) return {};
      const loggedAction = LOGGED_ACTIONS[action];
      if (loggedAction) {
        // Bans and their removal go to the log as 'blocks'; kicks, mutes and camera bans go there
        // as 'reports'.
        const isBanChange =
          loggedAction === STAFF_ACTIONS.ban || loggedAction === STAFF_ACTIONS.unban;
        room.logStaffAction(
          isBanChange ? 'blocks' : 'reports',
          member,
          loggedAction,
          nickname,
          reason,
        );
      }
      // When everybody else loses the mic, clients expect the member who keeps it as the target.
      const isExceptMe = action === 'mic_pull_all_except_me';
      room.push('ROOM_MOD_EVENT', {
        action,
        targetNameId: isExceptMe ? member.nameId : targetNameId,
        targetNickname: isExceptMe ? member.nickname : nickname,
        actorNickname: member.nickname,
      });
      return {};
    },
  ),
};
