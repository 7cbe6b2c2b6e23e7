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

/** How long after a change a server may still send the old state. */
export const SERVER_LAG_MS = 8000;
const RELOAD_DELAY_MS = 2_500;
/**
 * Some servers lag even further behind: if the last replies were outdated, the value is loaded once
 * more after this time.
 */
export const LATE_RELOAD_DELAY_MS = 30_000;

/**
 * Applies the user's change to a value from the server. If the value already contains the change, it is
 * returned as it is.
 */
export type Write<Value> = (serverValue: Value) => Value;

/**
 * Stands for a change whose reply was lost. It leaves the value unchanged, but makes all screens reload
 * it until the server must have sent the change.
 */
const uncertainWrite = <Value>(serverValue: Value) => serverValue;

/** Recent changes, including those from screens that have been closed. */
const recentEntries = new Set<{
  readonly subject: unknown;
  readonly write: (serverValue: never) => unknown;
}>();

/**
 * Stores an accepted change for as long as the server may still send the old state, then calls
 * `onExpired`.
 */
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

/** The server's value with the recent changes to the subject applied. */
export function withRecentWrites<Value>(subject: unknown, serverValue: Value): Value {
  return recentWrites<Value>(subject).reduce((value, write) => write(value), serverValue);
}

/**
 * A value from a server. After the user has changed it, the changed value is shown until the server
 * sends it, too. After `SERVER_LAG_MS`, the server's value is shown in any case.
 */
export class LaggingValue<Value> {
  /** Whether the server has sent the value. */
  isLoaded = false;
  /** Whether the last request got no reply. */
  hasFailed = false;
  private requestCount = 0;
  private newestAppliedRequest = 0;
  /** Whether the last reply lacked a recent change. */
  private isStale = false;
  private reloadTimer: Timer | null = null;

  constructor(
    /**
     * Identifies the value, such as "moment 77". A change on one screen applies to all screens with the
     * same subject.
     */
    readonly subject: string,
    /** Resolves with null if there is no reply, and with undefined if the reply contains no new value. */
    private readonly fetchValue: () => Promise<Value | null | undefined>,
    /** The initial value is shown until the server has sent one. */
    public value: Value,
  ) {
    makeObservable(this, { value: observableRef, isLoaded: observable, hasFailed: observable });
  }

  /**
   * Loads the value. Resolves with the server's value without recent changes, or null if there is no
   * reply.
   */
  async load(): Promise<Value | null> {
    this.requestCount += 1;
    const requestNumber = this.requestCount;
    const writesBefore = recentWrites<Value>(this.subject);
    const answer = await this.fetchValue();
    runInAction(() => {
      // A late reply must not replace a newer one.
      if (requestNumber < this.newestAppliedRequest) return;
      this.hasFailed = answer === null;
      // The reply may be as old as its request, so changes that were recent at that time still apply.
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
      else if (wasStale && writes.size === 0) this.loadLater(LATE_RELOAD_DELAY_MS);
    });
    return answer === undefined ? this.value : answer;
  }

  /**
   * Shows a change that the server has accepted. Pass `value` if the server's reply contained the new
   * value.
   */
  write(write: Write<Value>, value = write(this.value)): void {
    addRecentWrite(this.subject, write);
    this.value = value;
    this.loadLater(RELOAD_DELAY_MS);
  }

  /**
   * Returns the outcome of a request. If the reply was lost, the server's current value shows whether
   * the request was carried out.
   */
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
  /** What the user adds. Adding the same draft again counts as a retry. */
  readonly draft: unknown;
  /** Shown until the server's list contains the new item. */
  readonly item: Omit<Entry, 'id'>;
  /**
   * Whether a new entry could be the added item. `isAdded` is true once the server has confirmed the
   * addition.
   */
  readonly matches: (entry: Entry, isAdded: boolean) => boolean;
  /** Whether new items are added at the beginning of the list. */
  readonly isPrepended?: boolean;
  readonly request: () => Promise<Outcome>;
}

interface UnansweredAddition<Entry> {
  readonly draft: unknown;
  readonly isListed: (items: readonly Entry[]) => boolean;
  /** Resolves once the server's list must be up to date. An item that is still missing then wasn't added. */
  readonly lagOver: Promise<void>;
}

/** `late` is set if there was no reply: it resolves if the item appears in the list after all. */
export type AdditionOutcome = Outcome & { readonly late?: Promise<void> };

/**
 * A list in which the user can add and delete items. Servers create a new item for each request. After
 * a lost reply, the app therefore looks for the item in the list: immediately, and again before a
 * retry.
 */
export class LaggingList<Entry extends Item> extends LaggingValue<readonly Entry[]> {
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

  /** Ids of entries that existed before or belong to earlier additions, so they can't be the new item. */
  private readonly knownIds = new Set<string>();
  /** The last addition that got no reply. */
  private unanswered: UnansweredAddition<Entry> | null = null;

  async add({
    draft,
    item,
    matches,
    isPrepended,
    request,
  }: Addition<Entry>): Promise<AdditionOutcome> {
    const { unanswered } = this;
    let itemsBefore = unanswered || !this.isLoaded ? await this.load() : this.value;
    const previousAttempt = unanswered?.draft === draft ? unanswered : null;
    if (previousAttempt) {
      // Without this check, a retry could add the item twice.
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
    // From now on, adding the same draft is a new addition.
    this.unanswered = null;
  }

  async delete(id: string, request: Promise<Outcome>): Promise<Outcome> {
    const without = (items: readonly Entry[]) => items.filter((item) => item.id !== id);
    const isGone = (items: readonly Entry[]) => without(items).length === items.length;
    const outcome = await this.resolveUnanswered(request, isGone);
    if (outcome.status === 'done') this.write(without);
    return outcome;
  }

  /**
   * Returns a function that checks whether a matching new entry is in the list. Once it has found one,
   * it keeps returning true, since the entry may be deleted later.
   */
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

const LOCAL_ID_PREFIX = 'local ';

/** Whether the item's id is from the server. Without such an id, the item can't be edited or deleted. */
export const hasServerId = ({ id }: Item) => !id.startsWith(LOCAL_ID_PREFIX);

/** Adds missing ids, since some servers send none. The new ids are made from the strings in the entries. */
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
