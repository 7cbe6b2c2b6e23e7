interface TintedPictureProps {
  /** The address of an SVG picture of one colour. */
  readonly src: string;
  /** In pixels. */
  readonly size: number;
}

/** A picture file in the colour of the text around it. Whatever holds it bears the name. */
export function TintedPicture({ src, size }: TintedPictureProps) {
  const mask = `url("${src}") center / contain no-repeat`;
  return (
    <span
      aria-hidden="true"
      style={{
        flex: 'none',
        width: size,
        height: size,
        background: 'currentcolor',
        mask,
        WebkitMask: mask,
      }}
    />
  );
}
