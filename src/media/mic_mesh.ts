import type { Timer } from '../platform/clock';
import type { VoicePlayer } from '../platform/live_sound';
import { platform } from '../platform/platform';
import { IncomingVoice } from './incoming_voice';
import { chooseMeshLinks, sendsOfferTo } from './mesh_links';
import { type LinkSignal, PeerLink } from './peer_link';
import { type LinkState, NO_PARTICIPANTS, type VoiceParticipants } from './voice_routes';

const CHECK_INTERVAL_MS = 250;
/**
 * How long a voice must arrive without interruption before its link replaces the relay. Each switch
 * between link and relay causes an audible echo.
 */
const STEADY_MS = 1000;
/** Delay before trying again to connect to an unreachable phone. */
const RETRY_DELAY_MS = 60_000;
/**
 * How long a muted microphone keeps sending silence. After this time the server has told the other
 * phones that the user is muted, even on a bad network.
 */
const PAUSE_DELAY_MS = 10_000;
/**
 * Added to session descriptions to show that this client accepts pauses in the audio. Older versions of
 * this app mistake a pause for a lost link.
 */
const SUPPORTS_PAUSES = 'a=silenceSupp:on - - - -';
/** Other clients include this in their answer while they only listen. They accept pauses, too. */
const RECEIVE_ONLY = 'a=recvonly';

interface MeshRoom extends VoiceParticipants {
  readonly microphone: MediaStreamTrack | null;
  readonly isMicMuted: boolean;
  /** Whether the relay carries all voices because the phone's connection is too slow for links. */
  readonly isLeftToRelay: boolean;
}

interface Voice {
  readonly incoming: IncomingVoice;
  readonly player: VoicePlayer;
}

/** Manages the direct links between this phone and the room's speakers and listeners. */
export class MicMesh {
  readonly links = new Map<number, PeerLink>();
  private room: MeshRoom = {
    ...NO_PARTICIPANTS,
    microphone: null,
    isMicMuted: false,
    isLeftToRelay: false,
  };
  private playedNameIds: readonly number[] = [];
  private readonly voices = new Map<number, Voice>();
  private readonly unreachable = new Set<number>();
  /** Members who declined a link because their connection is too slow. Removed when they request a link. */
  private readonly declined = new Set<number>();
  /** Members whose clients accept a pause in the audio. */
  private readonly supportsPauses = new Set<number>();
  /**
   * Runs until the server has had time to tell the other phones that the user muted or unmuted the
   * microphone.
   */
  private pauseTimer: Timer | null = null;
  private checkTimer: Timer | null = null;

  constructor(
    private readonly send: (nameId: number, signal: LinkSignal) => void,
    /** Called whenever the links, or the voices that arrive over them, may have changed. */
    private readonly onCheck: () => void,
  ) {}

  get states(): ReadonlyMap<number, LinkState> {
    return new Map([...this.links].map(([nameId, link]) => [nameId, this.stateOf(nameId, link)]));
  }

  /** How loudly this member's voice arrives over their link, from 0 to 100; 0 without a link. */
  linkLevelOf(nameId: number): number {
    return this.voices.get(nameId)?.incoming.level ?? 0;
  }

  /** Opens links to everybody to whom the user speaks or listens, and closes all others. */
  apply(room: MeshRoom): void {
    const previous = this.room;
    this.room = room;
    if (room.isMicMuted !== previous.isMicMuted) this.schedulePause();
    const wantedLinks = room.isLeftToRelay ? new Set<number>() : chooseMeshLinks(room);
    const isChanged = (nameId: number) =>
      room.microphone !== previous.microphone ||
      room.isMicMuted !== previous.isMicMuted ||
      room.speakers.includes(nameId) !== previous.speakers.includes(nameId);
    for (const nameId of this.links.keys()) {
      if (!wantedLinks.has(nameId)) this.closeLink(nameId);
    }
    for (const nameId of wantedLinks) {
      const isAllowed = !this.unreachable.has(nameId) && !this.declined.has(nameId);
      if (!this.links.has(nameId) && isAllowed) this.openLink(nameId);
      else if (isChanged(nameId)) this.links.get(nameId)?.update();
      this.updateVoice(nameId);
    }
    this.checkVoices();
  }

  /** Plays the voices of these members and mutes all others. */
  playVoices(nameIds: readonly number[]): void {
    for (const [nameId, { player }] of this.voices) {
      if (nameIds.includes(nameId) !== this.playedNameIds.includes(nameId))
        player.setMuted(!nameIds.includes(nameId));
    }
    this.playedNameIds = nameIds;
  }

