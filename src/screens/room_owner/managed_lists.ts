import { reaction } from 'mobx';
import { lookOf, UNKNOWN_LOOK } from '../../model/look';
import { isRegistered } from '../../model/name_ids';
import { asNickname, isSameNick, type Nickname, normNick } from '../../model/nicknames';
import type { Outcome } from '../../remote/outcome';
import { readMember, readPerson } from '../../session/member_reader';
import { decodeNickname } from '../../text/decode_nickname';
import { integerOf, type JsonObject, objectOf, textOf } from '../../text/lenient_json';
import { accountKey, holderKey, parseAdmin, staffLabel } from '../administration/admins/admin';
import type { AdminSource } from '../administration/admins/room_admins';
import { banFacts, banKey, bannedKey, parseBan } from '../administration/bans/ban';
import type { BanSource } from '../administration/bans/room_bans';
import type { EntryLogSource } from '../administration/entry_log/room_entry_log';
import { parseVisit, visitSearchText } from '../administration/entry_log/visit';
import type { EntryList, EntrySource } from '../administration/paged_list/entry_list';
import { parseReport, reportFacts } from '../administration/reports/admin_report';
import type { PersonLook } from '../administration/reports/person';
import type { AdminReportSource } from '../administration/reports/room_admin_reports';
import { countryName } from '../shared/country_flag';
import type { ManagedRoom } from './managed_room';

// The lists of the administration screen, for owners who manage their room without being in it.

/** The original data that the server sent for each entry. Requests must send some of its fields back unchanged. */
const originalRows = new WeakMap<object, JsonObject>();

function originalFields(entry: object | undefined, ...keys: readonly string[]): JsonObject {
  // An entry that the user has just changed has no data from the server yet.
  const row = entry && (originalRows.get(entry) ?? objectOf(entry));
  return Object.fromEntries(keys.map((key) => [key, row?.[key] ?? null]));
}

function managedSource<Entry extends object>(
  room: ManagedRoom,
  keys: readonly string[],
  parse: (data: JsonObject, key: string) => Entry | null,
  searchText: (entry: Entry) => string,
): EntrySource<Entry> {
  return {
    kind: `managed ${keys}`,
    roomNumber: () => room.number,
    searchText,
    async read() {
      // Wait for the reload, because the current rows may be older than the last change.
      await room.whenReloaded();
      const entries = keys.flatMap((key) =>
        room.rows(key).flatMap((row) => {
          const entry = parse(row, key);
          if (entry) originalRows.set(entry, row);
          return entry ?? [];
        }),
      );
      return { entries, hasNext: false };
    },
    reload: async () => ((await room.refresh()) ? '' : room.failure),
    onChange: (listener) => reaction(() => room.record, listener),
  };
}

/** The text that the server sent; "" if it is only a code. */
const readableText = (value: unknown) =>
  textOf(value).replace(/^(\d+|(block|band)_(ip|id|pc))$/i, '');

const valuesOf = (facts: readonly (readonly [string, string])[]) =>
  facts.map(([, value]) => value).join('\n');

const STAFF_RANKS = [1, 2, 3, 4, 5];

export function managedStaff(room: ManagedRoom): AdminSource {
  return {
    ...managedSource(
      room,
      ['admins'],
      (data) => parseAdmin(data, STAFF_RANKS.length),
      ({ name, rank }) => `${name}\n${staffLabel(rank)}`,
    ),
    person: holderKey,
    identity: accountKey,
    texts: {
      none: 'owner_no_staff',
      edit: 'owner_edit_admin',
      delete: 'owner_delete_admin',
      deleteQuestion: 'owner_delete_admin_question',
      added: 'owner_admin_added',
      changed: 'owner_admin_changed',
      deleted: 'owner_admin_deleted',
      name: 'fact_name',
      newPassword: 'owner_admin_password',
      rank: 'owner_admin_rank',
      lock: 'owner_admin_lock',
    },
    ranks: STAFF_RANKS,
    canManage: () => true,
    canGrant: () => true,
    ranksHaveRights: false,
    presentMembers: () => room.rows('online').map(parsePresentMember),
    hasColors: false,
    change: ({ action, name, rank, password, rights, isLocked }, admin) => {
      const perms = rights || undefined;
      const account = { name, password, type: rank, perms, locked: isLocked };
      const changes = {
        add: { action, ...account },
        update: { action, ...originalFields(admin, 'id'), ...account },
        delete: { action, ...originalFields(admin, 'id', 'name') },
      };
      return room.send('postJson', '/admins/manage', changes[action]);
    },
  };
}

