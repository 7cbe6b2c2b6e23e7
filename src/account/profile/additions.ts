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
 * got no answer is looked for in the list: at once, and before anything is sent again.
 */
export class Additions<Item extends { readonly id: string }> {
  /** What got no answer last, and the list before it. */
  private doubt: Pick<Addition<Item>, 'draft' | 'known'> | null = null;

  constructor(private readonly read: () => Promise<readonly Item[] | null>) {}

  async add({ draft, known, isIt, request }: Addition<Item>): Promise<Outcome> {
    const hasCome = (before: readonly Item[] | null, now: readonly Item[]) =>
      before !== null && now.some((item) => isIt(item) && before.every(({ id }) => id !== item.id));
    const { doubt } = this;
    const now = doubt || !known ? await this.read() : known;
    if (doubt?.known && draft === doubt.draft) {
      // Sent unseen, it could be there twice.
      if (!now) return { status: 'unanswered' };
      if (hasCome(doubt.known, now)) {
        this.doubt = null;
        return { status: 'done', reply: {} };
      }
    }
    const outcome = await settle(request(), this.read, (items) => hasCome(now, items));
    this.doubt = outcome.status === 'unanswered' ? { draft, known: now } : null;
    return outcome;
  }
}
