import { platform } from '../platform/platform';

/** The video that another phone sends. */
export interface RemoteVideo {
  readonly track: MediaStreamTrack;
  readonly stream: MediaStream;
}

/**
 * Returns the video of a track that can be shown now, or null. Returns the current video if it has the
 * same track. Calls `onUnmute` when frames begin to arrive: the result may then be different.
 */
export function visibleVideo(
  track: MediaStreamTrack | undefined,
  current: RemoteVideo | null,
  onUnmute: () => void,
): RemoteVideo | null {
  if (!track) return null;
  track.onunmute = onUnmute;
  // A muted track is black until its first frame arrives.
  if (track.muted) return null;
  return track === current?.track ? current : { track, stream: platform.liveMedia.streamOf(track) };
}
