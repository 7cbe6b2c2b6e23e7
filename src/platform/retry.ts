import { sleep } from './clock';
import { platform } from './platform';

const RETRY_DELAY_MS = 2000;

/**
 * Thrown if a part of the app can never be loaded by this page, however often it retries. Only a reload
 * helps.
 */
export class MissingChunkError extends Error {}

/** Repeats the work until it succeeds. `onFailure` can delay the next attempt. */
export async function retryUntilDone<Result>(
  work: () => Promise<Result>,
  onFailure: (error: unknown) => unknown,
): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    await onFailure(error);
    await sleep(platform.clock, RETRY_DELAY_MS);
    return retryUntilDone(work, onFailure);
  }
}
