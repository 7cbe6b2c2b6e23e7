import { makeAutoObservable, observableRef } from 'mobx';
import { platform } from '../platform/platform';
import { CAMERA } from './media_access';

/** The phone's camera while it is open; observable. */
export class Camera {
  /** The picture, without sound; null while the camera is closed. */
  stream: MediaStream | null = null;
  /** The phone changes between its cameras, and has none open for a moment. */
  private isTurning = false;
  private isFront = true;
  /** The newest wish: what an older one opens later is closed at once. */
  private wish = {};

  constructor(
    /** Called when another camera took over, or none has. */
    private readonly onChange: () => void,
    /** Called with the reason when the device has taken the camera away, and has no other. */
    private readonly onLost: (reason: unknown) => void,
  ) {
    makeAutoObservable<Camera, 'onChange' | 'onLost' | 'wish'>(this, {
      stream: observableRef,
      onChange: false,
      onLost: false,
      wish: false,
    });
  }

  /** Whether the user shows something, be it in a moment. */
  get isOn(): boolean {
    return this.stream !== null || this.isTurning;
  }

  get track(): MediaStreamTrack | null {
    return this.stream?.getVideoTracks()[0] ?? null;
  }

  /** False when it was closed meanwhile. Rejects when there is none to be had. */
  async open(): Promise<boolean> {
    if (this.stream) return true;
    const wish = {};
    this.wish = wish;
    const facingMode = this.isFront ? 'user' : 'environment';
    const opening = platform.liveMedia.open({ video: { ...CAMERA, facingMode } });
    const stream = await opening.catch((error) => {
      if (this.wish === wish) throw error;
    });
    if (this.wish !== wish || !stream) {
      if (stream) stop(stream);
      return false;
    }
    const track = stream.getVideoTracks()[0]!;
    track.onended = () => void this.replace();
    this.show(stream);
    return true;
  }

  /** Changes between front and back; false when there is no other, or it can't be had. */
  async flip(): Promise<boolean> {
    const { stream } = this;
    if (!stream || (await platform.liveMedia.countCameras()) < 2) return false;
    // Switched off meanwhile.
    if (this.stream !== stream) return false;
    this.isFront = !this.isFront;
    try {
      const isOpen = await this.openAnew();
      this.onChange();
      return isOpen;
    } catch {
      this.isFront = !this.isFront;
      await this.replace();
      return false;
    }
  }

  close(): void {
    this.wish = {};
    if (this.stream) stop(this.stream);
    this.show(null);
  }

  /** Another one may be there: who watches shouldn't notice. */
  private async replace(): Promise<void> {
    try {
      await this.openAnew();
      this.onChange();
    } catch (reason) {
      this.close();
      this.onChange();
      this.onLost(reason);
    }
  }

  /** Phones open no second camera beside the first. */
  private openAnew(): Promise<boolean> {
    this.close();
    this.isTurning = true;
    return this.open();
  }

  private show(stream: MediaStream | null): void {
    this.stream = stream;
    this.isTurning = false;
  }
}

/** Gives the devices behind the stream back. */
export function stop(stream: MediaStream): void {
  for (const track of stream.getTracks()) {
    track.onended = null;
    track.stop();
  }
}