export function managedBans(room: ManagedRoom): BanSource {
  return {
    ...managedSource(
      room,
      ['bans', 'serverBans'],
      (data, key) => {
        const ban = parseBan(data);
        const shownName = ban.shownName || asNickname(ban.ip || ban.device);
        const isAtServer = key === 'serverBans';
        return { ...ban, shownName, isAtServer, label: readableText(data.scope) };
      },
      (ban) => valuesOf(banFacts(ban)),
    ),
    person: bannedKey,
    identity: banKey,
    texts: {
      none: 'owner_no_bans',
      noneNote: 'owner_no_server_bans',
      lifted: 'owner_ban_lifted',
      liftQuestion: 'owner_lift_question',
      note: 'owner_bans_note',
    },
    groups: [
      { title: 'owner_room_bans', none: 'owner_no_bans', has: (ban) => !ban.isAtServer },
      { title: 'owner_server_bans', none: 'owner_no_server_bans', has: (ban) => ban.isAtServer },
    ],
    canLift: () => true,
    lift: (ban) =>
      room.send(
        'postJson',
        '/bans/unban',
        originalFields(ban, 'id', 'scope', 'name', 'ip', 'device', 'cpu'),
      ),
  };
}

/**
 * Returns a function that checks whether somebody with this name has been banned since. Bans of other people don't
 * count.
 */
function detectNewBan(room: ManagedRoom, name: Nickname): () => boolean {
  const count = () =>
    room.rows('bans').filter((ban) => isSameNick(decodeNickname(ban.name), name)).length;
  const before = count();
  return () => count() > before;
}

export function managedEntryLog(room: ManagedRoom): EntryLogSource {
  return {
    ...managedSource(
      room,
      ['logs'],
      (data) => {
        const isInside = data.open === true || ['', '0'].includes(textOf(data.outDate));
        const type = data.rank ?? data.type;
        const visit = parseVisit({ ...data, open: isInside, type });
        return { ...visit, isProtected: data.protected === true };
      },
      visitSearchText,
    ),
    groups: [{ title: 'owner_entry_log' }],
    texts: {
      title: 'owner_entry_log',
      log: 'owner_entry_log',
      none: 'owner_no_visits',
      clear: 'owner_clear_visits',
      clearTitle: 'owner_clear_visits_title',
      clearQuestion: 'owner_clear_visits_question',
      cleared: 'owner_visits_cleared',
      banned: 'owner_banned',
      banQuestion: 'owner_ban_question',
      whyProtected: 'owner_visitor_protected',
      rank: 'owner_rank',
    },
    // Always allowed, because the server may know more about the device than it sends.
    canBan: () => true,
    ban(visit, by) {
      const kind = by === 'device' ? 'block_pc' : 'block_ip';
      const ban = { kind, ...originalFields(visit, 'name', 'ip', 'device', 'cpu', 'country') };
      return room.send('postJson', '/logs/block', ban, {
        isDone: detectNewBan(room, visit.shownName),
      });
    },
    canClear: () => true,
    clear: () => room.send('deleteJson', '/logs?kind=entry', null),
  };
}

