import {
  compareStructural,
  makeObservable,
  observable,
  observableRef,
  runInAction,
  when,
} from 'mobx';
import { sleep, type Timer } from '../platform/clock';
import { platform } from '../platform/platform';
import { randomHex } from '../text/hex';
import { type Outcome, resolveUnanswered } from './outcome';

/** For so long, what a server tells may be behind what was written to it. */
export const SERVER_LAG_MS = 8000;
const PAUSE_MS = 2_500;
/** A server that is further behind tells what was before: it is asked once more, after so long. */
export const LONG_SERVER_LAG_MS = 30_000;

/** Puts what the user has written into what is told; what has it already stays the same. */
export type Write<Answer> = (told: Answer) => Answer;

/** What may have been written, without an answer: all screens read on until the server would tell it. */
const perhaps = <Answer>(told: Answer) => told;

/** What was written of late, be it on a screen that is closed by now. */
const written = new Set<{ readonly subject: unknown; readonly write: (told: never) => unknown }>();

/** Keeps what a server has taken for as long as it may tell what was before; then calls. */
export function addRecentWrite<Answer>(
  subject: unknown,
  write: Write<Answer>,
  isOver = () => {},
): void {
  const one = { subject, write };
  written.add(one);
  platform.clock.after(SERVER_LAG_MS, () => {
    written.delete(one);
    isOver();
  });
}

function recentWrites<Answer>(subject: unknown): readonly Write<Answer>[] {
  return [...written].filter((one) => one.subject === subject).map(({ write }) => write as never);
}

/** What a server tells of the subject, with what was written to it of late. */
export function withRecentWrites<Answer>(subject: unknown, told: Answer): Answer {
  return recentWrites<Answer>(subject).reduce((now, write) => write(now), told);
}

/**
 * What a server tells of something. What the user has written last shows until the server tells it too, or
 * a short time is over; then the server's word holds, whatever it is.
 */
export class OptimisticValue<Answer> {
  /** The server has told it. */
  isLoaded = false;
  /** It gave no answer to the last question. */
  hasFailed = false;
  private asked = 0;
  private answered = 0;
  /** The last answer lacked what was written. */
  private isBehind = false;
  private next: Timer | null = null;

  constructor(
    /** Such as "moment 77": what is written to it on any screen counts on all of them. */
    readonly subject: string,
    /** Resolves with null where no answer comes, and with undefined for one that leaves things as they were. */
    private readonly ask: () => Promise<Answer | null | undefined>,
    /** Until it is told, what is known otherwise. */
    public value: Answer,
  ) {
    makeObservable(this, { value: observableRef, isLoaded: observable, hasFailed: observable });
  }

  /** Resolves with the answer itself, null where none comes. */
  async load(): Promise<Answer | null> {
    this.asked += 1;
    const question = this.asked;
    const before = recentWrites<Answer>(this.subject);
    const answer = await this.ask();
    runInAction(() => {
      // A late answer never comes after a newer one.
      if (question < this.answered) return;
      this.hasFailed = answer === null;
      // It may be as old as its question.
      const writes = new Set([...before, ...recentWrites<Answer>(this.subject)]);
      if (answer !== null) {
        this.answered = question;
        this.isLoaded = true;
        const told = answer === undefined ? this.value : answer;
        this.value = [...writes].reduce<Answer>((now, write) => write(now), told);
      }
      const wasBehind = this.isBehind;
      this.isBehind = writes.size > 0 && !compareStructural(this.value, answer);
      if (this.isBehind || writes.has(perhaps)) this.loadLater(PAUSE_MS);
      else if (wasBehind && writes.size === 0) this.loadLater(LONG_SERVER_LAG_MS);
    });
    return answer === undefined ? this.value : answer;
  }

  /** What the server has taken shows from now on, as its reply tells it or as it was written. */
  write(write: Write<Answer>, now = write(this.value)): void {
    addRecentWrite(this.subject, write);
    this.value = now;
    this.loadLater(PAUSE_MS);
  }

  /** What became of a request; where its answer is lost, what the server tells counts. */
  async resolveUnanswered(
    request: Promise<Outcome>,
    isDone: (told: Answer) => boolean,
  ): Promise<Outcome> {
    const outcome = await resolveUnanswered(request, () => this.load(), isDone);
    if (outcome.status === 'unanswered') this.write(perhaps);
    return outcome;
  }

  protected loadLater(milliseconds: number): void {
    this.next?.cancel();
    this.next = platform.clock.after(milliseconds, () => void this.load());
  }
}

interface Item {
  readonly id: string;
}

