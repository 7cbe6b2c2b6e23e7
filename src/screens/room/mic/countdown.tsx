import { useEffect, useReducer } from 'react';
import { platform } from '../../../platform/platform';

interface CountdownProps {
  /** Epoch milliseconds. */
  readonly endsAt: number;
  /** Whether to show an hour or more as hours and minutes. Otherwise the minutes can exceed 59. */
  readonly showsHours?: boolean;
}

/** The remaining time. Only this component re-renders, and only when the digits change. */
export function Countdown({ endsAt, showsHours = false }: CountdownProps) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const remainingMs = Math.max(0, endsAt - platform.clock.now());
  // No dependency array, so that every render restarts the timer.
  useEffect(() => {
    if (remainingMs === 0) return;
    const timer = platform.clock.after(remainingMs % 1000 || 1000, redraw);
    return () => timer.cancel();
  });
  return <time dir="ltr">{formatSeconds(Math.ceil(remainingMs / 1000), showsHours)}</time>;
}

export function formatSeconds(seconds: number, showsHours: boolean): string {
  const minutes = Math.floor(seconds / 60);
  const parts =
    showsHours && minutes >= 60
      ? [Math.floor(minutes / 60), minutes % 60, seconds % 60]
      : [minutes, seconds % 60];
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}
