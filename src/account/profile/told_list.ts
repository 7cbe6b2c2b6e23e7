import { sleep, timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { type Outcome, settle } from '../../remote/outcome';
import { type Lay, Told } from './told';

/** Before that, a list may not tell yet what was added to it. */
const SOON_MS = 10_000;
const PAUSE_MS = 2_000;

interface Item {
  readonly id: string;
}

interface Addition<One> {
  /** What the user adds: with the same one again they try again. */
  readonly draft: unknown;
  /** As it shows until the server tells it. */
  readonly item: Omit<One, 'id'>;
  /** Whether one that is told could be this one: others add to the list too. */
  readonly isIt: (told: One) => boolean;
  /** The list begins with what is new. */
  readonly isFirst?: boolean;
  readonly request: () => Promise<Outcome>;
}

/**
 * A list to which the user adds, and from which they delete. To the server each addition is another one, so
 * what got no answer is looked for in the list: at once, and before it is sent again.
 */
export class ToldList<One extends Item> extends Told<readonly One[]> {
  /** What got no answer last. */
  private doubt: {
    readonly draft: unknown;
    readonly since: number;
    readonly hasCome: (items: readonly One[]) => boolean;
  } | null = null;

  async add(addition: Addition<One>): Promise<Outcome> {
    const { draft, request } = addition;
    const { doubt } = this;
    let before = doubt || !this.isKnown ? await this.load() : this.now;
    if (doubt && draft === doubt.draft) {
      // Sent unseen, or before the list can tell, it could be there twice.
      while (before && !doubt.hasCome(before) && timeSince(platform.clock, doubt.since) < SOON_MS) {
        await sleep(platform.clock, PAUSE_MS);
        before = await this.load();
      }
      if (!before) return { status: 'unanswered' };
      if (doubt.hasCome(before)) {
        this.doubt = null;
        return { status: 'done', reply: {} };
      }
    }
    const lay = layOver(addition, this.now);
    const hasCome = (items: readonly One[]) => before !== null && lay(items) === items;
    const outcome = await settle(request(), () => this.load(), hasCome);
    const isInDoubt = outcome.status === 'unanswered' && before !== null;
    this.doubt = isInDoubt ? { draft, since: platform.clock.now(), hasCome } : null;
    if (outcome.status === 'done') {
      this.write(lay);
      void this.load();
    }
    return outcome;
  }

  async delete(id: string, request: Promise<Outcome>): Promise<Outcome> {
    const isGone = (items: readonly One[]) => items.every((item) => item.id !== id);
    const outcome = await settle(request, () => this.load(), isGone);
    if (outcome.status === 'done') {
      this.write((items) => (isGone(items) ? items : items.filter((item) => item.id !== id)));
    }
    return outcome;
  }
}

const UNTOLD = 'untold ';
let untold = 0;

/** Whether the server knows it by its id: until then, nothing can be done with it. */
export const isTold = ({ id }: Item) => id !== '' && !id.startsWith(UNTOLD);

/** Some servers tell photos without an id. */
const keyOf = (item: Item) => item.id || JSON.stringify(item);

/** What is told of something that the user has added; each item can be one thing only. */
const claimed = new WeakSet<Item>();

/** Lays the item over the list that had `before`, until the list tells it. */
function layOver<One extends Item>(
  { item, isIt, isFirst }: Addition<One>,
  before: readonly One[],
): Lay<readonly One[]> {
  untold += 1;
  const own = { ...item, id: `${UNTOLD}${untold}` } as One;
  const known = new Set(before.map(keyOf));
  let toldAs = '';
  return (items) => {
    const told = items.find((one) =>
      toldAs ? keyOf(one) === toldAs : !known.has(keyOf(one)) && !claimed.has(one) && isIt(one),
    );
    if (told) {
      toldAs = keyOf(told);
      claimed.add(told);
    }
    // It may be deleted by now.
    if (toldAs) return items;
    return isFirst ? [own, ...items] : [...items, own];
  };
}
