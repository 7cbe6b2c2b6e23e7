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
    // A notice below makes this area smaller. Its height is added back, so that windows don't fold
    // whenever a notice appears.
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
