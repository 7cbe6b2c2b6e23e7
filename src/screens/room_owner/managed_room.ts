import { makeObservable, observable, observableRef } from 'mobx';
import { account } from '../../account/account';
import { Refreshed } from '../../account/refreshed';
import { tr } from '../../i18n/translations';
import {
  isOk,
  type Outcome,
  outcomeOf,
  type Reading,
  refusedFor,
  settle,
} from '../../remote/outcome';
import { type Data, isMap, listOf, mapOf, textOf } from '../../text/lenient';
import { navigation } from '../../ui/navigation';

interface OpenedRoom {
  /** As the control panel knows it. */
  readonly id: string;
  /** "" where whoever opened it doesn't know. */
  readonly number: string;
  readonly title: string;
}

/** A room of the account, which its owner runs without being in it. */
export class ManagedRoom extends Refreshed<Outcome> {
  /** All that the server told last; null before it has. */
  record: Data | null = null;
  /** Grows when something in it may have changed. */
  revision = 0;

  constructor(readonly opened: OpenedRoom) {
    super();
    makeObservable(this, { record: observableRef, revision: observable });
  }

  get facts(): Data {
    return mapOf(this.record?.room);
  }

  get number(): string {
    return textOf(this.facts.number) || this.opened.number;
  }

  get title(): string {
    return this.opened.title || tr('rooms_number', { number: this.number });
  }

  rows(...keys: readonly string[]): readonly Data[] {
    return keys.flatMap((key) => listOf(this.record?.[key]).filter(isMap));
  }

  /** Lets whatever is shown read itself anew. */
  invalidate(): void {
    this.revision += 1;
  }

  /** Without an answer, `isDone` looks in the room for what was wanted, where that shows. */
  async send(
    method: 'postJson' | 'patchJson' | 'deleteJson',
    path: string,
    body: Data | null,
    isDone?: () => boolean,
  ): Promise<Outcome> {
    const outcome = await account.send(method, `${this.address}${path}`, body, CHANGE);
    // What is being read may be older than the change.
    await this.reading;
    this.invalidate();
    if (!isDone) return outcome;
    const read = async () => ((await this.refresh()).status === 'done' ? this.record : null);
    return settle(outcome, read, isDone);
  }

  private get address(): string {
    return `/rooms/${encodeURIComponent(this.opened.id)}`;
  }

  protected async read(): Promise<Outcome> {
    const outcome = await outcomeOf(account.ask(`${this.address}/management`), QUESTION);
    if (outcome.status === 'unanswered') return refusedFor(tr('owner_not_loaded'));
    if (outcome.status === 'done') this.record = mapOf(outcome.reply.data);
    return outcome;
  }
}

const REFUSALS: Reading['words'] = {
  ROOM_NOT_FOUND: 'owner_room_not_found',
  GLOBAL_AUTHORITY_PROTECTED: 'owner_protected',
  ADMIN_ALREADY_EXISTS: 'owner_admin_exists',
  ADMIN_NOT_FOUND: 'owner_admin_not_found',
  BAD_PASSWORD: 'owner_bad_password',
  BAD_NAME: 'owner_bad_name',
  BAD_INPUT: 'owner_bad_input',
  BAN_NOT_FOUND: 'owner_ban_not_found',
  BLOCK_WRITE_FAILED: 'owner_ban_failed',
};

const CHANGE: Reading = { words: REFUSALS, otherwise: 'owner_action_failed', isDone: isOk };
const QUESTION: Reading = {
  words: REFUSALS,
  otherwise: 'owner_not_loaded',
  isDone: (reply) => isOk(reply) && isMap(reply.data),
};

let opened: OpenedRoom | null = null;

export function openRoomOwner(room: OpenedRoom): void {
  opened = room;
  navigation.open('/RoomOwnerScr');
}

/** The room that was opened last. */
export const openedRoom = (): OpenedRoom => opened!;
