import { type ReactNode, useCallback, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import styles from './use_player.module.css';

interface Player {
  /** 'off' before the first play, and again once the clip has been scrolled out of view. */
  readonly state: 'off' | 'loading' | 'playing' | 'paused' | 'failed';
  /** The clip's video element. It fills its nearest positioned ancestor. */
  readonly picture: ReactNode;
  readonly pause: () => void;
  /** Must be called during a tap: otherwise phones block the sound. */
  readonly play: () => void;
  readonly playFromStart: () => void;
}

/** Plays a short clip once. Loads nothing before the first play. */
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
      // Without this, the element would keep its decoder and its connection to the server for a while.
      element.removeAttribute('src');
      element.load();
    };
  }, []);

  const play = () => {
    if (!video.current) flushSync(() => setState('loading'));
    // Permanent failures are reported by the element's `error` event.
    video.current
      ?.play()
      .catch(() => setState((current) => (current === 'loading' ? 'paused' : current)));
  };
  return {
    state,
    picture: state !== 'off' && state !== 'failed' && (
      // biome-ignore lint/a11y/useMediaCaption: there are no captions for clips that people send.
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
