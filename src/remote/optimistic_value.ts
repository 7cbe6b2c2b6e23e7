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
const RELOAD_DELAY_MS = 2_500;
/** A server that is further behind tells what was before: it is asked once more, after so long. */
export const LONG_SERVER_LAG_MS = 30_000;

/** Puts what the user has written into what is told; what has it already stays the same. */
export type Write<Value> = (serverValue: Value) => Value;

/** What may have been written, without an answer: all screens read on until the server would tell it. */
const uncertainWrite = <Value>(serverValue: Value) => serverValue;

/** What was written of late, be it on a screen that is closed by now. */
const recentEntries = new Set<{
  readonly subject: unknown;
  readonly write: (serverValue: never) => unknown;
}>();

/** Keeps what a server has taken for as long as it may tell what was before; then calls. */
export function addRecentWrite<Value>(
  subject: unknown,
  write: Write<Value>,
  onExpired = () => {},
): void {
  const entry = { subject, write };
  recentEntries.add(entry);
  platform.clock.after(SERVER_LAG_MS, () => {
    recentEntries.delete(entry);
    onExpired();
  });
}

function recentWrites<Value>(subject: unknown): readonly Write<Value>[] {
  return [...recentEntries]
    .filter((one) => one.subject === subject)
    .map(({ write }) => write as never);
}

/** What a server tells of the subject, with what was written to it of late. */
export function withRecentWrites<Value>(subject: unknown, serverValue: Value): Value {
  return recentWrites<Value>(subject).reduce((value, write) => write(value), serverValue);
}

/**
 * What a server tells of something. What the user has written last shows until the server tells it too, or
 * a short time is over; then the server's word holds, whatever it is.
 */
export class OptimisticValue<Value> {
  /** The server has told it. */
  isLoaded = false;
  /** It gave no answer to the last question. */
  hasFailed = false;
  private requestCount = 0;
  private newestAppliedRequest = 0;
  /** The last answer lacked what was written. */
  private isStale = false;
  private reloadTimer: Timer | null = null;

  constructor(
    /** Such as "moment 77": what is written to it on any screen counts on all of them. */
    readonly subject: string,
    /** Resolves with null where no answer comes, and with undefined for one that leaves things as they were. */
    private readonly fetchValue: () => Promise<Value | null | undefined>,
    /** Until it is told, what is known otherwise. */
    public value: Value,
  ) {
    makeObservable(this, { value: observableRef, isLoaded: observable, hasFailed: observable });
  }

  /** Resolves with the answer itself, null where none comes. */
  async load(): Promise<Value | null> {
    this.requestCount += 1;
    const requestNumber = this.requestCount;
    const writesBefore = recentWrites<Value>(this.subject);
    const answer = await this.fetchValue();
    runInAction(() => {
      // A late answer never comes after a newer one.
      if (requestNumber < this.newestAppliedRequest) return;
      this.hasFailed = answer === null;
      // It may be as old as its question.
      const writes = new Set([...writesBefore, ...recentWrites<Value>(this.subject)]);
      if (answer !== null) {
        this.newestAppliedRequest = requestNumber;
        this.isLoaded = true;
        const serverValue = answer === undefined ? this.value : answer;
        this.value = [...writes].reduce<Value>((value, write) => write(value), serverValue);
      }
      const wasStale = this.isStale;
      this.isStale = writes.size > 0 && !compareStructural(this.value, answer);
      if (this.isStale || writes.has(uncertainWrite)) this.loadLater(RELOAD_DELAY_MS);
      else if (wasStale && writes.size === 0) this.loadLater(LONG_SERVER_LAG_MS);
    });
    return answer === undefined ? this.value : answer;
  }

  /** What the server has taken shows from now on, as its reply tells it or as it was written. */
  write(write: Write<Value>, value = write(this.value)): void {
    addRecentWrite(this.subject, write);
    this.value = value;
    this.loadLater(RELOAD_DELAY_MS);
  }

  /** What became of a request; where its answer is lost, what the server tells counts. */
  async resolveUnanswered(
    request: Promise<Outcome>,
    isDone: (serverValue: Value) => boolean,
  ): Promise<Outcome> {
    const outcome = await resolveUnanswered(request, () => this.load(), isDone);
    if (outcome.status === 'unanswered') this.write(uncertainWrite);
    return outcome;
  }

  protected loadLater(milliseconds: number): void {
    this.reloadTimer?.cancel();
    this.reloadTimer = platform.clock.after(milliseconds, () => void this.load());
  }
}

interface Item {
  readonly id: string;
}

interface Addition<Entry> {
  /** What the user adds: with the same one again they try again. */
  readonly draft: unknown;
  /** As it shows until the server tells it. */
  readonly item: Omit<Entry, 'id'>;
  /** Whether a new one could be it; `isAdded` once the server has said that it has it. */
  readonly isIt: (entry: Entry, isAdded: boolean) => boolean;
  /** The list begins with what is new. */
  readonly isFirst?: boolean;
  readonly request: () => Promise<Outcome>;
}

