import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { noticeHeight } from '../../../ui/screen_area';
import { useRoom } from '../room_context';
import styles from './stage.module.css';

/**
 * The chat, with everything that is over it or beside it. Panels can be dragged only within this
 * area, so they never cover the message field.
 */
export function Stage({ children }: { readonly children: ReactNode }) {
  const { windows } = useRoom();
  const stage = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current: element } = stage;
    if (!element) return;
    // Ignores the height of a notice, so that no window folds while one is shown.
    const measure = () => windows.setHeight(element.offsetHeight + noticeHeight());
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, [windows]);
  return (
    <div className={styles.stage} ref={stage}>
      {children}
    </div>
  );
}
