import { useEffect, useState } from 'react';

/**
 * Returns a signal that is aborted when the component is unmounted, so that late replies can be
 * ignored. To check whether a late reply may still open something, use `rememberScreen`.
 */
export function useUnmountSignal(): AbortSignal {
  const [controller] = useState(() => new AbortController());
  useEffect(() => () => controller.abort(), [controller]);
  return controller.signal;
}
