import { useLayoutEffect, useRef } from 'react';
import styles from './stream_view.module.css';

interface StreamViewProps {
  readonly stream: MediaStream;
  readonly label: string;
  /** Mirrors the video, for users who are looking at themselves. */
  readonly isMirrored?: boolean | undefined;
}

/** The video of a stream, without its sound. */
export function StreamView({ stream, label, isMirrored = false }: StreamViewProps) {
  const video = useRef<HTMLVideoElement>(null);
  useLayoutEffect(() => {
    const element = video.current!;
    element.srcObject = stream;
    return () => {
      element.srcObject = null;
    };
  }, [stream]);
  return (
    <video
      aria-label={label}
      autoPlay
      className={styles.view}
      data-mirrored={isMirrored}
      disablePictureInPicture
      muted
      playsInline
      ref={video}
    />
  );
}
