import type { Box } from '../platform/boxes';
import { platform } from '../platform/platform';
import { randomHex } from '../text/hex';
import { integerOf, integerOrNull, listOf, mapOf, textOf } from '../text/lenient';

const KEPT = 'unanswered';
const DAY_MS = 24 * 3_600_000;

/** What somebody wanted to buy is nobody else's business, also once they have signed out. */
const openBox = () => platform.boxes.openSecret('requests');

/**
 * The ids by which the server knows something paid again: orders and gifts. What got no answer keeps its
 * id, also when the app is closed meanwhile or the user signs out: asked for once more, it is still the
 * same, and paid once. Who asks is a part of the question.
 */
export const requestIds = {
  /**
   * After `longestDoubtMs`, a day at most, the same question is meant as another one; once `told` has
   * grown since the first time, after the `doneDoubtMs` of that time. Resolves with what was told then.
   */
  async for(
    question: string,
    prefix: string,
    { longestDoubtMs = DAY_MS, doneDoubtMs = 0, told = null }: Doubt = {},
  ): Promise<Asked> {
    const box = await openBox();
    const now = Math.floor(platform.clock.now());
    const unanswered = readUnanswered(box);
    const known = unanswered.find((one) => one.question === question);
    const isDone = told !== null && known?.told != null && told > known.told;
    const longestMs = isDone ? known.doneDoubtMs : longestDoubtMs;
    if (known && now - known.since < longestMs) return known;
    const asked = { question, id: `${prefix}-${randomHex(16)}`, since: now, told, doneDoubtMs };
    const others = unanswered.filter((one) => one !== known && now - one.since < DAY_MS);
    await write(box, [...others, asked]);
    return asked;
  },

  async forget(question: string): Promise<void> {
    const box = await openBox();
    const others = readUnanswered(box).filter((one) => one.question !== question);
    await write(box, others);
  },
};

interface Doubt {
  readonly longestDoubtMs?: number;
  readonly doneDoubtMs?: number;
  /** A number from what the server tells, which grows when it has done what was asked; null for none. */
  readonly told?: number | null;
}

type Asked = {
  readonly id: string;
  readonly told: number | null;
};

type Unanswered = Asked & {
  readonly question: string;
  readonly since: number;
  readonly doneDoubtMs: number;
};

function readUnanswered(box: Box): readonly Unanswered[] {
  const kept = listOf(box.read(KEPT)).map(mapOf);
  return kept.map(({ question, id, since, told, doneDoubtMs }) => ({
    question: textOf(question),
    id: textOf(id),
    since: integerOf(since),
    told: integerOrNull(told),
    doneDoubtMs: integerOf(doneDoubtMs),
  }));
}

async function write(box: Box, unanswered: readonly Unanswered[]): Promise<void> {
  const kept = unanswered.length > 0 ? box.write(KEPT, unanswered) : box.remove(KEPT);
  // A device that refuses still remembers until the app ends.
  await kept.catch((error) => console.debug('[Requests]', error));
}
