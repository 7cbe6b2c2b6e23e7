import { useEffect, useReducer } from 'react';
import { platform } from '../../../platform/platform';
import { formatSeconds } from '../mic/countdown';

/** The duration of the call in minutes and seconds; an hour is shown as 60 minutes. */
export function CallTime({ connectedAt }: { readonly connectedAt: number }) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const elapsedMs = Math.max(0, platform.clock.now() - connectedAt);
  // No dependency array, so that every render restarts the timer.
  useEffect(() => {
    const timer = platform.clock.after(1000 - (elapsedMs % 1000), redraw);
    return () => timer.cancel();
  });
  return (
    <time aria-live="off" dir="ltr">
      {formatSeconds(Math.floor(elapsedMs / 1000), false)}
    </time>
  );
}
