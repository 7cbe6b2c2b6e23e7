import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { noticeHeight } from '../../../ui/screen_area';
import { useRoom } from '../room_context';
import styles from './stage.module.css';

/**
 * The area with the chat and everything over or beside it. Panels can be dragged only within this
 * area, so they never cover the message field.
 */
export function Stage({ children }: { readonly children: ReactNode }) {
  const { windows } = useRoom();
  const stage = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current: element } = stage;
    if (!element) return;
    // Adds the height of a notice that is shown below, so that notices don't cause windows to fold.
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
