import { createContext, useContext, useEffect } from 'react';
import { model } from '../model/model';

/** Whether no other screen lies over this one. */
export const OnTop = createContext(true);

/** Whether the user has the screen before them: on top of the others, and the app in front. */
export const useIsScreenVisible = (): boolean => useContext(OnTop) && model.isAppInForeground;

/**
 * Reads what the screen shows whenever the user comes to it. On a screen above, in another tab or on another
 * device it may have changed since. `read` may return what ends it; `subject` is whose it is.
 */
export function useRefreshOnShow(read: () => (() => void) | undefined, subject?: unknown): void {
  const isInFront = useIsScreenVisible();
  useEffect(() => (isInFront ? read() : undefined), [isInFront, subject]);
}