interface Addition<One> {
  /** What the user adds: with the same one again they try again. */
  readonly draft: unknown;
  /** As it shows until the server tells it. */
  readonly item: Omit<One, 'id'>;
  /** Whether a new one could be it; `isAdded` once the server has said that it has it. */
  readonly isIt: (told: One, isAdded: boolean) => boolean;
  /** The list begins with what is new. */
  readonly isFirst?: boolean;
  readonly request: () => Promise<Outcome>;
}

interface Doubt<One> {
  readonly draft: unknown;
  readonly hasCome: (items: readonly One[]) => boolean;
  /** By then the list tells it, if the server has it. */
  readonly isOver: Promise<void>;
}

/** `late` is there without an answer: it resolves if the list tells the addition after all. */
export type AdditionOutcome = Outcome & { readonly late?: Promise<void> };

/**
 * A list to which the user adds, and from which they delete. To the server each addition is another one, so
 * what got no answer is looked for in the list: at once, and before it is sent again.
 */
export class OptimisticList<One extends Item> extends OptimisticValue<readonly One[]> {
  constructor(
    subject: string,
    ask: () => Promise<readonly One[] | null | undefined>,
    now: readonly One[],
  ) {
    const askAll = async () => {
      const items = await ask();
      return items && identified(items);
    };
    super(subject, askAll, identified(now));
  }

  /** None of them is still to come. */
  private readonly known = new Set<string>();
  /** What got no answer last. */
  private doubt: Doubt<One> | null = null;

  async add({ draft, item, isIt, isFirst, request }: Addition<One>): Promise<AdditionOutcome> {
    const { doubt } = this;
    let before = doubt || !this.isLoaded ? await this.load() : this.value;
    const earlier = doubt?.draft === draft ? doubt : null;
    if (earlier) {
      // Sent unseen, it could be there twice.
      if (before && !earlier.hasCome(before)) {
        await earlier.isOver;
        before = await this.load();
      }
      if (!before) return { status: 'unanswered' };
    }
    this.doubt = null;
    if (before && earlier?.hasCome(before)) return { status: 'done', reply: {} };
    for (const one of before ?? []) this.known.add(one.id);
    let isAdded = false;
    const hasCome = this.lookFor((one) => isIt(one, isAdded));
    const outcome = await this.resolveUnanswered(
      request(),
      (items) => before !== null && hasCome(items),
    );
    if (outcome.status === 'unanswered' && before) {
      this.doubt = { draft, hasCome, isOver: sleep(platform.clock, SERVER_LAG_MS) };
      return { ...outcome, late: this.untilTold(this.doubt) };
    }
    if (outcome.status === 'done') {
      isAdded = true;
      const own = { ...item, id: `${UNTOLD}${randomHex(8)}` } as One;
      const withOwn = (items: readonly One[]) => (isFirst ? [own, ...items] : [...items, own]);
      this.write((items) => (hasCome(items) ? items : withOwn(items)));
      this.loadLater(0);
    }
    return outcome;
  }

  private async untilTold(doubt: Doubt<One>): Promise<void> {
    await when(() => this.doubt === doubt && doubt.hasCome(this.value));
    // The same again is another one.
    this.doubt = null;
  }

  async delete(id: string, request: Promise<Outcome>): Promise<Outcome> {
    const without = (items: readonly One[]) => items.filter((item) => item.id !== id);
    const isGone = (items: readonly One[]) => without(items).length === items.length;
    const outcome = await this.resolveUnanswered(request, isGone);
    if (outcome.status === 'done') this.write(without);
    return outcome;
  }

  /** Whether the list has told something new that is it. What it has told once may be deleted since. */
  private lookFor(isIt: (one: One) => boolean): (items: readonly One[]) => boolean {
    let isTold = false;
    return (items) => {
      const found = items.find((one) => !isTold && !this.known.has(one.id) && isIt(one));
      if (found) this.known.add(found.id);
      isTold ||= found !== undefined;
      return isTold;
    };
  }
}

const UNTOLD = 'untold ';

/** Whether the server knows it by its id: until then, nothing can be done with it. */
export const hasServerId = ({ id }: Item) => !id.startsWith(UNTOLD);

/** Some servers tell no ids: there the texts of each are what tells it from the others. */
function identified<One extends Item>(items: readonly One[]): readonly One[] {
  const taken = new Set<string>();
  return items.map((item) => {
    if (item.id) return item;
    let id =
      UNTOLD +
      Object.values(item)
        .filter((value) => typeof value === 'string')
        .join(' ');
    while (taken.has(id)) id += '+';
    taken.add(id);
    return { ...item, id };
  });
}
