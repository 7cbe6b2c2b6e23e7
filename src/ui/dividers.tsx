import styles from './dividers.module.css';

interface CustomDividerProps {
  readonly thickness: number;
  readonly color: string;
}

/** A line that takes no room of its own. */
export function CustomDivider({ thickness, color }: CustomDividerProps) {
  return <hr className={styles.divider} style={{ borderTopWidth: thickness, color }} />;
}

/** Between the entries of a menu. */
export function MenuDivider() {
  return (
    <div className={styles.menu}>
      <CustomDivider color="#e3e6ea" thickness={0.6} />
    </div>
  );
}
