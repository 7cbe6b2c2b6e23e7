import { useEffect, useReducer } from 'react';
import { platform } from '../../../platform/platform';

interface CountdownProps {
  /** Epoch milliseconds. */
  readonly endsAt: number;
  /** Writes more than an hour as hours, else as many minutes. */
  readonly hasHours?: boolean;
}

/** The time that is left, redrawn alone and exactly when its digits change. */
export function Countdown({ endsAt, hasHours = false }: CountdownProps) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const remainingMs = Math.max(0, endsAt - platform.clock.now());
  // After every drawing, also one for another reason.
  useEffect(() => {
    if (remainingMs === 0) return;
    const timer = platform.clock.after(remainingMs % 1000 || 1000, redraw);
    return () => timer.cancel();
  });
  return <time dir="ltr">{formatSeconds(Math.ceil(remainingMs / 1000), hasHours)}</time>;
}

export function formatSeconds(seconds: number, hasHours: boolean): string {
  const minutes = Math.floor(seconds / 60);
  const parts =
    hasHours && minutes >= 60
      ? [Math.floor(minutes / 60), minutes % 60, seconds % 60]
      : [minutes, seconds % 60];
  return parts.map((part) => String(part).padStart(2, '0')).join(':');
}
