import type { CSSProperties, ReactNode } from 'react';
import styles from './floating.module.css';

interface FloatingProps {
  /** Where the panel was dragged to, as `useDrag` tells; null while it has its own place. */
  readonly place: CSSProperties | null;
  /** The panel. */
  readonly children: ReactNode;
}

/** Lets a panel leave its place between the others and float over the conversation. */
export function Floating({ place, children }: FloatingProps) {
  return (
    <div className={place ? styles.floating : styles.docked} style={place ?? undefined}>
      {children}
    </div>
  );
}
