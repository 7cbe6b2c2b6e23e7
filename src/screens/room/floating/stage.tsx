import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { noticeHeight } from '../../../ui/screen_area';
import { useRoom } from '../room_context';
import styles from './stage.module.css';

/**
 * The conversation with everything that lies over it or beside it. Panels can be dragged about in
 * it, and so never cover the message field.
 */
export function Stage({ children }: { readonly children: ReactNode }) {
  const { windows } = useRoom();
  const stage = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current: element } = stage;
    if (!element) return;
    // No window folds for the moment in which a notice stands.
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
