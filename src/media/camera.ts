import { makeAutoObservable, observableRef } from 'mobx';
import { platform } from '../platform/platform';
import { CAMERA } from './media_access';

/** The phone's camera while it is open; observable. */
export class Camera {
  /** The picture, without sound; null while the camera is closed. */
  stream: MediaStream | null = null;
  /** The phone changes between its cameras, and has none open for a moment. */
  private isSwitching = false;
  private isFrontCamera = true;
  /** The newest wish: what an older one opens later is closed at once. */
  private request = {};

  constructor(
    /** Called when another camera took over, or none has. */
    private readonly onChange: () => void,
    /** Called with the reason when the device has taken the camera away, and has no other. */
    private readonly onLost: (reason: unknown) => void,
  ) {
    makeAutoObservable<Camera, 'onChange' | 'onLost' | 'request'>(this, {
      stream: observableRef,
      onChange: false,
      onLost: false,
      request: false,
    });
  }

  /** Whether the user shows something, be it in a moment. */
  get isOn(): boolean {
    return this.stream !== null || this.isSwitching;
  }

  get track(): MediaStreamTrack | null {
    return this.stream?.getVideoTracks()[0] ?? null;
  }

  /** False when it was closed meanwhile. Rejects when there is none to be had. */
  async open(): Promise<boolean> {
    if (this.stream) return true;
    const request = {};
    this.request = request;
    const facingMode = this.isFrontCamera ? 'user' : 'environment';
    const opening = platform.liveMedia.open({ video: { ...CAMERA, facingMode } });
    const stream = await opening.catch((error) => {
      if (this.request === request) throw error;
    });
    if (this.request !== request || !stream) {
      if (stream) stop(stream);
      return false;
    }
    const track = stream.getVideoTracks()[0]!;
    track.onended = () => void this.replace();
    this.setStream(stream);
    return true;
  }

  /** Changes between front and back; false when there is no other, or it can't be had. */
  async flip(): Promise<boolean> {
    const { stream } = this;
    if (!stream || (await platform.liveMedia.countCameras()) < 2) return false;
    // Switched off meanwhile.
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
    if (this.stream) stop(this.stream);
    this.setStream(null);
  }

  /** Another one may be there: who watches shouldn't notice. */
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

  /** Phones open no second camera beside the first. */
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

/** Gives the devices behind the stream back. */
export function stop(stream: MediaStream): void {
  for (const track of stream.getTracks()) {
    track.onended = null;
    track.stop();
  }
}
