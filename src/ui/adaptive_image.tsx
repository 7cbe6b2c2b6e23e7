import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import styles from './adaptive_image.module.css';

export interface ImageBox {
  /** In pixels. Defaults to the full width or height of the container. */
  readonly width?: number;
  readonly height?: number;
  readonly fit?: 'cover' | 'contain';
  /** Loads the image only when it is about to scroll into view. For long lists. */
  readonly isLazy?: boolean;
}

/** Delay before the loading indicator appears, since users don't notice shorter waits. */
const LONG_WAIT_MS = 1000;

interface AdaptiveImageProps extends ImageBox {
  /** URLs of the same image, tried in this order. */
  readonly sources: readonly string[];
  /** Alt text for screen readers; empty for decorative images. */
  readonly label?: string;
  /** Shown in the image's place if loading takes more than a moment. */
  readonly loading?: ReactNode;
  /** The background color for images with transparent parts. */
  readonly background?: string;
  /** Shown if none of the URLs can be loaded. */
  readonly fallback: ReactNode;
  readonly onLoad?: () => void;
}

/** Displays an image from the first URL that can be loaded. */
export function AdaptiveImage(props: AdaptiveImageProps) {
  // The key resets the state when the URLs change, so that a new image starts with its first URL.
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

/** An empty box that takes up the space of a missing image. */
export function ImagePlaceholder(box: ImageBox) {
  return <span className={styles.box} style={sizeOf(box)} />;
}

interface LoadedImageProps extends ImageBox {
  readonly source: string;
  /** The background color for images with transparent parts. */
  readonly background?: string;
}

/**
 * Displays an already loaded image by means of a CSS background. An `<img>` would load the image
 * again, and fire events.
 */
export function LoadedImage({ source, background = '', ...box }: LoadedImageProps) {
  const image = `${background} url("${source}") center / ${box.fit ?? 'cover'} no-repeat`;
  return (
    <span
      className={`${styles.box} ${styles.loaded}`}
      style={{ ...sizeOf(box), background: image }}
    />
  );
}

function sizeOf({ width, height }: ImageBox): CSSProperties {
  return { width: width ?? '100%', height: height ?? '100%' };
}
