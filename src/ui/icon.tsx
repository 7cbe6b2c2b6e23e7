import styles from './icon.module.css';

interface IconProps {
  /** The address of an SVG picture of one colour. */
  src: string;
  /** In pixels. */
  size?: number;
}

/** A small picture in the colour of the text around it. Whatever holds it bears the name. */
export function Icon({ src, size = 24 }: IconProps) {
  const mask = `url("${src}")`;
  return (
    <span
      aria-hidden="true"
      className={styles.icon}
      style={{ width: size, height: size, maskImage: mask, WebkitMaskImage: mask }}
    />
  );
}
