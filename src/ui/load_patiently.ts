import { GonePart, patiently } from '../platform/patiently';
import { offerNewStart } from './new_start';

/**
 * Loads a part of the app as soon as the network lets it through; the rest can be used meanwhile.
 * `onLost` is called when it doesn't come at the first attempt.
 */
export function loadPatiently<Part>(load: () => Promise<Part>, onLost?: () => void): Promise<Part> {
  let tell = onLost;
  return patiently(load, (error) => {
    if (error instanceof GonePart) return offerNewStart().then(() => new Promise(() => {}));
    tell?.();
    tell = undefined;
  });
}
