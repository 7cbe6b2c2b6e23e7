import { makeObservable, observableRef } from 'mobx';
import { folded } from '../model/nicknames';
import { timeSince } from '../platform/clock';
import type { StorageBox } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { integerOf, type JsonObject, listOf, objectOf, textOf } from '../text/lenient_json';

const STORAGE_KEY = 'unanswered';
const DAY_MS = 24 * 3_600_000;

/** What somebody wanted to buy is nobody else's business, also once they have signed out. */
const openBox = () => platform.storage.openEncrypted('requests');

/**
 * The ids by which the server knows something paid again: orders and gifts. A question keeps its id until
 * whoever asks has heard what became of it or has taken it back, a day at most, also when the app is closed
 * meanwhile or the user signs out: asked once more, it is still the same, and paid once.
 */
class IdempotencyKeys {
  /** The questions that have no answer, as of the last `read`, `for` or `forget`. */
  unanswered: readonly string[] = [];

  constructor() {
    makeObservable(this, { unanswered: observableRef });
  }

  /** They may be those of an earlier start, or of another tab. */
  async read(): Promise<void> {
    this.unanswered = readStored(await openBox()).map(({ question }) => question);
  }

  /**
   * The question is JSON, with who asks. A known one comes back as it was first asked. `own` is the last one
   * of an open form: that asks it again, also when another tab has heard the answer, or a day later.
   */
  async for(question: string, prefix: string, previous?: Asked): Promise<Asked> {
    const box = await openBox();
    const stored = readStored(box);
    const isSame = (one: StoredRequest) => normalize(one.question) === normalize(question);
    const known = previous && isSame(previous) ? previous : stored.find(isSame);
    const id = known?.id ?? `${prefix}-${uniqueTime()}`;
    const since = Math.floor(platform.clock.now());
    const entry = { question: known?.question ?? question, id, since };
    if (stored.every((one) => one.id !== id)) await write(box, [...stored, entry]);
    await this.read();
    return { ...entry, isRepeated: known !== undefined };
  }

  /** From then on the same question is another one. */
  async forget(isOver: (question: string) => boolean): Promise<void> {
    const box = await openBox();
    const others = readStored(box).filter(({ question }) => !isOver(question));
    await write(box, others);
    await this.read();
  }
}

export const idempotencyKeys = new IdempotencyKeys();

type StoredRequest = {
  readonly question: string;
  readonly id: string;
  readonly since: number;
};

export type Asked = StoredRequest & { readonly isRepeated: boolean };

let lastTime = 0;

/** In microseconds, by which servers know the ids of this app; never the same twice. */
function uniqueTime(): number {
  lastTime = Math.max(lastTime + 1, Math.floor(platform.clock.now() * 1000));
  return lastTime;
}

/** Whoever types another password, or a name in other letters, still means the same. */
const normalize = (question: string) =>
  folded(
    JSON.stringify(JSON.parse(question), (key, value) => (key === 'password' ? undefined : value)),
  );

/** Whether who has asked the one, and now asks the other, means the same. */
export const isSameQuestion = (one: JsonObject, other: JsonObject): boolean =>
  normalize(JSON.stringify(one)) === normalize(JSON.stringify(other));

function readStored(box: StorageBox): readonly StoredRequest[] {
  const rows = listOf(box.read(STORAGE_KEY)).map(objectOf);
  return rows
    .map(({ question, id, since }) => ({
      question: textOf(question),
      id: textOf(id),
      since: integerOf(since),
    }))
    .filter(({ since }) => timeSince(platform.clock, since) < DAY_MS);
}

async function write(box: StorageBox, requests: readonly StoredRequest[]): Promise<void> {
  const writing = requests.length > 0 ? box.write(STORAGE_KEY, requests) : box.remove(STORAGE_KEY);
  // A device that refuses still remembers until the app ends.
  await writing.catch((error) => console.debug('[Requests]', error));
}
