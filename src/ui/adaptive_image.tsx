import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import styles from './adaptive_image.module.css';

export interface ImageBox {
  /** In pixels. Without a width or height, the image fills its container in that direction. */
  readonly width?: number;
  readonly height?: number;
  readonly fit?: 'cover' | 'contain';
  /** Loads the image only when it is about to become visible. For long lists. */
  readonly isLazy?: boolean;
}

/** Shorter waits aren't noticed. */
const LONG_WAIT_MS = 1000;

interface AdaptiveImageProps extends ImageBox {
  /** URLs of the same image, tried in this order. */
  readonly sources: readonly string[];
  /** The description for screen readers; empty for decorative images. */
  readonly label?: string;
  /** Shown in the image's place if loading takes long. */
  readonly loading?: ReactNode;
  /** A color behind images with transparent parts. */
  readonly background?: string;
  /** Shown if none of the URLs works. */
  readonly fallback: ReactNode;
  readonly onLoad?: () => void;
}

/** Shows an image from the first URL that works. */
export function AdaptiveImage(props: AdaptiveImageProps) {
  // The key resets the state, so that another image starts with its own first URL.
  return <ImageFromSources key={props.sources.join('\n')} {...props} />;
}

function ImageFromSources({
  sources,
  label = '',
  loading,
  background,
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
        style={{ background: background, objectFit: box.fit ?? 'cover' }}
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

/** Takes the space of an image that is missing. */
export function ImagePlaceholder(box: ImageBox) {
  return <span className={styles.box} style={sizeOf(box)} />;
}

/** Shows an already loaded image as a background, without an element that loads it again and fires events. */
export function LoadedImage({ source, ...box }: ImageBox & { readonly source: string }) {
  const background = `url("${source}") center / ${box.fit ?? 'cover'} no-repeat`;
  return <span className={styles.box} style={{ ...sizeOf(box), background }} />;
}

function sizeOf({ width, height }: ImageBox): CSSProperties {
  return { width: width ?? '100%', height: height ?? '100%' };
}
