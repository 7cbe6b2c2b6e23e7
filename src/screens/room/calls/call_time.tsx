import { platform } from '../../../platform/platform';
import { useRerenderAfter } from '../../../ui/use_rerender_after';
import { formatSeconds } from '../mic/countdown';

/** The duration of the call in minutes and seconds; an hour is shown as 60 minutes. */
export function CallTime({ connectedAt }: { readonly connectedAt: number }) {
  const elapsedMs = Math.max(0, platform.clock.now() - connectedAt);
  useRerenderAfter(1000 - (elapsedMs % 1000));
  return (
    <time aria-live="off" dir="ltr">
      {formatSeconds(Math.floor(elapsedMs / 1000), false)}
    </time>
  );
}
