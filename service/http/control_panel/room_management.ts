/*
 * Lets the owner of a room inspect and change it over HTTP. Each handler first obtains the room
 * through requireOwnedRoom or requireActiveRoom, then calls the room's own methods, with OWNER as
 * the actor where one is needed. Service-wide bans live outside the room in the shared state, and
 * mayLiftServiceBan decides both which of them are shown and which can be lifted, so the two
 * always agree.
 */
import { flag, integer, nameId, oneOf, optional, text } from '../../protocol/fields';
import { Refusal } from '../../protocol/refusal';
import { banFromLog } from '../../rooms/ban_from_log';
import type { Ban } from '../../rooms/bans';
import type { Member } from '../../rooms/member';
import { UNRESTRICTED } from '../../rooms/restrictions';
import {
  isServiceStaff,
  mayLiftBan,
  OWNER_RANK,
  roomAuthority,
  serviceAuthority,
} from '../../rooms/rights';
import type { Room } from '../../rooms/room';
import { sectionOf } from '../../rooms/settings';
import { STAFF_ACTIONS } from '../../rooms/staff_log';
import { type Account, managesRoom } from '../../state/accounts';
import type { ServiceState } from '../../state/service_state';
import type { ControlPanel, Owner } from './panel';

const roomId = text(20);
/**
 * Limits each of the two logs in the description of a room.
 */
const MAX_ROWS = 1000;

/**
 * The actor for everything done here, since the owner needn't be a member of the room. Its
 * authority is that of an owner of a room, not of service staff.
 */
const OWNER = {
  // Shown to the room's members in place of the owner's name.
  nickname: 'مالك الغرفة',
  nameId: 0,
  origin: { address: '', device: '' },
  authority: roomAuthority(OWNER_RANK),
};

/** The management of a room by its owner, without entering it. */
export function serveRoomManagement(panel: ControlPanel): void {
  const { state } = panel;

  panel.forOwner('GET', '/rooms/:roomId/management', { roomId }, (owner) => ({
    data: describe(requireOwnedRoom(owner), owner.account, state),
  }));

  panel.forOwner(
    'PATCH',
    '/rooms/:roomId/master',
    { roomId, masterPassword: optional(text(20)), masterCode: optional(text(20)) },
    (owner) => {
      const { passwords } = requireActiveRoom(owner);
      const { masterPassword, masterCode } = owner.fields;
      // A request changes one of the two secrets. A master password needs six digits and takes
      // precedence, so a code of four digits sent along with it is ignored. If both are absent,
      // the test for a code fails and the request is refused.
      const isValid = masterPassword
        ? /^\d{6}$/.test(masterPassword)
        : /^\d{4}$/.test(masterCode ?? '');
      if (!isValid) throw new Refusal('BAD_INPUT');
      passwords.set(masterPassword ? 'master' : 'code', masterPassword ?? masterCode ?? '');
      return undefined;
    },
  );

  panel.forOwner('PATCH', '/rooms/:roomId/settings', { roomId }, (owner) => {
    const room = requireActiveRoom(owner);
    // Settings are sent as a single pair such as `{ talk_setting: '4' }`, and only the first entry
    // is used. The key varies, so it is read from the body and not declared as a field. The
    // default lets an empty body be destructured.
    const [[key, value] = ['', '']] = Object.entries(owner.request.body as object);
    // The section is found from the key alone. It determines where the change is made and also
    // which action appears in the staff log.
    const section = sectionOf(key);
    if (!section) throw new Refusal('BAD_INPUT');
    room.changeSettings(section, { [key]: value });
    room.logStaffAction('reports', OWNER, STAFF_ACTIONS[section]);
    return undefined;
  });

  panel.forOwner(
    'POST',
    '/rooms/:roomId/admins/manage',
    {
      roomId,
      action: oneOf('add', 'update', 'delete'),
      id: optional(text(20)),
      name: text(60),
      password: optional(text(200)),
      type: optional(integer(1, 5)),
      perms: optional(text(15)),
      locked: optional(flag),
    },
    (owner) => {
      const room = requireActiveRoom(owner);
      // An omitted type counts as 1 and an omitted `locked` as false, for updates as well as for
      // additions.
      const { action, id: adminId, name, password, type = 1, perms, locked = false } = owner.fields;
      const account = { adminId, name, password, perms, locked, roleCode: type };
      room.changeStaff(OWNER, { action, ...account });
      return undefined;
    },
  );

  panel.forOwner(
    'POST',
    '/rooms/:roomId/logs/block',
    {
      roomId,
      kind: oneOf('block_pc', 'block_ip'),
      name: text(60),
      ip: optional(text(100)),
      device: optional(text(100)),
    },
    (owner) => {
      const room = requireActiveRoom(owner);
      const { kind: action, name, ip, device } = owner.fields;
      // Works from the recorded name, address and device, so it doesn't need the id of a member
      // who is present.
      banFromLog(room, OWNER, { action, name, ip, device });
      return undefined;
    },
  );

  panel.forOwner('DELETE', '/rooms/:roomId/logs', { roomId }, (owner) => {
    const room = requireActiveRoom(owner);
    const { kind } = owner.request.query as { kind?: string };
    if (kind !== 'entry' && kind !== 'admin') throw new Refusal('BAD_INPUT');
    // The API and the room use different names: `entry` clears `logs`, and `admin` clears
    // `reports`.
    room.clearLog(kind === 'entry' ? 'logs' : 'reports');
    return undefined;
  });

  panel.forOwner('POST', '/rooms/:roomId/bans/unban', { roomId, id: text(40) }, (owner) => {
    const room = requireActiveRoom(owner);
    // Also returns the list that holds the ban. Comparing it with the service-wide list tells the
    // two kinds apart, and the ban is then lifted from the list in which it was found.
    const { ban, bans } = state.findBan(room, owner.fields.id);
    const isHidden = bans === state.bans && !mayLiftServiceBan(owner.account, ban, state);
    // Uses the code for an unknown ban, so that owners don't learn of service-wide bans that they
    // can't see.
    if (isHidden) throw new Refusal('BAN_NOT_FOUND');
    bans.liftById(ban.id);
    room.logStaffAction('blocks', OWNER, STAFF_ACTIONS.unban, ban.nickname);
    return undefined;
  });

  panel.forOwner(
    'POST',
    '/rooms/:roomId/moderate',
    { roomId, action: oneOf('kick', 'ban', 'mute', 'unmute'), nameId },
    (owner) => {
      const room = requireActiveRoom(owner);
      const { action } = owner.fields;
      const target = room.find(owner.fields.nameId);
      // Has to come before the action, which takes effect immediately.
      if (isServiceStaff(target.authority)) throw new Refusal('GLOBAL_AUTHORITY_PROTECTED');
      MODERATION[action](room, target);
      // Read from the member object instead of being looked up again, because a kick or a ban has
      // already removed the target from the room.
      const { nameId: targetNameId, nickname: targetNickname } = target;
      room.push('ROOM_MOD_EVENT', {
        action,
        targetNameId,
        targetNickname,
        actorNickname: OWNER.nickname,
      });
      // A ban is logged under `blocks` and the other actions under `reports`. A kick is logged
      // with its own name; the others are translated through STAFF_ACTIONS.
      room.logStaffAction(
        action === 'ban' ? 'blocks' : 'reports',
        OWNER,
        action === 'kick' ? action : STAFF_ACTIONS[action],
        target.nickname,
      );
      return undefined;
    },
  );

  // The account's map decides ownership. A room of someone else gives the same error as one that
  // doesn't exist, and the state isn't asked for it.
  function requireOwnedRoom({ account, fields }: Owner<{ roomId: typeof roomId }>): Room {
    if (!account.rooms.has(fields.roomId)) throw new Refusal('ROOM_NOT_FOUND');
    return state.room(fields.roomId);
  }

  /** Returns the owner's room. Throws if it has expired, since an expired room can only be viewed. */
  function requireActiveRoom(owner: Owner<{ roomId: typeof roomId }>): Room {
    // Ownership is checked first, so strangers get ROOM_NOT_FOUND and don't learn that a room has
    // expired.
    const room = requireOwnedRoom(owner);
    if (!managesRoom(owner.account, room.number)) throw new Refusal('SERVICE_EXPIRED');
    return room;
  }
}

