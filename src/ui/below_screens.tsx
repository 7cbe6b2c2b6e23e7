import { type ReactNode, useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';

const container = () => document.getElementById('below')!;

/**
 * Displays content that must always be visible at the bottom of the page. The screens and dialogs
 * above it shrink to make room, so that nothing is covered.
 */
export function BelowScreens({ children }: { readonly children: ReactNode }) {
  useLayoutEffect(stayAboveKeyboard, []);
  return createPortal(children, container());
}

/** Keeps the content above the keyboard on iPhones, where the keyboard covers the page instead of resizing it. */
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
