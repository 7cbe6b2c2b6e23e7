import { makeAutoObservable } from 'mobx';
import { type TranslationKey, tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { isRefusal } from '../../remote/failures';
import type { PersonIdentifiers } from '../../remote/operations';
import type { Outcome } from '../../remote/outcome';
import { entryOf, textOf } from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { readActor } from '../member_reader';
import { moderationConfirmations, moderationKey } from '../members/moderation';
import { appendRoomEvent } from '../non_message_lines';
import { sendRequest } from '../requests';
import type { MessageHandlers } from '../room_session';

/** The lists in a room's administration panel, by the names that requests use. */
export type AdministrationList = 'admins' | 'blocks' | 'logs' | 'reports';

/** The latest change to a room's administration data that the server has reported. */
class AdministrationChanges {
  /** Increases with every change, so that observers also notice a second change of the same kind. */
  revision = 0;
  /** What has changed. Usually the name of a list. */
  lastChange = '';

  constructor() {
    makeAutoObservable(this);
  }

  notify(kind: string): void {
    this.lastChange = kind;
    this.revision += 1;
  }
}

export const administrationChanges = new AdministrationChanges();

/** Translated by the app, since the server sends these messages in one language only. */
const WRITE_LOCK_TEXTS: Readonly<Record<string, TranslationKey>> = {
  owner_write_lock_on: 'owner_write_lock_enabled',
  owner_write_lock_off: 'owner_write_lock_disabled',
};

export const administrationHandlers: MessageHandlers = {
  ROOM_ADMIN_EVENT(data) {
    const kind = textOf(data.kind).toLowerCase();
    const action = textOf(data.action).toLowerCase();
    const textKey = entryOf(WRITE_LOCK_TEXTS, action);
    if (kind === 'owner_write_lock' || textKey) {
      moderationConfirmations.eventReceived(moderationKey(0, action));
      appendRoomEvent(textKey ? tr(textKey) : plainTextWithSmiles(textOf(data.message)), {
        actor: readActor(data),
      });
    }
    administrationChanges.notify(kind);
  },
};

/** Rejects if the reply has an unexpected name, since it then doesn't confirm the request. */
async function expectReply(op: string, request: Promise<Envelope>): Promise<Envelope> {
  const reply = await request;
  if (reply.op !== op && !isRefusal(reply)) throw new Error(`Expected ${op}, received ${reply.op}`);
  return reply;
}

/** Requests one page of a list. Page numbers start at 1, and a page has 20 to 100 entries. */
export function fetchAdministrationPage(
  kind: AdministrationList,
  page: number,
  pageSize: number,
): Promise<Outcome> {
  const request = { roomNo: model.room.number, kind, page, pageSize };
  return sendRequest((transport) =>
    expectReply('ROOM_ADMIN_DATA_STATE', transport.roomAdminDataGet(request)),
  );
}

export interface AccountChange {
  readonly action: 'add' | 'update' | 'delete';
  /** "" for a new account, which the server doesn't know yet. */
  readonly id: string;
  readonly name: string;
  /** From 1 (member) to 4 (master); 5 also means master. */
  readonly rank: number;
  /** "" leaves the password unchanged. */
  readonly password: string;
  /** The fifteen rights, each as "0" or "1"; "" leaves them unchanged. */
  readonly rights: string;
  readonly isLocked: boolean;
  readonly colorCode: string;
}

/** Adds, changes or deletes an account of the room's staff. */
export function changeStaffAccount(change: AccountChange): Promise<Outcome> {
  return sendRequest((transport) =>
    transport.roomAdminManage({
      roomNo: model.room.number,
      action: change.action,
      roleCode: change.rank,
      name: change.name,
      password: change.password,
      perms: change.rights,
      locked: change.isLocked,
      adminId: change.id,
      masterColorCode: change.colorCode,
    }),
  );
}

export function liftBan(
  ban: PersonIdentifiers & { readonly id: string; readonly scope: string },
): Promise<Outcome> {
  return sendRequest((transport) =>
    transport.roomUnbanEntry({ ...ban, roomNo: model.room.number }),
  );
}

/** Bans a visitor who is listed in the log, even if they have left the room. */
export function banFromLog(visitor: PersonIdentifiers, by: 'device' | 'address'): Promise<Outcome> {
  const action = by === 'device' ? 'block_pc' : 'block_ip';
  const ban = { ...visitor, action, roomNo: model.room.number } as const;
  return sendRequest((transport) =>
    expectReply('ROOM_ADMIN_LOG_ACTION_OK', transport.roomAdminLogAction(ban)),
  );
}

export function clearLog(list: 'logs' | 'reports'): Promise<Outcome> {
  const type = list === 'logs' ? 'logs' : 'alogs';
  return sendRequest((transport) => transport.roomLogClear({ roomNo: model.room.number, type }));
}
