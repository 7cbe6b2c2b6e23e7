import { type Outcome, settle } from '../../remote/outcome';

interface Addition<Item> {
  /** What the user adds: with the same one again they try again. */
  readonly draft: unknown;
  /** What the server has told of the list so far, null for nothing. */
  readonly known: readonly Item[] | null;
  /** Whether the item could be this one: others add to the list too. */
  readonly isIt: (item: Item) => boolean;
  readonly request: () => Promise<Outcome>;
}

/**
 * What the user adds to one of the server's lists. To the server each request is another one, so what
 * got no answer is looked for in the list: at once, and before it is sent again.
 */
export class Additions<Item extends { readonly id: string }> {
  private unanswered: unknown = null;

  constructor(private readonly read: () => Promise<readonly Item[] | null>) {}

  async add({ draft, known, isIt, request }: Addition<Item>): Promise<Outcome> {
    const ids = known?.map(({ id }) => id);
    const isAdded = (items: readonly Item[]) =>
      ids !== undefined && items.some((item) => !ids.includes(item.id) && isIt(item));
    let outcome: Outcome = { status: 'unanswered' };
    if (draft === this.unanswered) outcome = await settle(outcome, this.read, isAdded);
    if (outcome.status !== 'done') outcome = await settle(request(), this.read, isAdded);
    this.unanswered = outcome.status === 'unanswered' ? draft : null;
    return outcome;
  }
}
