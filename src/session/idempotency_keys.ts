import { makeObservable, observableRef } from 'mobx';
import { folded } from '../model/nicknames';
import { timeSince } from '../platform/clock';
import type { StorageBox } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { integerOf, type JsonObject, listOf, objectOf, textOf } from '../text/lenient_json';

const KEPT = 'unanswered';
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
    this.unanswered = readKept(await openBox()).map(({ question }) => question);
  }

  /**
   * The question is JSON, with who asks. A known one comes back as it was first asked. `own` is the last one
   * of an open form: that asks it again, also when another tab has heard the answer, or a day later.
   */
  async for(question: string, prefix: string, own?: Asked): Promise<Asked> {
    const box = await openBox();
    const kept = readKept(box);
    const isIt = (one: Kept) => meaningOf(one.question) === meaningOf(question);
    const known = own && isIt(own) ? own : kept.find(isIt);
    const id = known?.id ?? `${prefix}-${newTime()}`;
    const since = Math.floor(platform.clock.now());
    const asked = { question: known?.question ?? question, id, since };
    if (kept.every((one) => one.id !== id)) await write(box, [...kept, asked]);
    await this.read();
    return { ...asked, isRepeated: known !== undefined };
  }

  /** From then on the same question is another one. */
  async forget(isOver: (question: string) => boolean): Promise<void> {
    const box = await openBox();
    const others = readKept(box).filter(({ question }) => !isOver(question));
    await write(box, others);
    await this.read();
  }
}

export const idempotencyKeys = new IdempotencyKeys();

type Kept = {
  readonly question: string;
  readonly id: string;
  readonly since: number;
};

export type Asked = Kept & { readonly isRepeated: boolean };

let lastTime = 0;

/** In microseconds, by which servers know the ids of this app; never the same twice. */
function newTime(): number {
  lastTime = Math.max(lastTime + 1, Math.floor(platform.clock.now() * 1000));
  return lastTime;
}

/** Whoever types another password, or a name in other letters, still means the same. */
const meaningOf = (question: string) =>
  folded(
    JSON.stringify(JSON.parse(question), (key, value) => (key === 'password' ? undefined : value)),
  );

/** Whether who has asked the one, and now asks the other, means the same. */
export const isSameQuestion = (one: JsonObject, other: JsonObject): boolean =>
  meaningOf(JSON.stringify(one)) === meaningOf(JSON.stringify(other));

function readKept(box: StorageBox): readonly Kept[] {
  const kept = listOf(box.read(KEPT)).map(objectOf);
  return kept
    .map(({ question, id, since }) => ({
      question: textOf(question),
      id: textOf(id),
      since: integerOf(since),
    }))
    .filter(({ since }) => timeSince(platform.clock, since) < DAY_MS);
}

async function write(box: StorageBox, kept: readonly Kept[]): Promise<void> {
  const written = kept.length > 0 ? box.write(KEPT, kept) : box.remove(KEPT);
  // A device that refuses still remembers until the app ends.
  await written.catch((error) => console.debug('[Requests]', error));
}
