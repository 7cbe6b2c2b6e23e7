import { sleep } from './clock';
import { platform } from './platform';

const RETRY_DELAY_MS = 2000;

/**
 * Thrown for a part of the app that this page can no longer load, however often it retries. Only a
 * reload helps.
 */
export class MissingChunkError extends Error {}

/** Repeats the work until it succeeds. `onFailure` may delay the next attempt. */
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
