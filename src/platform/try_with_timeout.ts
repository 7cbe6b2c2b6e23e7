import { sleep } from './clock';
import { platform } from './platform';

const LONGEST_WAIT_MS = 2000;

/** Waits for a step, but neither long nor for its failure; a slow one goes on behind the scenes. */
export async function tryWithTimeout<Result>(
  step: () => Result,
  longestMs = LONGEST_WAIT_MS,
): Promise<Awaited<Result> | undefined> {
  const done = (async () => step())().catch((error) => {
    console.debug('[Step]', error);
    return undefined;
  });
  const late = sleep(platform.clock, longestMs).then(() => undefined);
  return Promise.race([done, late]);
}
