import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import styles from './adaptive_image.module.css';

export interface PictureBox {
  /** In pixels; a side that is not given fills what it is put into. */
  readonly width?: number;
  readonly height?: number;
  readonly fit?: 'cover' | 'contain';
  /** One of many that begin out of sight: it is fetched when it comes near. */
  readonly isLazy?: boolean;
}

/** A shorter wait goes by unnoticed. */
const LONG_WAIT_MS = 1000;

interface AdaptiveImageProps extends PictureBox {
  /** Addresses of the same picture, tried in this order. */
  readonly sources: readonly string[];
  /** What the picture tells; nothing when it only decorates what stands beside it. */
  readonly label?: string;
  /** Fills the box when the picture takes long, until it is there. */
  readonly loading?: ReactNode;
  /** A colour behind the picture, which may be cut out. */
  readonly ground?: string;
  /** Stands in when no address gives a picture. */
  readonly fallback: ReactNode;
  readonly onLoad?: () => void;
}

/** A picture from the first of its addresses that has one. */
export function AdaptiveImage(props: AdaptiveImageProps) {
  // Another picture starts again from its own first address.
  return <ImageFromSources key={props.sources.join('\n')} {...props} />;
}

function ImageFromSources({
  sources,
  label = '',
  loading,
  ground,
  fallback,
  onLoad,
  ...box
}: AdaptiveImageProps) {
  const [sourceIndex, setSourceIndex] = useState(0);
  const [loaded, setLoaded] = useState(false);
  const source = sources[sourceIndex];
  if (source === undefined) return fallback;
  return (
    <span className={styles.box} style={sizeOf(box)}>
      {loading && !loaded && <LongWait>{loading}</LongWait>}
      <img
        alt={label}
        decoding="async"
        draggable={false}
        key={source}
        loading={box.isLazy ? 'lazy' : undefined}
        onError={() => setSourceIndex(sourceIndex + 1)}
        onLoad={() => {
          if (loading) setLoaded(true);
          onLoad?.();
        }}
        src={source}
        style={{ background: ground, objectFit: box.fit ?? 'cover' }}
      />
    </span>
  );
}

function LongWait({ children }: { children: ReactNode }) {
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), LONG_WAIT_MS);
    return () => clearTimeout(timer);
  }, []);
  return isLong && children;
}

/** The box of a picture that is not there. */
export function EmptyBox(box: PictureBox) {
  return <span className={styles.box} style={sizeOf(box)} />;
}

/** A picture that the browser has already. No element loads it, and so no event tells of it. */
export function PaintedBox({ source, ...box }: PictureBox & { readonly source: string }) {
  const background = `url("${source}") center / ${box.fit ?? 'cover'} no-repeat`;
  return <span className={styles.box} style={{ ...sizeOf(box), background }} />;
}

function sizeOf({ width, height }: PictureBox): CSSProperties {
  return { width: width ?? '100%', height: height ?? '100%' };
}
