import type { CSSProperties, ReactNode } from 'react';
import styles from './floating.module.css';

interface FloatingProps {
  /** Where the panel was dragged to, as `useDrag` tells; null while it has its own place. */
  readonly place: CSSProperties | null;
  /** Where it lies among what covers the room, as a z-index. */
  readonly level: number;
  /** The panel. */
  readonly children: ReactNode;
}

/** Lets a panel leave its place between the others and float over the room. */
export function Floating({ place, level, children }: FloatingProps) {
  return (
    <div className={place ? styles.floating : undefined} style={{ ...place, zIndex: level }}>
      {children}
    </div>
  );
}
