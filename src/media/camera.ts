import { makeAutoObservable, observableRef } from 'mobx';
import { platform } from '../platform/platform';
import { CAMERA_CONSTRAINTS } from './media_access';

/** The phone's camera; observable. */
export class Camera {
  /** The camera's video, without sound; null while the camera is closed. */
  stream: MediaStream | null = null;
  /** The camera is being switched or replaced. In the meantime none is open. */
  private isSwitching = false;
  private isFrontCamera = true;
  /**
   * Identifies the latest call of `open` or `close`. A camera that an older call opens is closed
   * immediately.
   */
  private request = {};

  constructor(
    /** Called after another camera has taken over, or after none could. */
    private readonly onChange: () => void,
    /** Called with the reason when the device has taken the camera away and no other can be opened. */
    private readonly onLost: (reason: unknown) => void,
  ) {
    makeAutoObservable<Camera, 'onChange' | 'onLost' | 'request'>(this, {
      stream: observableRef,
      onChange: false,
      onLost: false,
      request: false,
    });
  }

  /** Whether the camera is open or about to be, after a switch. */
  get isOn(): boolean {
    return this.stream !== null || this.isSwitching;
  }

  get track(): MediaStreamTrack | null {
    return this.stream?.getVideoTracks()[0] ?? null;
  }

  /** Resolves with false if the camera was closed in the meantime. Rejects if none can be opened. */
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
   * Switches between the front and back camera. Resolves with false if there is no other, or if it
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

  /** Opens a camera again after one was lost. If the device has another one, viewers should hardly notice. */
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

  /** Closes the camera first: phones can't open a second one next to it. */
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

/** Releases the devices behind the stream. */
export function stopStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) {
    track.onended = null;
    track.stop();
  }
}
