import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';

const PAUSE_MS = 2000;

/**
 * Loads a part of the app as soon as the network lets it through; the rest can be used meanwhile.
 * `onLost` is called when it doesn't come at the first attempt.
 */
export async function loadPatiently<Part>(
  load: () => Promise<Part>,
  onLost?: () => void,
): Promise<Part> {
  try {
    return await load();
  } catch {
    onLost?.();
    await sleep(platform.clock, PAUSE_MS);
    return loadPatiently(load);
  }
}
