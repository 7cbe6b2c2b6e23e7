import type { LiveMedia } from '../live_media';

/** Fake media devices, which can't connect to other phones. */
export class FakeLiveMedia implements LiveMedia {
  readonly canShareScreen = false;
  /** The devices that the user allows the app to open. */
  readonly allowed = new Set<'audio' | 'video'>(['audio', 'video']);
  /** The tracks that are currently open. */
  readonly live: string[] = [];

  connect(): RTCPeerConnection {
    throw new Error('Connections need a real browser');
  }

  async open({ video }: MediaStreamConstraints): Promise<MediaStream> {
    const kind = video ? 'video' : 'audio';
    if (!this.allowed.has(kind)) throw new Error('Permission denied');
    this.live.push(kind);
    const stop = () => void this.live.splice(this.live.indexOf(kind), 1);
    const tracks = [{ kind, enabled: true, stop }];
    const getTracks = () => tracks;
    return { getTracks, getVideoTracks: getTracks } as unknown as MediaStream;
  }

  async openScreen(): Promise<MediaStream> {
    throw new Error('There is no screen to share');
  }

  async countCameras(): Promise<number> {
    return 1;
  }

  createBlackTrack(): MediaStreamTrack {
    return {} as MediaStreamTrack;
  }

  streamOf(): MediaStream {
    return {} as MediaStream;
  }
}
