/*
 * Draws empty shapes in the order of the real page: networks, statistics, then cards. A single
 * status label describes them all to screen readers.
 */
import { tr } from '../../i18n/translations';
import styles from './directory_skeleton.module.css';

/**
 * Fixed strings that serve as React keys; add or remove one to change the number of placeholder
 * cards.
 */
const CARDS = ['1', '2', '3', '4', '5', '6', '7', '8'];

/** The placeholder shown while the directory loads for the first time. */
export function DirectorySkeleton() {
  return (
    <div
      aria-busy="true"
      aria-label={tr('rooms_loading')}
      className={styles.skeleton}
      role="status"
    >
      <div className={styles.networks} />
      <div className={styles.stats} />
      {CARDS.map((card) => (
        <div className={styles.card} key={card}>
          <span className={styles.picture} />
          <span className={styles.title} />
          <span className={styles.description} />
        </div>
      ))}
    </div>
  );
}
