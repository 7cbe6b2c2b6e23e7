import { makeAutoObservable, observableRef } from 'mobx';
import { platform } from '../platform/platform';
import { Camera } from './camera';
import { type LinkSignal, PeerLink } from './peer_link';

interface Audience {
  readonly own: number;
  /** Name ids of whom the user lets see the camera. Nobody else ever gets its picture. */
  readonly viewers: ReadonlySet<number>;
  /** Name ids of whom the user watches. */
  readonly watched: ReadonlySet<number>;
}

interface RemoteVideo {
  readonly track: MediaStreamTrack;
  readonly stream: MediaStream;
}

interface CameraEvents {
  send(nameId: number, signal: LinkSignal): void;
  /** The device has taken the camera away, and has no other. */
  onCameraLost(reason: unknown): void;
  /** The picture can't reach that member, or theirs this phone. */
  onUnreachable(nameId: number): void;
  /** Their phone has closed the link, which is being built anew. */
  onClosedThere(nameId: number): void;
}

/**
 * The pictures of the room's cameras, from phone to phone. Two who watch each other share one link.
 * All that others read of it is observable.
 */
export class CameraMedia {
  readonly camera = new Camera(
    () => this.apply(),
    (reason) => this.events.onCameraLost(reason),
  );
  /** Each change replaces them. */
  private videos: ReadonlyMap<number, RemoteVideo> = new Map();
  private connected: ReadonlySet<number> = new Set();
  private audience: Audience = { own: 0, viewers: new Set(), watched: new Set() };
  private readonly links = new Map<number, PeerLink>();

  constructor(private readonly events: CameraEvents) {
    makeAutoObservable<CameraMedia, 'events' | 'audience' | 'links' | 'videos' | 'connected'>(
      this,
      {
        camera: false,
        events: false,
        audience: false,
        links: false,
        videos: observableRef,
        connected: observableRef,
      },
    );
  }

  /** Brings the links in line with who watches whom, and with whether the camera is open. */
  apply(audience = this.audience): void {
    this.audience = audience;
    const { viewers, watched } = audience;
    const wanted = new Set([...watched, ...(this.camera.isOn ? viewers : [])]);
    for (const [nameId, link] of this.links) {
      if (wanted.has(nameId)) {
        link.update();
      } else {
        link.close();
        this.links.delete(nameId);
      }
      this.updateLinkState(nameId);
    }
    for (const nameId of wanted) if (!this.links.has(nameId)) this.openLink(nameId);
  }

  /** There is reason to think that a lost connection to that member can be had again. */
  retry(nameId: number): void {
    const link = this.links.get(nameId);
    if (!link?.isConnected) link?.retry();
  }

  /** A stranger has nothing to say here. */
  receive(nameId: number, signal: LinkSignal): void {
    this.links.get(nameId)?.receive(signal);
  }

  pictureOf(nameId: number): MediaStream | null {
    return this.videos.get(nameId)?.stream ?? null;
  }

  isConnectedTo(nameId: number): boolean {
    return this.connected.has(nameId);
  }

  hasNoLinkTo(nameId: number): boolean {
    return this.links.get(nameId)?.isLost ?? true;
  }

  close(): void {
    this.camera.close();
    this.apply({ own: 0, viewers: new Set(), watched: new Set() });
  }

  private sendsTo(nameId: number): boolean {
    return this.audience.viewers.has(nameId) && this.camera.isOn;
  }

  private openLink(nameId: number): void {
    const { own } = this.audience;
    const link = new PeerLink({
      kinds: ['video'],
      isPolite: own > nameId,
      isLeading: () => this.sendsTo(nameId) && (own < nameId || !this.audience.watched.has(nameId)),
      trackOf: () => (this.sendsTo(nameId) ? this.camera.track : null),
      awaits: () => this.audience.watched.has(nameId),
      send: (signal) => this.events.send(nameId, signal),
      onChange: () => this.updateLinkState(nameId),
      onClosedThere: () => this.events.onClosedThere(nameId),
      onGivenUp: () => {
        this.links.delete(nameId);
        this.updateLinkState(nameId);
        this.events.onUnreachable(nameId);
      },
    });
    this.links.set(nameId, link);
  }

  /** Takes over what the link to that member now brings. */
  private updateLinkState(nameId: number): void {
    const link = this.links.get(nameId);
    const connected = new Set(this.connected);
    if (link?.isConnected) connected.add(nameId);
    else connected.delete(nameId);
    if (connected.size !== this.connected.size) this.connected = connected;

    const receiver = this.audience.watched.has(nameId) ? link?.receiverOf('video') : null;
    const track = receiver?.track;
    const current = this.videos.get(nameId)?.track;
    // Until the first piece of a picture has come there is only black.
    if (track) track.onunmute = () => this.updateLinkState(nameId);
    const visible = track?.muted ? undefined : track;
    if (visible === current) return;
    const videos = new Map(this.videos);
    videos.delete(nameId);
    if (visible)
      videos.set(nameId, { track: visible, stream: platform.liveMedia.streamOf(visible) });
    this.videos = videos;
  }
}
