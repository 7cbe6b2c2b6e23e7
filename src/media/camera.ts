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
    /** Called when another camera took over, and when the device took the camera away. */
    private readonly onChange: () => void,
  ) {
    makeAutoObservable<Camera, 'onChange' | 'wish'>(this, {
      stream: observableRef,
      onChange: false,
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
    track.onended = () => {
      this.close();
      this.onChange();
    };
    this.show(stream);
    return true;
  }

  /** Changes between front and back; false when there is no other, or it can't be had. */
  async flip(): Promise<boolean> {
    const { stream } = this;
    if (!stream || (await platform.liveMedia.countCameras()) < 2) return false;
    // Switched off meanwhile.
    if (this.stream !== stream) return false;
    this.turn();
    try {
      return await this.open();
    } catch {
      this.turn();
      await this.open().catch(() => this.close());
      return false;
    } finally {
      this.onChange();
    }
  }

  close(): void {
    this.wish = {};
    if (this.stream) stop(this.stream);
    this.show(null);
  }

  /** Phones open no second camera beside the first. */
  private turn(): void {
    this.close();
    this.isFront = !this.isFront;
    this.isTurning = true;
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
