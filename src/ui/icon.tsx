import styles from './icon.module.css';

interface IconProps {
  /** The outline of a symbol, as `build/icon_outlines` imports it. */
  src: string;
  /** In pixels. */
  size?: number;
}

/** A small picture in the colour of the text around it. Whatever holds it bears the name. */
export function Icon({ src, size = 24 }: IconProps) {
  return (
    <span aria-hidden="true" className={styles.icon} style={{ width: size, height: size }}>
      <svg aria-hidden="true" viewBox="0 -960 960 960">
        <path d={src} />
      </svg>
    </span>
  );
}
