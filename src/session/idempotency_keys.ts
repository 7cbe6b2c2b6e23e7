import { makeObservable, observableRef } from 'mobx';
import { normalizeForComparison } from '../model/nicknames';
import { timeSince } from '../platform/clock';
import type { StorageArea } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { integerOf, type JsonObject, listOf, objectOf, textOf } from '../text/lenient_json';
import { uniqueTime } from './unique_time';

const STORAGE_KEY = 'unanswered';
const DAY_MS = 24 * 3_600_000;

/** Encrypted, so that nobody else can see what the user wanted to buy, even after the user has signed out. */
const openArea = () => platform.storage.openEncrypted('requests');

/**
 * The idempotency keys of paid requests, which are orders and gifts. The key lets the server recognize a
 * repeated request and charge the user only once. A request keeps its key until the result is known or the
 * sender gives up, for a day at most. Closing the app or signing out doesn't delete the key.
 */
class IdempotencyKeys {
  /** The requests whose result isn't known yet, as JSON. Every method updates this list. */
  pendingRequests: readonly string[] = [];

  constructor() {
    makeObservable(this, { pendingRequests: observableRef });
  }

  /** Loads the stored requests, including those from before a restart and from other tabs. */
  async load(): Promise<void> {
    this.pendingRequests = readStored(await openArea()).map(({ question }) => question);
  }

  /**
   * Returns a request together with its key. `question` is the request as JSON, including its sender. If
   * the request is already known, it is returned as it was first sent. `previous` is the last request from
   * a form that is still open. It keeps its key even after a day, or if another tab has received the reply.
   */
  async keyFor(question: string, prefix: string, previous?: KeyedRequest): Promise<KeyedRequest> {
    const storage = await openArea();
    const stored = readStored(storage);
    const isSame = (one: StoredRequest) => normalize(one.question) === normalize(question);
    const known = previous && isSame(previous) ? previous : stored.find(isSame);
    const id = known?.id ?? `${prefix}-${uniqueTime()}`;
    const since = Math.floor(platform.clock.now());
    const entry = { question: known?.question ?? question, id, since };
    if (stored.every((one) => one.id !== id)) await write(storage, [...stored, entry]);
    await this.load();
    return { ...entry, isRepeated: known !== undefined };
  }

  /**
   * Deletes the keys of the requests for which `isOver` returns true. If such a request is sent again, it
   * counts as a new one.
   */
  async discard(isOver: (question: string) => boolean): Promise<void> {
    const storage = await openArea();
    const others = readStored(storage).filter(({ question }) => !isOver(question));
    await write(storage, others);
    await this.load();
  }
}

export const idempotencyKeys = new IdempotencyKeys();

type StoredRequest = {
  readonly question: string;
  readonly id: string;
  readonly since: number;
};

export type KeyedRequest = StoredRequest & { readonly isRepeated: boolean };

/** A changed password, or upper instead of lower case, doesn't make it a different request. */
const normalize = (question: string) =>
  normalizeForComparison(
    JSON.stringify(JSON.parse(question), (key, value) => (key === 'password' ? undefined : value)),
  );

/** Whether both count as the same request, which is then charged only once. */
export const isSameRequest = (one: JsonObject, other: JsonObject): boolean =>
  normalize(JSON.stringify(one)) === normalize(JSON.stringify(other));

function readStored(storage: StorageArea): readonly StoredRequest[] {
  const rows = listOf(storage.read(STORAGE_KEY)).map(objectOf);
  return rows
    .map(({ question, id, since }) => ({
      question: textOf(question),
      id: textOf(id),
      since: integerOf(since),
    }))
    .filter(({ since }) => timeSince(platform.clock, since) < DAY_MS);
}

async function write(storage: StorageArea, requests: readonly StoredRequest[]): Promise<void> {
  const writing =
    requests.length > 0 ? storage.write(STORAGE_KEY, requests) : storage.remove(STORAGE_KEY);
  // If the device can't store the requests, they are remembered until the app is closed.
  await writing.catch((error) => console.debug('[Requests]', error));
}
