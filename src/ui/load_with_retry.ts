import { MissingChunkError, retryUntilDone } from '../platform/retry';
import { offerRestart } from './restart_prompt';

/**
 * Loads a part of the app as soon as the network lets it through; the rest can be used meanwhile.
 * `onLost` is called when it doesn't come at the first attempt.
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
