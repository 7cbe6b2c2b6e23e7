import { makeAutoObservable, observableRef } from 'mobx';
import { platform } from '../platform/platform';
import { CAMERA_CONSTRAINTS } from './media_access';

/** The phone's camera. Observable. */
export class Camera {
  /** The camera's video, without sound; null while the camera is closed. */
  stream: MediaStream | null = null;
  /** Whether the camera is being switched or replaced. No camera is open in the meantime. */
  private isSwitching = false;
  private isFrontCamera = true;
  /**
   * Identifies the latest call to `open` or `close`. If an older call opens a camera, that camera is
   * closed immediately.
   */
  private request = {};

  constructor(
    /** Called after the camera was switched or replaced, successfully or not. */
    private readonly onChange: () => void,
    /** Called with the error if no camera can be opened after the current one was lost or switched. */
    private readonly onLost: (reason: unknown) => void,
  ) {
    makeAutoObservable<Camera, 'onChange' | 'onLost' | 'request'>(this, {
      stream: observableRef,
      onChange: false,
      onLost: false,
      request: false,
    });
  }

  /** Whether the camera is open, or will be once a switch is complete. */
  get isOn(): boolean {
    return this.stream !== null || this.isSwitching;
  }

  get track(): MediaStreamTrack | null {
    return this.stream?.getVideoTracks()[0] ?? null;
  }

  /**
   * Opens the camera. Resolves with false if it was closed in the meantime, and rejects if no camera can
   * be opened.
   */
  async open(): Promise<boolean> {
    if (this.stream) return true;
    const request = {};
    this.request = request;
    const facingMode = this.isFrontCamera ? 'user' : 'environment';
    const opening = platform.liveMedia.open({ video: { ...CAMERA_CONSTRAINTS, facingMode } });
    const stream = await opening.catch((error) => {
      if (this.request === request) throw error;
    });
    if (this.request !== request || !stream) {
      if (stream) stopStream(stream);
      return false;
    }
    const track = stream.getVideoTracks()[0]!;
    track.onended = () => void this.replace();
    this.setStream(stream);
    return true;
  }

  /**
   * Switches between the front and back cameras. Resolves with false if there is no other camera or it
   * can't be opened.
   */
  async flip(): Promise<boolean> {
    const { stream } = this;
    if (!stream || (await platform.liveMedia.countCameras()) < 2) return false;
    // The camera was switched off in the meantime.
    if (this.stream !== stream) return false;
    this.isFrontCamera = !this.isFrontCamera;
    try {
      const isOpen = await this.reopen();
      this.onChange();
      return isOpen;
    } catch {
      this.isFrontCamera = !this.isFrontCamera;
      await this.replace();
      return false;
    }
  }

  close(): void {
    this.request = {};
    if (this.stream) stopStream(this.stream);
    this.setStream(null);
  }

  /**
   * Opens a camera after the current one was lost. If the device has another camera, viewers should
   * hardly notice.
   */
  private async replace(): Promise<void> {
    try {
      await this.reopen();
      this.onChange();
    } catch (reason) {
      this.close();
      this.onChange();
      this.onLost(reason);
    }
  }

  /** Closes the current camera first, because phones can't open two cameras at once. */
  private reopen(): Promise<boolean> {
    this.close();
    this.isSwitching = true;
    return this.open();
  }

  private setStream(stream: MediaStream | null): void {
    this.stream = stream;
    this.isSwitching = false;
  }
}

/** Stops all tracks of the stream, which releases the camera or microphone. */
export function stopStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) {
    track.onended = null;
    track.stop();
  }
}
