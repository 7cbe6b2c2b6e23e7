import { sleep } from './clock';
import { platform } from './platform';

const RETRY_DELAY_MS = 2000;

/** A part of the app that this page can't get any more, however often it asks: only a new page can. */
export class MissingChunkError extends Error {}

/** Does it again and again until it succeeds; `onFailure` may hold up the next attempt. */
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
