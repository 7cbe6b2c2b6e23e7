import { createContext, useContext, useEffect } from 'react';
import { model } from '../model/model';

/** Whether no other screen covers this one. */
export const TopScreenContext = createContext(true);

/** Whether the user can see the screen: nothing covers it, and the app is in the foreground. */
export const useIsScreenVisible = (): boolean =>
  useContext(TopScreenContext) && model.isAppInForeground;

/**
 * Calls `read` whenever the screen becomes visible, because its data may have changed on another
 * screen, in another tab or on another device. Also calls it when `subject` changes. `read` may
 * return a cleanup function.
 */
export function useRefreshOnShow(read: () => (() => void) | undefined, subject?: unknown): void {
  const isInFront = useIsScreenVisible();
  useEffect(() => (isInFront ? read() : undefined), [isInFront, subject]);
}
