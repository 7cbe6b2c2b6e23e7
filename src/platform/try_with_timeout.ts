import { sleep } from './clock';
import { platform } from './platform';

const DEFAULT_TIMEOUT_MS = 2000;

/**
 * Waits for a step, but no longer than the timeout. Never rejects: if the step fails or takes too long,
 * resolves with undefined. A slow step continues in the background.
 */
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
