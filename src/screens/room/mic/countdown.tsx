import { platform } from '../../../platform/platform';
import { useRerenderAfter } from '../../../ui/use_rerender_after';

interface CountdownProps {
  /** Epoch milliseconds. */
  readonly endsAt: number;
  /** Whether to show an hour or more as hours and minutes. Otherwise the minutes can exceed 59. */
  readonly showsHours?: boolean;
}

/** The remaining time, updated exactly when its digits change. */
export function Countdown({ endsAt, showsHours = false }: CountdownProps) {
  const remainingMs = Math.max(0, endsAt - platform.clock.now());
  useRerenderAfter(remainingMs === 0 ? null : remainingMs % 1000 || 1000);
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
