import { flag, integer, oneOf, optional, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { banFromLog } from '../rooms/ban_from_log';
import {
  isMaster,
  isRightTicked,
  isServiceStaff,
  mayClearLogs,
  mayLiftBan,
  mayRead,
} from '../rooms/rights';
import { STAFF_ACTIONS } from '../rooms/staff_log';
import { forMember, type MemberCaller, type Operations, Reply } from './caller';

const LISTS = ['admins', 'blocks', 'logs', 'reports'] as const;

function readList(caller: MemberCaller, kind: (typeof LISTS)[number], from: number, to: number) {
  const { state, room, member } = caller;
  switch (kind) {
    case 'admins':
      return room.staff.toJSON().slice(from, to);
    case 'blocks': {
      const ofService = isServiceStaff(member.authority) ? state.bans.toJSON() : [];
      return [...room.bans.toJSON(), ...room.serverBans.toJSON(), ...ofService].slice(from, to);
    }
    case 'logs':
      return room.entryLog.latest(from, to);
    case 'reports':
      return room.staffLog.latest(from, to);
  }
}

/** The administration of a room by its staff: accounts, bans and logs. */
export const administration: Operations = {
  ROOM_ADMIN_DATA_GET: forMember(
    { kind: oneOf(...LISTS), page: integer(1, 100_000), pageSize: integer(1, 100) },
    (caller, { kind, page, pageSize }) => {
      if (!mayRead(caller.member.authority, kind)) throw new Refusal('FORBIDDEN');
      const from = (page - 1) * pageSize;
      // Reads one row more than requested, to find out whether there is another page.
      const rows = readList(caller, kind, from, from + pageSize + 1);
      const items = rows.slice(0, pageSize);
      const hasNext = rows.length > pageSize;
      return new Reply('ROOM_ADMIN_DATA_STATE', { kind, page, items, hasNext });
    },
  ),

  ROOM_ADMIN_MANAGE: forMember(
    {
      action: oneOf('add', 'update', 'delete'),
      roleCode: integer(1, 4),
      name: text(60),
      locked: flag,
      password: optional(text(200)),
      perms: optional(text(15)),
      adminId: optional(text(20)),
      masterColorCode: optional(oneOf('1', '2', '3', '4', '5')),
    },
    ({ room, member }, fields) => {
      const change = { ...fields, roleCode: room.staff.resolveRank(fields) };
      const mayAddMasters = !isMaster(member.authority) || room.settings.canMastersAddMasters;
      if (!mayAddMasters && room.staff.createsMaster(change)) throw new Refusal('FORBIDDEN');
      room.changeStaff(member, change);
      return {};
    },
  ),

  ROOM_UNBAN_ENTRY: forMember({ id: text(40) }, ({ state, room, member }, { id }) => {
    const { ban, bans } = state.findBan(room, id);
    const isOwn = ban.actorNameId === member.nameId;
    if (!isOwn && !mayLiftBan(member.authority, bans.scope)) {
      throw new Refusal('PERMISSION_UNBAN_REQUIRED');
    }
    bans.liftById(id);
    room.logStaffAction('blocks', member, STAFF_ACTIONS.unban, ban.nickname);
    return {};
  }),

  ROOM_ADMIN_LOG_ACTION: forMember(
    {
      action: oneOf('block_pc', 'block_ip'),
      name: text(60),
      ip: optional(text(100)),
      device: optional(text(100)),
    },
    ({ room, member }, fields) => {
      if (!isRightTicked(member.authority, 'banDevice')) {
        throw new Refusal('PERMISSION_BLOCK_DEVICE_REQUIRED');
      }
      banFromLog(room, member, fields);
      return {};
    },
  ),

  ROOM_LOG_CLEAR: forMember({ type: oneOf('logs', 'alogs') }, ({ room, member }, { type }) => {
    if (!mayClearLogs(member.authority)) throw new Refusal('FORBIDDEN');
    room.clearLog(type === 'logs' ? 'logs' : 'reports');
    return {};
  }),
};
