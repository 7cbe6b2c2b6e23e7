import { MissingChunkError, retryUntilDone } from '../platform/retry';
import { offerRestart } from './restart_prompt';

/**
 * Loads a part of the app in the background, and retries until it succeeds. `onFirstFailure` is
 * called if the first attempt fails. After a `MissingChunkError`, offers a restart instead, and never
 * resolves.
 */
export function loadWithRetry<Part>(
  load: () => Promise<Part>,
  onFirstFailure?: () => void,
): Promise<Part> {
  let reportOnce = onFirstFailure;
  return retryUntilDone(load, (error) => {
    if (error instanceof MissingChunkError) return offerRestart().then(() => new Promise(() => {}));
    reportOnce?.();
    reportOnce = undefined;
  });
}
