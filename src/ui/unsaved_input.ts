import { useEffect, useRef } from 'react';
import { tr } from '../i18n/translations';
import { goBack, onBack } from './back';
import { confirm } from './confirm';

/** Each function returns whether its screen or dialog has input that would be lost. */
const unsavedChecks = new Set<() => boolean>();

/**
 * Asks for confirmation before the user leaves a screen or dialog with input that was neither saved
 * nor sent. `isUnsaved` is called when they try to leave, and returns whether anything would be
 * lost.
 */
export function useUnsaved(isTouched: boolean, isUnsaved = () => true): void {
  const latestIsUnsaved = useRef(isUnsaved);
  latestIsUnsaved.current = isUnsaved;
  useEffect(() => {
    if (!isTouched) return;
    const unmounted = new AbortController();
    const isUnsavedNow = () => latestIsUnsaved.current();
    unsavedChecks.add(isUnsavedNow);
    const removeBackHandler = onBack(async () => {
      if (isUnsavedNow() && !(await confirmDiscard(unmounted.signal))) return;
      unregister();
      goBack();
    });
    const unregister = () => {
      unsavedChecks.delete(isUnsavedNow);
      removeBackHandler();
    };
    return () => {
      unregister();
      unmounted.abort();
    };
  }, [isTouched]);
}

/**
 * Asks for confirmation before all screens are closed, if any of them has unsaved input. Resolves
 * with true if they may be closed.
 */
export async function confirmCloseAll(): Promise<boolean> {
  return ![...unsavedChecks].some((isUnsaved) => isUnsaved()) || confirmDiscard();
}

const confirmDiscard = (signal?: AbortSignal) =>
  confirm({
    title: tr('unsaved_title'),
    text: tr('unsaved_text'),
    action: tr('unsaved_discard'),
    ...(signal && { signal }),
  });
