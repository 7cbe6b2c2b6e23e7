/*
 * Draws the loading indicator, alone or centered in a busy page.
 */
import styles from './loading.module.css';

/** A loading indicator that fills the page. */
export function Loading() {
  return (
    <div aria-busy="true" className={styles.page}>
      <LoadingLines />
    </div>
  );
}

/**
 * With `pathLength` 4, the dashes draw a quarter of each circle, whatever its radius.
 */
export function LoadingLines() {
  return (
    <svg aria-hidden="true" className={styles.lines} viewBox="0 0 70 70">
      {[33, 27, 21, 15, 9].map((radius) => (
        <circle cx="35" cy="35" key={radius} pathLength="4" r={radius} strokeDasharray="1 3" />
      ))}
    </svg>
  );
}
