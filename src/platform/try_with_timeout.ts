import { sleep } from './clock';
import { platform } from './platform';

const DEFAULT_TIMEOUT_MS = 2000;

/** Waits for a step, but neither long nor for its failure; a slow one goes on behind the scenes. */
export async function tryWithTimeout<Result>(
  step: () => Result,
  timeoutMs = DEFAULT_TIMEOUT_MS,
): Promise<Awaited<Result> | undefined> {
  const outcome = (async () => step())().catch((error) => {
    console.debug('[Step]', error);
    return undefined;
  });
  const timeout = sleep(platform.clock, timeoutMs).then(() => undefined);
  return Promise.race([outcome, timeout]);
}
