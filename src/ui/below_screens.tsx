import { type ReactNode, useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';

const place = () => document.getElementById('below')!;

/**
 * What has to be seen whatever the user looks at stands below all screens and dialogs. It takes its own
 * room there, so that it covers nothing.
 */
export function BelowScreens({ children }: { readonly children: ReactNode }) {
  useLayoutEffect(standInSight, []);
  return createPortal(children, place());
}

/** An iPhone's keyboard covers the lower end of the page, where others make the page smaller. */
function standInSight(): () => void {
  const seen = window.visualViewport!;
  const stand = () => {
    const end = seen.offsetTop + seen.height * seen.scale;
    const keyboard = Math.max(0, document.documentElement.clientHeight - end);
    place().style.setProperty('--keyboard', `${keyboard}px`);
  };
  stand();
  seen.addEventListener('resize', stand);
  return () => seen.removeEventListener('resize', stand);
}