  /**
   * Handles a member's signal. An answer without a session description declines the link until that
   * member requests one.
   */
  receive(nameId: number, signal: LinkSignal): void {
    const { kind, sdp } = signal;
    if (sdp?.includes(SUPPORTS_PAUSES) || sdp?.includes(RECEIVE_ONLY))
      this.supportsPauses.add(nameId);
    else if (sdp) this.supportsPauses.delete(nameId);
    if (kind === 'answer' && !sdp) {
      this.closeLink(nameId);
      this.declined.add(nameId);
      this.checkVoices();
      return;
    }
    const isLinkRequest = kind === 'offer' || kind === 'renegotiate';
    if (isLinkRequest && this.declined.delete(nameId)) this.apply(this.room);
    // Declines explicitly. Without a reply, the other phone would use up its attempts, and then wait
    // even if there is enough bandwidth again.
    if (isLinkRequest && this.room.isLeftToRelay) this.send(nameId, { kind: 'answer' });
    else this.links.get(nameId)?.receive(signal);
  }

  private stateOf(nameId: number, { isConnected, isPromising }: PeerLink): LinkState {
    const isMuted = this.room.mutedSpeakers.includes(nameId);
    const steadyTime = this.voices.get(nameId)?.incoming.steadyTime(isMuted) ?? -1;
    if (steadyTime >= (this.playedNameIds.includes(nameId) ? 0 : STEADY_MS)) return 'steady';
    if (isConnected) return 'connected';
    return isPromising ? 'connecting' : 'lost';
  }

  private openLink(nameId: number): void {
    const link = new PeerLink({
      kinds: ['audio'],
      isPolite: this.room.ownNameId > nameId,
      isOfferer: () => sendsOfferTo(nameId, this.room),
      trackOf: () => (this.isPausingFor(nameId) ? null : this.room.microphone),
      expectsTrack: () => this.room.speakers.includes(nameId),
      send: ({ sdp, ...signal }) =>
        this.send(nameId, { ...signal, sdp: sdp && `${sdp}${SUPPORTS_PAUSES}\r\n` }),
      onChange: () => {
        if (this.isPausingFor(nameId)) link.update();
        this.updateVoice(nameId);
        this.checkVoices();
      },
      onGivenUp: () => this.retryLater(nameId),
    });
    this.links.set(nameId, link);
  }

  private schedulePause(): void {
    this.pauseTimer?.cancel();
    this.pauseTimer = platform.clock.after(PAUSE_DELAY_MS, () => {
      this.pauseTimer = null;
      for (const [nameId, link] of this.links) if (this.isPausingFor(nameId)) link.update();
    });
  }

  /** Whether to send nothing to that member, instead of the silence of a muted microphone. */
  private isPausingFor(nameId: number): boolean {
    return this.room.isMicMuted && !this.pauseTimer && this.supportsPauses.has(nameId);
  }

  private closeLink(nameId: number): void {
    this.links.get(nameId)?.close();
    this.links.delete(nameId);
    this.voices.get(nameId)?.player.close();
    this.voices.delete(nameId);
  }

  private retryLater(nameId: number): void {
    this.closeLink(nameId);
    this.unreachable.add(nameId);
    platform.clock.after(RETRY_DELAY_MS, () => {
      this.unreachable.delete(nameId);
      this.apply(this.room);
    });
    this.checkVoices();
  }

  private updateVoice(nameId: number): void {
    const link = this.links.get(nameId);
    const { speakers, heardInCall } = this.room;
    // Playing a voice drains the battery even if nothing arrives.
    const isExpected = link?.isConnected && speakers.includes(nameId) && nameId !== heardInCall;
    const receiver = isExpected ? link.receiverOf('audio') : null;
    const current = this.voices.get(nameId);
    if ((current?.incoming.receiver ?? null) === receiver) return;
    current?.player.close();
    this.voices.delete(nameId);
    if (!receiver) return;
    this.voices.set(nameId, {
      incoming: new IncomingVoice(receiver),
      player: platform.liveSound.playVoice(receiver.track, !this.playedNameIds.includes(nameId)),
    });
  }

  /** Polls for interrupted voices and for links that aren't connected yet. */
  private checkVoices(): void {
    this.checkTimer?.cancel();
    const isConnecting = [...this.links.values()].some(({ isConnected }) => !isConnected);
    const isCheckNeeded = this.voices.size > 0 || isConnecting;
    this.checkTimer = isCheckNeeded
      ? platform.clock.after(CHECK_INTERVAL_MS, () => this.checkVoices())
      : null;
    this.onCheck();
  }
}
