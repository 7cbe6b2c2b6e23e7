/**
 * Audio and video between devices, as native browser objects. These can't be faked, so code that depends
 * on them is tested in a real browser.
 */
export interface LiveMedia {
  /** Whether the user can share the screen. Most phones can't. */
  readonly canShareScreen: boolean;
  connect(configuration: RTCConfiguration): RTCPeerConnection;
  /** Opens the microphone or camera. Rejects if it can't be opened or the user denies access. */
  open(constraints: MediaStreamConstraints): Promise<MediaStream>;
  /** Asks the user what to share: the screen, a window or a tab. Rejects if the user declines. */
  openScreen(): Promise<MediaStream>;
  countCameras(): Promise<number>;
  createBlackTrack(): MediaStreamTrack;
  /** Combines tracks into a stream that a `video` element can play. */
  streamOf(...tracks: readonly MediaStreamTrack[]): MediaStream;
}
