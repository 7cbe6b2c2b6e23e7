import { makeAutoObservable, observableRef } from 'mobx';
import { Camera } from './camera';
import { type LinkSignal, PeerLink } from './peer_link';
import { type RemoteVideo, visibleVideo } from './remote_media';

interface Audience {
  readonly own: number;
  /** Name ids of the members who may watch the user's camera. Nobody else ever receives its video. */
  readonly viewers: ReadonlySet<number>;
  /** Name ids of the members whose cameras the user watches. */
  readonly watched: ReadonlySet<number>;
}

interface CameraEvents {
  send(nameId: number, signal: LinkSignal): void;
  /** Called if no camera can be opened after the current one was lost or switched. */
  onCameraLost(reason: unknown): void;
  /** Called after all attempts to connect to that member have failed. */
  onUnreachable(nameId: number): void;
  /** Called when the member's phone has closed the link. The link is then set up again. */
  onClosedRemotely(nameId: number): void;
}

/**
 * Sends and receives camera video in a room, directly between the phones. Two members who watch each
 * other share one link. `pictureOf` and `isConnectedTo` are observable.
 */
export class CameraMedia {
  readonly camera = new Camera(
    () => this.apply(),
    (reason) => this.events.onCameraLost(reason),
  );
  /** `videos` and `connected` are replaced on each change, because MobX observes only the references. */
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

  /** Opens and closes links according to who watches whom, and whether the camera is open. */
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

  /** Reconnects to that member. Call this when a lost connection may be recoverable. */
  retry(nameId: number): void {
    const link = this.links.get(nameId);
    if (!link?.isConnected) link?.retry();
  }

  /** Ignores signals from members without a link. */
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
      isOfferer: () => this.sendsTo(nameId) && (own < nameId || !this.audience.watched.has(nameId)),
      trackOf: () => (this.sendsTo(nameId) ? this.camera.track : null),
      expectsTrack: () => this.audience.watched.has(nameId),
      send: (signal) => this.events.send(nameId, signal),
      onChange: () => this.updateLinkState(nameId),
      onClosedRemotely: () => this.events.onClosedRemotely(nameId),
      onGivenUp: () => {
        this.links.delete(nameId);
        this.updateLinkState(nameId);
        this.events.onUnreachable(nameId);
      },
    });
    this.links.set(nameId, link);
  }

  /** Updates the member's connection state and video from their link. */
  private updateLinkState(nameId: number): void {
    const link = this.links.get(nameId);
    const connected = new Set(this.connected);
    if (link?.isConnected) connected.add(nameId);
    else connected.delete(nameId);
    if (connected.size !== this.connected.size) this.connected = connected;

    const receiver = this.audience.watched.has(nameId) ? link?.receiverOf('video') : null;
    const current = this.videos.get(nameId) ?? null;
    const video = visibleVideo(receiver?.track, current, () => this.updateLinkState(nameId));
    if (video === current) return;
    const videos = new Map(this.videos);
    if (video) videos.set(nameId, video);
    else videos.delete(nameId);
    this.videos = videos;
  }
}
