import { platform } from '../platform/platform';

let lastTime = 0;

/**
 * The current time in microseconds, which servers expect in this app's ids. Never returns the same value
 * twice.
 */
export function uniqueTime(): number {
  lastTime = Math.max(lastTime + 1, Math.floor(platform.clock.now() * 1000));
  return lastTime;
}