/**
 * Bans and mutes imposed here last until someone lifts them.
 */
const NO_END = Number.POSITIVE_INFINITY;

/**
 * The keys are the actions that the request accepts, so a new action needs an entry both here and
 * in the field's `oneOf`.
 */
const MODERATION = {
  kick: (room: Room, target: Member) => room.remove(target, 'kicked'),
  ban(room: Room, target: Member) {
    const { nameId, nickname, origin } = target;
    const ban = { by: 'member', nameId, nickname, origin, reason: '', until: NO_END } as const;
    room.bans.add(OWNER, ban);
    // Removes the target separately, since bans don't apply to members with the rank of an owner.
    room.remove(target, 'banned');
    // Removes the others to whom the ban applies, such as further names on the target's device, as
    // far as the owner's authority reaches.
    room.removeBanned(ban, OWNER.authority, 'banned');
  },
  mute: (room: Room, target: Member) => room.restrict(target, { mutedUntil: NO_END }),
  unmute: (room: Room, target: Member) => room.restrict(target, UNRESTRICTED),
};

/**
 * Whether the account may lift a service-wide ban. Owning a room is not enough: one of the account's names
 * must have made the ban, or have the rank to lift it.
 */
function mayLiftServiceBan(
  { names }: Account,
  { actorNameId }: Readonly<Ban>,
  state: ServiceState,
): boolean {
  // One name with a sufficient rank is enough. A name that is missing from the state counts as
  // rank 0.
  const ranks = [...names.keys()].map((nameId) => state.names.get(nameId)?.serviceRank ?? 0);
  return (
    names.has(actorNameId) || ranks.some((rank) => mayLiftBan(serviceAuthority(rank), 'service'))
  );
}

/**
 * Builds the view of a room for its owner. Passwords are reduced to whether they are set, so the
 * values never leave the service this way. `serverBans` joins the room's own list with the
 * service-wide bans that this account may lift. For members who are present, `protected` marks
 * those whom the moderation request refuses, and `roomOwner` leaves out service staff even if they
 * have the rank of an owner.
 */
function describe(room: Room, account: Account, state: ServiceState): object {
  const { nameAr } = room.init;
  return {
    room: {
      name: nameAr,
      number: room.number,
      dateEnd: account.rooms.get(room.number),
      masterPasswordSet: room.passwords.has('master'),
      masterCodeSet: room.passwords.has('code'),
      settings: room.settings,
    },
    admins: room.staff,
    logs: room.entryLog.latest(0, MAX_ROWS),
    adminLogs: room.staffLog.latest(0, MAX_ROWS),
    bans: room.bans,
    serverBans: [
      ...room.serverBans.toJSON(),
      ...state.bans.rowsWhere((ban) => mayLiftServiceBan(account, ban, state)),
    ],
    online: [...room.members.values()].map((member) => ({
      ...member.toJSON(),
      roomOwner: member.rank === OWNER_RANK && !isServiceStaff(member.authority),
      mic: room.mic.positionOf(member),
      protected: isServiceStaff(member.authority),
    })),
  };
}
