import { makeObservable, observable } from 'mobx';
import { account } from '../../account/account';
import { Refreshable } from '../../account/refreshable';
import { tr } from '../../i18n/translations';
import { LaggingValue } from '../../remote/lagging_value';
import {
  failureText,
  isOk,
  type Outcome,
  outcomeOf,
  type ReplyRules,
  resolveUnanswered,
} from '../../remote/outcome';
import { isJsonObject, type JsonObject, listOf, objectOf, textOf } from '../../text/lenient_json';
import { navigation } from '../../ui/navigation';
import { withLastKnown } from './owner_settings';

interface OpenedRoom {
  /** The room's id in the control panel. */
  readonly id: string;
  /** The room's number; "" if the caller doesn't know it. */
  readonly number: string;
  readonly title: string;
}

interface Change {
  /**
   * If the reply was lost, checks whether the reloaded record contains the change. Missing for changes that the
   * record doesn't show.
   */
  readonly isDone?: () => boolean;
  /** Applies the change to the room's facts when the server has accepted it. */
  readonly facts?: (facts: JsonObject) => JsonObject;
}

/** A room that its owner manages without entering it. One request returns all the data for the screen. */
export class ManagedRoom extends Refreshable<boolean> {
  /** The error message of the last request; "" if it succeeded. */
  failure = '';
  private readonly recordState: LaggingValue<JsonObject | null>;
  /** The refresh that was started after the last change. */
  private lastRefresh = Promise.resolve(true);

  constructor(readonly opened: OpenedRoom) {
    super();
    this.recordState = new LaggingValue<JsonObject | null>(
      `managed room ${opened.id}`,
      () => this.fetchRecord(),
      null,
    );
    makeObservable(this, { failure: observable });
  }

  /** All data that the server last sent; null until its first reply. */
  get record(): JsonObject | null {
    return this.recordState.value;
  }

  get facts(): JsonObject {
    return objectOf(this.record?.room);
  }

  get number(): string {
    return textOf(this.facts.number) || this.opened.number;
  }

  get title(): string {
    return this.opened.title || tr('rooms_number', { number: this.number });
  }

  rows(key: string): readonly JsonObject[] {
    return listOf(this.record?.[key]).filter(isJsonObject);
  }

  /** Resolves when the record has been reloaded after the last change, with false if that failed. */
  whenReloaded(): Promise<boolean> {
    return this.lastRefresh;
  }

  async send(
    method: 'postJson' | 'patchJson' | 'deleteJson',
    path: string,
    body: JsonObject | null,
    { isDone, facts }: Change = {},
  ): Promise<Outcome> {
    const outcome = await account.send(method, `${this.path}${path}`, body, CHANGE_REPLY);
    if (facts && outcome.status === 'done') {
      // No refresh is needed: this shows the change immediately, and the record reloads automatically.
      this.recordState.write(
        (record) => record && { ...record, room: facts(objectOf(record.room)) },
      );
      return outcome;
    }
    this.lastRefresh = this.refreshAfterChange();
    if (!isDone) return outcome;
    return resolveUnanswered(
      outcome,
      async () => ((await this.lastRefresh) ? this.record : null),
      isDone,
    );
  }

  private get path(): string {
    return `/rooms/${encodeURIComponent(this.opened.id)}`;
  }

  protected async read(): Promise<boolean> {
    return (await this.recordState.load()) !== null;
  }

  private async fetchRecord(): Promise<JsonObject | null> {
    const outcome = await outcomeOf(account.getJson(`${this.path}/management`), RECORD_REPLY);
    const isDone = outcome.status === 'done';
    this.failure = isDone ? '' : failureText(outcome, 'owner_not_loaded');
    if (!isDone) return null;
    const record = objectOf(outcome.reply.data);
    const { settings } = this.facts;
    if (!isJsonObject(settings)) return record;
    const facts = objectOf(record.room);
    return {
      ...record,
      room: { ...facts, settings: withLastKnown(objectOf(facts.settings), settings) },
    };
  }
}

const REFUSALS: ReplyRules['byCode'] = {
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

const CHANGE_REPLY: ReplyRules = {
  byCode: REFUSALS,
  fallback: 'owner_action_failed',
  isDone: isOk,
};
const RECORD_REPLY: ReplyRules = {
  byCode: REFUSALS,
  fallback: 'owner_not_loaded',
  isDone: (reply) => isOk(reply) && isJsonObject(reply.data),
};

let opened: OpenedRoom | null = null;

export function openRoomOwner(room: OpenedRoom): void {
  opened = room;
  navigation.open('/RoomOwnerScr');
}

/** The room that was opened last. */
export const openedRoom = (): OpenedRoom => opened!;
