import type { CSSProperties, ReactNode } from 'react';
import styles from './floating.module.css';

interface FloatingProps {
  /** The position to which the panel was dragged, from `useDrag`; null while it is docked. */
  readonly place: CSSProperties | null;
  readonly children: ReactNode;
}

/** Shows a panel either docked next to the other panels or floating over the chat. */
export function Floating({ place, children }: FloatingProps) {
  return (
    <div className={place ? styles.floating : styles.docked} style={place ?? undefined}>
      {children}
    </div>
  );
}
