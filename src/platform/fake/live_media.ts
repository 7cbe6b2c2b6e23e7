import type { LiveMedia } from '../live_media';

/** A device without camera, whose connections never come about. */
export class FakeLiveMedia implements LiveMedia {
  readonly canShareScreen = false;
  /** What the app asked to open. */
  readonly wishes: MediaStreamConstraints[] = [];

  connect(): RTCPeerConnection {
    throw new Error('Only a browser connects to another');
  }

  async open(wish: MediaStreamConstraints): Promise<MediaStream> {
    this.wishes.push(wish);
    throw new Error('There is no such device');
  }

  async openScreen(): Promise<MediaStream> {
    throw new Error('There is no screen');
  }

  async countCameras(): Promise<number> {
    return 0;
  }

  streamOf(): MediaStream {
    throw new Error('There is no picture');
  }
}
