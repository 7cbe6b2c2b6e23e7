/*
 * Keeps the relay, the links and the seats in step with the room. Each change of the room, and
 * each change reported by the mesh, leads to new routes, which are then passed on to the three
 * kinds of connection. Links are managed by a mesh that is loaded on demand; until then, voices
 * are routed as if there were no links. If the links are congested, they are left to the relay as
 * long as it can carry all voices.
 */
import { loadWithRetry } from '../ui/load_with_retry';
import { CongestionMonitor } from './congestion_monitor';
import type { MicMesh } from './mic_mesh';
import type { LinkSignal } from './peer_link';
import { SeatAudio } from './seat_audio';
import type { VoiceEngine } from './voice_engine';
import {
  chooseVoiceRoutes,
  NO_PARTICIPANTS,
  type VoiceParticipants,
  type VoiceRoutes,
} from './voice_routes';

type RelayAudio = Pick<
  VoiceEngine,
  'relay' | 'isRelayPlaying' | 'microphone' | 'inputMuted' | 'setRelayHeard' | 'setRelayYielding'
>;

/** Plays each voice in the room over one of the available connections: the relay, a link or a seat. */
export class VoiceSwitcher {
  routes = chooseVoiceRoutes(
    NO_PARTICIPANTS,
    { relay: 'pending', isRelayPlaying: false },
    new Map(),
  );
  private participants = NO_PARTICIPANTS;
  /** The module is loaded when somebody in the room speaks for the first time. */
  private meshLoading: Promise<MicMesh> | null = null;
  /**
   * Null until the module has loaded.
   */
  private mesh: MicMesh | null = null;
  private readonly seatAudio = new SeatAudio();
  private readonly congestion = new CongestionMonitor(
    () => [...(this.mesh?.links.values() ?? [])],
    () => this.routes,
    () => this.updateLinks(),
  );

  constructor(
    private readonly relayAudio: RelayAudio,
    private readonly send: (nameId: number, signal: LinkSignal) => void,
    private readonly onRoutes: (routes: VoiceRoutes) => void,
  ) {}

  apply(participants: VoiceParticipants): void {
    const { speakers } = this.participants;
    this.participants = participants;
    // If there are fewer voices to receive, there may be enough bandwidth for links again.
    const isSpeaking = participants.speakers.includes(participants.ownNameId);
    // `&&=` can only clear the congestion, never set it. `speakers` is the previous list: going
    // from [2, 3] to [2] clears it, going from [2] to [2, 3] doesn't.
    this.congestion.isCongested &&=
      isSpeaking || speakers.every((nameId) => participants.speakers.includes(nameId));
    if (participants.speakers.length > 0) this.meshLoading ??= this.loadMesh();
    // The routes come first because `updateLinks` reads `isRelaySufficient` from them.
    this.updateRoutes();
    this.updateLinks();
  }

  linkLevelOf(nameId: number): number {
    return this.mesh?.linkLevelOf(nameId) ?? 0;
  }

  /** Handles a signal from another phone about its link with this one. */
  receive(nameId: number, signal: LinkSignal): void {
    // Signals that arrive during loading wait for the mesh. Before anybody has spoken, they are
    // dropped.
    void this.meshLoading?.then((mesh) => mesh.receive(nameId, signal));
  }

  close(): void {
    this.apply(NO_PARTICIPANTS);
  }

  private async loadMesh(): Promise<MicMesh> {
    const { MicMesh } = await loadWithRetry(() => import('./mic_mesh'));
    this.mesh = new MicMesh(this.send, () => this.updateRoutes());
    // The room may have changed during loading, so the mesh gets the current participants.
    this.updateLinks();
    return this.mesh;
  }

  private updateLinks(): void {
    const { microphone, inputMuted } = this.relayAudio;
    // A microphone that isn't open doesn't count as muted.
    const isMicMuted = microphone !== null && inputMuted;
    const isLeftToRelay = this.congestion.isCongested && this.routes.isRelaySufficient;
    this.mesh?.apply({ ...this.participants, microphone, isMicMuted, isLeftToRelay });
  }

  private updateRoutes(): void {
    this.routes = chooseVoiceRoutes(
      this.participants,
      this.relayAudio,
      this.mesh?.states ?? new Map(),
    );
    const { linkedSpeakers, seats, isRelayHeard, isRelayYielding } = this.routes;
    this.mesh?.playVoices(linkedSpeakers);
    this.relayAudio.setRelayHeard(isRelayHeard);
    this.relayAudio.setRelayYielding(isRelayYielding);
    this.seatAudio.playSeats(this.participants.roomNumber, seats);
    this.congestion.watch();
    // Comes last, so that the connections already follow the new routes when the owner is told.
    this.onRoutes(this.routes);
  }
}
