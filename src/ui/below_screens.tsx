import { type ReactNode, useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';

const container = () => document.getElementById('below')!;

/**
 * Shows content that must always be visible, below all screens and dialogs. It takes its own space
 * there, so it doesn't cover anything.
 */
export function BelowScreens({ children }: { readonly children: ReactNode }) {
  useLayoutEffect(stayAboveKeyboard, []);
  return createPortal(children, container());
}

/** The keyboard of iPhones covers the bottom of the page; on other phones it makes the page smaller. */
function stayAboveKeyboard(): () => void {
  const viewport = window.visualViewport!;
  const update = () => {
    const end = viewport.offsetTop + viewport.height * viewport.scale;
    const keyboard = Math.max(0, document.documentElement.clientHeight - end);
    container().style.setProperty('--keyboard', `${keyboard}px`);
  };
  update();
  viewport.addEventListener('resize', update);
  return () => viewport.removeEventListener('resize', update);
}
