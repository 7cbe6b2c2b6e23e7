import { type ReactNode, useCallback, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import styles from './use_player.module.css';

interface Player {
  /** 'off' before the first play, and again once the clip is out of sight. */
  readonly state: 'off' | 'loading' | 'playing' | 'paused' | 'failed';
  /** The picture of the clip, for a box of any size. */
  readonly picture: ReactNode;
  readonly pause: () => void;
  /** To be called within a tap: phones let nothing else start a sound. */
  readonly play: () => void;
  readonly playFromStart: () => void;
}

/** Plays a short clip once. One that has not been played costs nothing. */
export function usePlayer(source: string): Player {
  const video = useRef<HTMLVideoElement>(null);
  const [state, setState] = useState<Player['state']>('off');
  const attach = useCallback((element: HTMLVideoElement) => {
    video.current = element;
    const visibilityObserver = new IntersectionObserver((changes) => {
      if (changes.at(-1)?.isIntersecting === false) setState('off');
    });
    visibilityObserver.observe(element);
    return () => {
      visibilityObserver.disconnect();
      video.current = null;
      // Else it keeps its decoder, and the connection to the server, for a while.
      element.removeAttribute('src');
      element.load();
    };
  }, []);

  const play = () => {
    if (!video.current) flushSync(() => setState('loading'));
    // What keeps it from playing for good is told by the element's error.
    video.current
      ?.play()
      .catch(() => setState((current) => (current === 'loading' ? 'paused' : current)));
  };
  return {
    state,
    picture: state !== 'off' && state !== 'failed' && (
      // biome-ignore lint/a11y/useMediaCaption: Nobody writes captions for what people send.
      <video
        className={styles.video}
        onEnded={({ currentTarget }) => {
          currentTarget.currentTime = 0;
        }}
        onError={() => setState('failed')}
        onPause={() => setState('paused')}
        onPlaying={() => setState('playing')}
        onWaiting={() => setState('loading')}
        playsInline
        ref={attach}
        src={source}
      />
    ),
    pause: () => video.current?.pause(),
    play,
    playFromStart() {
      if (video.current) video.current.currentTime = 0;
      play();
    },
  };
}
