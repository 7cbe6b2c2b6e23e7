import type { Timer } from '../platform/clock';
import type { PlayedVoice } from '../platform/live_sound';
import { platform } from '../platform/platform';
import { IncomingVoice } from './incoming_voice';
import { leadsTo, linksOf } from './mesh_links';
import { type LinkSignal, PeerLink } from './peer_link';
import { type LinkState, NOBODY, type VoiceParticipants } from './voice_routes';

const CHECK_MS = 250;
/** A voice that comes and goes would echo at each change. */
const STEADY_MS = 1000;
/** Before another attempt with somebody who can't be reached. */
const REST_MS = 60_000;
/** By then the others have heard from the server that the user is muted, also on a bad network. */
const PAUSE_MS = 10_000;
/** Stands in the descriptions of who takes a pause for one: older versions of this app take it for a lost link. */
const BEARS_PAUSES = 'a=silenceSupp:on - - - -';
/** Other kinds of phones agree to no more while they only listen, and play whatever comes. */
const ONLY_LISTENS = 'a=recvonly';

interface MeshRoom extends VoiceParticipants {
  readonly microphone: MediaStreamTrack | null;
  readonly isMicMuted: boolean;
  /** The phone's line has no room for links. */
  readonly isLeftToRelay: boolean;
}

interface Voice {
  readonly incoming: IncomingVoice;
  readonly player: PlayedVoice;
}

/** The links from phone to phone between the speakers of the room and those who hear it. */
export class MicMesh {
  readonly links = new Map<number, PeerLink>();
  private room: MeshRoom = {
    ...NOBODY,
    microphone: null,
    isMicMuted: false,
    isLeftToRelay: false,
  };
  private heard: readonly number[] = [];
  private readonly voices = new Map<number, Voice>();
  private readonly resting = new Set<number>();
  /** Whose line takes no more links, until they ask for one. */
  private readonly refusing = new Set<number>();
  /** Whose phone takes a pause for one. */
  private readonly bearingPauses = new Set<number>();
  /** Runs until the others know whether the user is muted. */
  private pause: Timer | null = null;
  private checks: Timer | null = null;

  constructor(
    private readonly send: (nameId: number, signal: LinkSignal) => void,
    /** Called whenever the links may have changed, or what comes over them. */
    private readonly onCheck: () => void,
  ) {}

  get states(): ReadonlyMap<number, LinkState> {
    return new Map([...this.links].map(([nameId, link]) => [nameId, this.stateOf(nameId, link)]));
  }

  /** Links this phone with whom it speaks to or hears now, and with nobody else. */
  apply(room: MeshRoom): void {
    const before = this.room;
    this.room = room;
    if (room.isMicMuted !== before.isMicMuted) this.pauseLater();
    const wanted = room.isLeftToRelay ? new Set<number>() : linksOf(room);
    const isNews = (nameId: number) =>
      room.microphone !== before.microphone ||
      room.isMicMuted !== before.isMicMuted ||
      room.speakers.includes(nameId) !== before.speakers.includes(nameId);
    for (const nameId of this.links.keys()) {
      if (!wanted.has(nameId)) this.unlink(nameId);
    }
    for (const nameId of wanted) {
      const isPossible = !this.resting.has(nameId) && !this.refusing.has(nameId);
      if (!this.links.has(nameId) && isPossible) this.link(nameId);
      else if (isNews(nameId)) this.links.get(nameId)?.update();
      this.listen(nameId);
    }
    this.check();
  }

  /** Plays the voices of these, and no others. */
  hear(heard: readonly number[]): void {
    for (const [nameId, { player }] of this.voices) {
      if (heard.includes(nameId) !== this.heard.includes(nameId))
        player.setMuted(!heard.includes(nameId));
    }
    this.heard = heard;
  }

