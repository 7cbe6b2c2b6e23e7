/**
 * Sound and pictures that travel from one device to another, in the terms of browsers. Nothing can
 * stand in for them but a browser: what is built on these is tested in one.
 */
export interface LiveMedia {
  /** Whether the user can let others see the screen: phones mostly can't. */
  readonly canShareScreen: boolean;
  connect(configuration: RTCConfiguration): RTCPeerConnection;
  /** Opens microphone or camera. Rejects when it can't be had, or the user says no. */
  open(wish: MediaStreamConstraints): Promise<MediaStream>;
  /** Asks the user what of the screen to show. Rejects when the answer is no. */
  openScreen(): Promise<MediaStream>;
  countCameras(): Promise<number>;
  /** A picture of nothing. */
  createBlackTrack(): MediaStreamTrack;
  /** Tracks as a stream, which is what a picture on the screen takes. */
  streamOf(...tracks: readonly MediaStreamTrack[]): MediaStream;
}
