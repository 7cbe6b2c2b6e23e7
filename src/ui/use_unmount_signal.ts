import { useEffect, useState } from 'react';

/**
 * Fires when the component goes. What it has asked for may come later, and is then for nobody; for what
 * opens after a wait there is `rememberScreen`.
 */
export function useUnmountSignal(): AbortSignal {
  const [controller] = useState(() => new AbortController());
  useEffect(() => () => controller.abort(), [controller]);
  return controller.signal;
}
