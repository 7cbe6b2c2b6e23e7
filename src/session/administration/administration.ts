import { makeAutoObservable } from 'mobx';
import { type TranslationKey, tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { Envelope } from '../../remote/envelope';
import { isRefusal } from '../../remote/failures';
import { nonBlank } from '../../remote/operations';
import type { Outcome } from '../../remote/outcome';
import { type Data, textOf } from '../../text/lenient';
import { plainTextWithSmiles } from '../../text/plain_text';
import { measures } from '../members/moderation';
import { ask } from '../requests';
import type { MessageHandlers } from '../room_session';
import { appendSystemLine } from '../system_lines';

/** The lists of a room's panel, named as they travel. */
export type AdministrationList = 'admins' | 'blocks' | 'logs' | 'reports';

/** What the server last said to have changed in the panels of the rooms. */
class AdministrationChanges {
  /** Grows with every change. */
  revision = 0;
  /** Usually the name of a list. */
  lastChange = '';

  constructor() {
    makeAutoObservable(this);
  }

  tell(kind: string): void {
    this.lastChange = kind;
    this.revision += 1;
  }
}

export const administrationChanges = new AdministrationChanges();

/** What readers of any language are told; the server writes in one. */
const WRITING: Readonly<Record<string, TranslationKey>> = {
  owner_write_lock_on: 'owner_write_lock_enabled',
  owner_write_lock_off: 'owner_write_lock_disabled',
};

export const administrationHandlers: MessageHandlers = {
  ROOM_ADMIN_EVENT(data) {
    const kind = textOf(data.kind).toLowerCase();
    const action = textOf(data.action).toLowerCase();
    const words = WRITING[action];
    if (kind === 'owner_write_lock' || words) {
      const actor = plainTextWithSmiles(textOf(data.actorNickname));
      measures.prove(action);
      appendSystemLine(words ? tr(words) : plainTextWithSmiles(textOf(data.message)), { actor });
    }
    administrationChanges.tell(kind);
  },
};

/** A reply of another name says nothing of what was asked. */
async function named(op: string, request: Promise<Envelope>): Promise<Envelope> {
  const reply = await request;
  if (reply.op !== op && !isRefusal(reply)) throw new Error(`${reply.op} came in place of ${op}`);
  return reply;
}

/** One page of a list; pages count from 1 and have 20 to 100 entries. */
export function readAdministration(
  kind: AdministrationList,
  page: number,
  pageSize: number,
): Promise<Outcome> {
  const request = { roomNo: model.room.number, kind, page, pageSize };
  return ask((transport) =>
    named('ROOM_ADMIN_DATA_STATE', transport.request('ROOM_ADMIN_DATA_GET', request)),
  );
}

export interface AccountChange {
  readonly action: 'add' | 'update' | 'delete';
  /** "" for one that the server doesn't know yet. */
  readonly id: string;
  readonly name: string;
  /** 1 member to 4 master; 5 is a master too. */
  readonly rank: number;
  /** "" leaves it as it is. */
  readonly password: string;
  /** Fifteen of "0" and "1"; "" leaves them as they are. */
  readonly rights: string;
  readonly isLocked: boolean;
  readonly colorCode: string;
}

/** Changes an account of the room's staff. */
export function manageAdmin(change: AccountChange): Promise<Outcome> {
  return ask((transport) =>
    transport.request('ROOM_ADMIN_MANAGE', {
      roomNo: model.room.number,
      action: change.action,
      roleCode: change.rank,
      name: change.name.trim(),
      password: nonBlank(change.password),
      perms: nonBlank(change.rights),
      locked: change.isLocked,
      adminId: nonBlank(change.id),
      masterColorCode: nonBlank(change.colorCode),
    }),
  );
}

/** What recognises somebody; "" for what the server didn't tell, which then is not sent. */
export interface Identity {
  readonly name: string;
  readonly ip: string;
  readonly device: string;
  readonly cpu: string;
  readonly country: string;
}

const identityFields = ({ name, ip, device, cpu, country }: Identity): Data => ({
  name: nonBlank(name),
  ip: nonBlank(ip),
  device: nonBlank(device),
  cpu: nonBlank(cpu),
  country: nonBlank(country),
});

export function liftBan(
  ban: Identity & { readonly id: string; readonly scope: string },
): Promise<Outcome> {
  const { id, scope } = ban;
  const roomNo = model.room.number;
  const fields = { roomNo, scope, id: nonBlank(id), ...identityFields(ban) };
  return ask((transport) => transport.request('ROOM_UNBAN_ENTRY', fields));
}

/** Bans somebody who need not be in the room any more. */
export function banFromLog(visitor: Identity, by: 'device' | 'address'): Promise<Outcome> {
  const action = by === 'device' ? 'block_pc' : 'block_ip';
  const fields = { roomNo: model.room.number, action, ...identityFields(visitor) };
  return ask((transport) =>
    named('ROOM_ADMIN_LOG_ACTION_OK', transport.request('ROOM_ADMIN_LOG_ACTION', fields)),
  );
}

export function clearLog(list: 'logs' | 'reports'): Promise<Outcome> {
  const type = list === 'logs' ? 'logs' : 'alogs';
  return ask((transport) =>
    transport.request('ROOM_LOG_CLEAR', { roomNo: model.room.number, type }),
  );
}
