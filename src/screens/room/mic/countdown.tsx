import { useEffect, useReducer } from 'react';
import { platform } from '../../../platform/platform';

interface CountdownProps {
  /** Epoch milliseconds. */
  readonly endsAt: number;
}

/** The time that is left, redrawn alone and exactly when its digits change. */
export function Countdown({ endsAt }: CountdownProps) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const left = Math.max(0, endsAt - platform.clock.now());
  // After every drawing, also one for another reason.
  useEffect(() => {
    if (left === 0) return;
    const timer = platform.clock.after(left % 1000 || 1000, redraw);
    return () => timer.cancel();
  });
  return <time dir="ltr">{formatSeconds(Math.ceil(left / 1000))}</time>;
}

export function formatSeconds(seconds: number): string {
  const parts = [Math.floor(seconds / 60) % 60, seconds % 60];
  if (seconds >= 3600) parts.unshift(Math.floor(seconds / 3600));
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}
