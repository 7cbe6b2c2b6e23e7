import { type ReactNode, useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';

const container = () => document.getElementById('below')!;

/**
 * What has to be seen whatever the user looks at stands below all screens and dialogs. It takes its own
 * room there, so that it covers nothing.
 */
export function BelowScreens({ children }: { readonly children: ReactNode }) {
  useLayoutEffect(stayAboveKeyboard, []);
  return createPortal(children, container());
}

/** An iPhone's keyboard covers the lower end of the page, where others make the page smaller. */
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