export function managedReports(room: ManagedRoom): AdminReportSource {
  return {
    ...managedSource(
      room,
      ['adminLogs'],
      (data) => {
        const report = parseReport(data);
        return { ...report, label: readableText(report.action) || report.label };
      },
      (report) => valuesOf(reportFacts(report)),
    ),
    groups: [{ title: 'owner_reports' }],
    texts: {
      title: 'owner_reports',
      log: 'owner_reports',
      none: 'owner_no_reports',
      clear: 'owner_clear_reports',
      clearTitle: 'owner_clear_reports_title',
      clearQuestion: 'owner_clear_reports_question',
      cleared: 'owner_reports_cleared',
    },
    lookOf: (name) => lookByName(room, name),
    canClear: () => true,
    clear: () => room.send('deleteJson', '/logs?kind=admin', null),
  };
}

/** Somebody who is in the room now. */
export interface PresentMember extends PersonLook {
  /** 0 if the server doesn't know who the person is. */
  readonly nameId: number;
  readonly nickname: Nickname;
  readonly isOwner: boolean;
  /**
   * 1 or -1 if the member has the mic, 0 if they are neither at the mic nor in the queue, otherwise their place in
   * the queue.
   */
  readonly mic: number;
  readonly isCameraOn: boolean;
  /** Whether a moderator has blocked the member's messages. */
  readonly isMuted: boolean;
  /** Whether the owner can't moderate this person, because they run the service. */
  readonly isProtected: boolean;
}

export function managedMembers(room: ManagedRoom): EntrySource<PresentMember> {
  return {
    ...managedSource(room, ['online'], parsePresentMember, ({ nickname, country }) =>
      [nickname, country].join('\n'),
    ),
    groups: [{ title: 'owner_present_now' }],
    // A guest may have the same nickname as a registered person.
    person: ({ nameId, nickname }) => `${isRegistered(nameId)} ${normNick(nickname)}`,
    identity: ({ nameId, nickname }) => `${nameId} ${normNick(nickname)}`,
  };
}

function parsePresentMember(data: JsonObject): PresentMember {
  const nameId = integerOf(data.nameId);
  return {
    nameId,
    nickname: decodeNickname(data.nickname, nameId) || asNickname(`#${nameId}`),
    ...readLook(data),
    isOwner: data.roomOwner === true,
    mic: integerOf(data.mic),
    isCameraOn: data.cameraOn === true,
    isMuted: readMember(data).textMuted ?? false,
    isProtected: data.protected === true,
  };
}

function readLook(data: JsonObject): PersonLook {
  const countryCode = textOf(data.countryCode).toUpperCase();
  const countries = [data.country, data.countryAr, data.countryEn].map(textOf);
  return {
    ...lookOf({ ...UNKNOWN_LOOK, avatarIcon: '' }, readMember(data)),
    country: countryName(countryCode, ...countries),
    countryCode,
  };
}

/**
 * Finds out what a person in a report looks like. Because reports contain only names, this works only if the
 * person is in the room or in its entry log.
 */
function lookByName(room: ManagedRoom, name: Nickname): PersonLook | undefined {
  const row =
    room.rows('online').find((one) => isSameNick(readPerson(one).nickname, name)) ??
    room.rows('logs').find((visit) => isSameNick(decodeNickname(visit.name), name));
  return row && readLook(row);
}

export type Moderation = 'kick' | 'ban' | 'mute' | 'unmute';

export function moderate(
  room: ManagedRoom,
  list: EntryList<PresentMember>,
  member: PresentMember,
  action: Moderation,
): Promise<Outcome> {
  return list.change(member, async (now) => {
    const person = originalFields(now, 'nameId', 'nickname');
    const body = { action, ...person, minutes: 0, reason: 'room_owner_panel' };
    const isDone = action === 'ban' ? detectNewBan(room, now.nickname) : undefined;
    const request = room.send('postJson', '/moderate', body, { isDone });
    // If the person has left the room in the meantime, a kick counts as successful, but a ban doesn't.
    const isRemoved = action === 'kick' || (action === 'ban' && (await request).status === 'done');
    return isRemoved ? list.delete([now], request) : request;
  });
}
