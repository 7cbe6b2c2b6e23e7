import { loadWithRetry } from '../ui/load_with_retry';
import { CongestionMonitor } from './congestion_monitor';
import type { MicMesh } from './mic_mesh';
import type { LinkSignal } from './peer_link';
import { SeatAudio } from './seat_audio';
import type { VoiceEngine } from './voice_engine';
import {
  chooseVoiceRoutes,
  NOBODY,
  type VoiceParticipants,
  type VoiceRoutes,
} from './voice_routes';

type Relayed = Pick<
  VoiceEngine,
  'relay' | 'isRelaySounding' | 'microphone' | 'inputMuted' | 'setRelayHeard' | 'setRelayYielding'
>;

/** Lets the voices of the room come and go over the ways that there are now. */
export class VoiceSwitcher {
  routes = chooseVoiceRoutes(NOBODY, { relay: 'awaited', isRelaySounding: false }, new Map());
  private room = NOBODY;
  /** Loaded when somebody first speaks. */
  private loading: Promise<MicMesh> | null = null;
  private mesh: MicMesh | null = null;
  private readonly seats = new SeatAudio();
  private readonly congestion = new CongestionMonitor(
    () => [...(this.mesh?.links.values() ?? [])],
    () => this.routes,
    () => this.link(),
  );

  constructor(
    private readonly relayed: Relayed,
    private readonly send: (nameId: number, signal: LinkSignal) => void,
    private readonly onRoutes: (routes: VoiceRoutes) => void,
  ) {}

  apply(room: VoiceParticipants): void {
    const { speakers } = this.room;
    this.room = room;
    // With fewer voices to hear, the line may do.
    const isSpeaking = room.speakers.includes(room.own);
    this.congestion.isFull &&=
      isSpeaking || speakers.every((nameId) => room.speakers.includes(nameId));
    if (room.speakers.length > 0) this.loading ??= this.load();
    this.choose();
    this.link();
  }

  /** Another phone has something to say about its link with this one. */
  receive(nameId: number, signal: LinkSignal): void {
    void this.loading?.then((mesh) => mesh.receive(nameId, signal));
  }

  close(): void {
    this.apply(NOBODY);
  }

  private async load(): Promise<MicMesh> {
    const { MicMesh } = await loadWithRetry(() => import('./mic_mesh'));
    this.mesh = new MicMesh(this.send, () => this.choose());
    this.link();
    return this.mesh;
  }

  private link(): void {
    const { microphone, inputMuted } = this.relayed;
    const isMicMuted = microphone !== null && inputMuted;
    const isLeftToRelay = this.congestion.isFull && this.routes.isRelayEnough;
    this.mesh?.apply({ ...this.room, microphone, isMicMuted, isLeftToRelay });
  }

  private choose(): void {
    this.routes = chooseVoiceRoutes(this.room, this.relayed, this.mesh?.states ?? new Map());
    const { linked, seats, isRelayHeard, isRelayYielding } = this.routes;
    this.mesh?.hear(linked);
    this.relayed.setRelayHeard(isRelayHeard);
    this.relayed.setRelayYielding(isRelayYielding);
    this.seats.listen(this.room.number, seats);
    this.congestion.watch();
    this.onRoutes(this.routes);
  }
}