interface UnansweredAddition<Entry> {
  readonly draft: unknown;
  readonly isListed: (items: readonly Entry[]) => boolean;
  /** By then the list tells it, if the server has it. */
  readonly lagOver: Promise<void>;
}

/** `late` is there without an answer: it resolves if the list tells the addition after all. */
export type AdditionOutcome = Outcome & { readonly late?: Promise<void> };

/**
 * A list to which the user adds, and from which they delete. To the server each addition is another one, so
 * what got no answer is looked for in the list: at once, and before it is sent again.
 */
export class OptimisticList<Entry extends Item> extends OptimisticValue<readonly Entry[]> {
  constructor(
    subject: string,
    fetchValue: () => Promise<readonly Entry[] | null | undefined>,
    value: readonly Entry[],
  ) {
    const fetchIdentified = async () => {
      const items = await fetchValue();
      return items && withIds(items);
    };
    super(subject, fetchIdentified, withIds(value));
  }

  /** None of them is still to come. */
  private readonly knownIds = new Set<string>();
  /** What got no answer last. */
  private unanswered: UnansweredAddition<Entry> | null = null;

  async add({
    draft,
    item,
    isIt: matches,
    isFirst: isPrepended,
    request,
  }: Addition<Entry>): Promise<AdditionOutcome> {
    const { unanswered } = this;
    let itemsBefore = unanswered || !this.isLoaded ? await this.load() : this.value;
    const previousAttempt = unanswered?.draft === draft ? unanswered : null;
    if (previousAttempt) {
      // Sent unseen, it could be there twice.
      if (itemsBefore && !previousAttempt.isListed(itemsBefore)) {
        await previousAttempt.lagOver;
        itemsBefore = await this.load();
      }
      if (!itemsBefore) return { status: 'unanswered' };
    }
    this.unanswered = null;
    if (itemsBefore && previousAttempt?.isListed(itemsBefore)) return { status: 'done', reply: {} };
    for (const one of itemsBefore ?? []) this.knownIds.add(one.id);
    let isAdded = false;
    const isListed = this.detectNewItem((one) => matches(one, isAdded));
    const outcome = await this.resolveUnanswered(
      request(),
      (items) => itemsBefore !== null && isListed(items),
    );
    if (outcome.status === 'unanswered' && itemsBefore) {
      this.unanswered = {
        draft,
        isListed,
        lagOver: sleep(platform.clock, SERVER_LAG_MS),
      };
      return { ...outcome, late: this.waitUntilListed(this.unanswered) };
    }
    if (outcome.status === 'done') {
      isAdded = true;
      const addedItem = { ...item, id: `${LOCAL_ID_PREFIX}${randomHex(8)}` } as Entry;
      const withAddedItem = (items: readonly Entry[]) =>
        isPrepended ? [addedItem, ...items] : [...items, addedItem];
      this.write((items) => (isListed(items) ? items : withAddedItem(items)));
      this.loadLater(0);
    }
    return outcome;
  }

  private async waitUntilListed(unanswered: UnansweredAddition<Entry>): Promise<void> {
    await when(() => this.unanswered === unanswered && unanswered.isListed(this.value));
    // The same again is another one.
    this.unanswered = null;
  }

  async delete(id: string, request: Promise<Outcome>): Promise<Outcome> {
    const without = (items: readonly Entry[]) => items.filter((item) => item.id !== id);
    const isGone = (items: readonly Entry[]) => without(items).length === items.length;
    const outcome = await this.resolveUnanswered(request, isGone);
    if (outcome.status === 'done') this.write(without);
    return outcome;
  }

  /** Whether the list has told something new that is it. What it has told once may be deleted since. */
  private detectNewItem(matches: (one: Entry) => boolean): (items: readonly Entry[]) => boolean {
    let isFound = false;
    return (items) => {
      const found = items.find((one) => !isFound && !this.knownIds.has(one.id) && matches(one));
      if (found) this.knownIds.add(found.id);
      isFound ||= found !== undefined;
      return isFound;
    };
  }
}

const LOCAL_ID_PREFIX = 'untold ';

/** Whether the server knows it by its id: until then, nothing can be done with it. */
export const hasServerId = ({ id }: Item) => !id.startsWith(LOCAL_ID_PREFIX);

/** Some servers tell no ids: there the texts of each are what tells it from the others. */
function withIds<Entry extends Item>(items: readonly Entry[]): readonly Entry[] {
  const usedIds = new Set<string>();
  return items.map((item) => {
    if (item.id) return item;
    let id =
      LOCAL_ID_PREFIX +
      Object.values(item)
        .filter((value) => typeof value === 'string')
        .join(' ');
    while (usedIds.has(id)) id += '+';
    usedIds.add(id);
    return { ...item, id };
  });
}
