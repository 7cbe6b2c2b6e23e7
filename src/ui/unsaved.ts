import { useEffect, useRef } from 'react';
import { tr } from '../i18n/translations';
import { goBack, onBack } from './back';
import { confirm } from './confirm';

/** Each tells whether its screen or dialog holds something that would be lost. */
const unsavedChecks = new Set<() => boolean>();

/**
 * Asks before the user goes back from a screen or dialog that holds what they have typed and
 * neither saved nor sent. `isUnsaved` is for those who find out only when it matters.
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

/** Before everything that is open closes at once. */
export async function mayCloseAll(): Promise<boolean> {
  return ![...unsavedChecks].some((isUnsaved) => isUnsaved()) || confirmDiscard();
}

const confirmDiscard = (signal?: AbortSignal) =>
  confirm({
    title: tr('unsaved_title'),
    text: tr('unsaved_text'),
    action: tr('unsaved_discard'),
    ...(signal && { signal }),
  });