  /** An answer without a description refuses the link, until its sender asks for one. */
  receive(nameId: number, signal: LinkSignal): void {
    const { kind, sdp } = signal;
    if (sdp?.includes(BEARS_PAUSES) || sdp?.includes(ONLY_LISTENS)) this.bearingPauses.add(nameId);
    else if (sdp) this.bearingPauses.delete(nameId);
    if (kind === 'answer' && !sdp) {
      this.unlink(nameId);
      this.refusing.add(nameId);
      this.check();
      return;
    }
    const isAsking = kind === 'offer' || kind === 'renegotiate';
    if (isAsking && this.refusing.delete(nameId)) this.apply(this.room);
    // Without an answer they would try again and again, and then rest when there is room.
    if (isAsking && this.room.isLeftToRelay) this.send(nameId, { kind: 'answer' });
    else this.links.get(nameId)?.receive(signal);
  }

  private stateOf(nameId: number, { isConnected, isPromising }: PeerLink): LinkState {
    const isMuted = this.room.muted.includes(nameId);
    const steadyTime = this.voices.get(nameId)?.incoming.steadyTime(isMuted) ?? -1;
    if (steadyTime >= (this.heard.includes(nameId) ? 0 : STEADY_MS)) return 'steady';
    if (isConnected) return 'standing';
    return isPromising ? 'beginning' : 'lost';
  }

  private link(nameId: number): void {
    const link = new PeerLink({
      kinds: ['audio'],
      isPolite: this.room.own > nameId,
      isLeading: () => leadsTo(nameId, this.room),
      trackOf: () => (this.isPausingFor(nameId) ? null : this.room.microphone),
      awaits: () => this.room.speakers.includes(nameId),
      send: ({ sdp, ...signal }) =>
        this.send(nameId, { ...signal, sdp: sdp && `${sdp}${BEARS_PAUSES}\r\n` }),
      onChange: () => {
        if (this.isPausingFor(nameId)) link.update();
        this.listen(nameId);
        this.check();
      },
      onGivenUp: () => this.rest(nameId),
    });
    this.links.set(nameId, link);
  }

  private pauseLater(): void {
    this.pause?.cancel();
    this.pause = platform.clock.after(PAUSE_MS, () => {
      this.pause = null;
      for (const [nameId, link] of this.links) if (this.isPausingFor(nameId)) link.update();
    });
  }

  /** Whether their link stands without the silence that it would carry. */
  private isPausingFor(nameId: number): boolean {
    return this.room.isMicMuted && !this.pause && this.bearingPauses.has(nameId);
  }

  private unlink(nameId: number): void {
    this.links.get(nameId)?.close();
    this.links.delete(nameId);
    this.voices.get(nameId)?.player.close();
    this.voices.delete(nameId);
  }

  private rest(nameId: number): void {
    this.unlink(nameId);
    this.resting.add(nameId);
    platform.clock.after(REST_MS, () => {
      this.resting.delete(nameId);
      this.apply(this.room);
    });
    this.check();
  }

  private listen(nameId: number): void {
    const link = this.links.get(nameId);
    const { speakers, heardInCall } = this.room;
    // Playing costs battery, also while nothing comes.
    const isComing = link?.isConnected && speakers.includes(nameId) && nameId !== heardInCall;
    const receiver = isComing ? link.receiverOf('audio') : null;
    const known = this.voices.get(nameId);
    if ((known?.incoming.receiver ?? null) === receiver) return;
    known?.player.close();
    this.voices.delete(nameId);
    if (!receiver) return;
    this.voices.set(nameId, {
      incoming: new IncomingVoice(receiver),
      player: platform.liveSound.playVoice(receiver.track, !this.heard.includes(nameId)),
    });
  }

  /** While a voice comes, it is watched: it may break off. So is a link that isn't there yet. */
  private check(): void {
    this.checks?.cancel();
    const isAwaited = [...this.links.values()].some(({ isConnected }) => !isConnected);
    const isOpen = this.voices.size > 0 || isAwaited;
    this.checks = isOpen ? platform.clock.after(CHECK_MS, () => this.check()) : null;
    this.onCheck();
  }
}
