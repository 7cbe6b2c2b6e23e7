import { DEFAULT_BOX } from '../../platform/boxes';
import { platform } from '../../platform/platform';
import { integerOf, listOf, mapOf, textOf } from '../../text/lenient';

const KEPT = 'unanswered_orders';
/** After that, the same order is meant as another one. */
const LONGEST_DOUBT_MS = 24 * 3_600_000;

/**
 * The ids by which the server knows an order again. One that got no answer keeps its id, also when
 * the app is closed meanwhile: asked for once more, it is still the same order, and paid once.
 */
export const requestIds = {
  async for(question: string, prefix: string): Promise<string> {
    const now = Math.floor(platform.clock.now());
    const unanswered = (await readUnanswered()).filter(
      ({ since }) => now - since < LONGEST_DOUBT_MS,
    );
    const known = unanswered.find((order) => order.question === question);
    if (known) return known.id;
    const id = `${prefix}-${crypto.randomUUID()}`;
    await write([...unanswered, { question, id, since: now }]);
    return id;
  },

  async forget(question: string): Promise<void> {
    await write((await readUnanswered()).filter((order) => order.question !== question));
  },
};

type Unanswered = { readonly question: string; readonly id: string; readonly since: number };

async function readUnanswered(): Promise<readonly Unanswered[]> {
  const kept = listOf((await platform.boxes.open(DEFAULT_BOX)).read(KEPT)).map(mapOf);
  return kept.map(({ question, id, since }) => ({
    question: textOf(question),
    id: textOf(id),
    since: integerOf(since),
  }));
}

async function write(orders: readonly Unanswered[]): Promise<void> {
  const box = await platform.boxes.open(DEFAULT_BOX);
  // A device that refuses still remembers until the app ends.
  await box.write(KEPT, orders).catch((error) => console.debug('[Store]', error));
}
