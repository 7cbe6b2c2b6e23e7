import { useEffect, useReducer } from 'react';
import { platform } from '../platform/platform';

/** Re-renders the component after this time; never if it is null. */
export function useRerenderAfter(ms: number | null): void {
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  // No dependency array, so that every render restarts the timer.
  useEffect(() => {
    if (ms === null) return;
    const timer = platform.clock.after(ms, rerender);
    return () => timer.cancel();
  });
}
