import type { Timer } from '../platform/clock';
import type { PlayedVoice } from '../platform/live_sound';
import { platform } from '../platform/platform';
import { IncomingVoice } from './incoming_voice';
import { leadsTo, linksOf, type MeshMembers } from './mesh_links';
import { type LinkSignal, PeerLink } from './peer_link';

const CHECK_MS = 250;
/** A voice that comes and goes would echo at each change. */
const STEADY_MS = 1000;
/** Before another attempt with somebody who can't be reached. */
const REST_MS = 60_000;
/** The others tell every few seconds what they lack. */
const LINE_CHECK_MS = 2000;
/** In a row. What the others tell stands for some 5 s, and so counts more than once. */
const LOSSY_CHECKS = 2;
/** While the relay's sound gives way, the links may still find room. */
const LOSSY_CHECKS_ALONE = 5;
/** Of the sound; more is heard as gaps. */
const MOST_LOST = 0.1;

interface MeshRoom extends MeshMembers {
  /** The open microphone, of whoever is on the mic. */
  readonly microphone: MediaStreamTrack | null;
  /** Whether the relay brings and takes voices. */
  readonly isRelayed: boolean;
  readonly isSoundMuted: boolean;
  /** Who is heard over a private call already, 0 for nobody. */
  readonly heardInCall: number;
}

/** Which voices of the room come from phone to phone. */
export interface LinkedVoices {
  /** By name id. */
  readonly heard: ReadonlySet<number>;
  /** Nobody else speaks. */
  readonly areAll: boolean;
  /** Everybody whom the user hears or speaks to has a link, or may soon have one. */
  readonly isRelaySpare: boolean;
}

interface Voice {
  readonly incoming: IncomingVoice;
  readonly player: PlayedVoice;
}

const NO_LINKS: ReadonlySet<number> = new Set();

const NOBODY: MeshRoom = {
  own: 0,
  speakers: [],
  listeners: [],
  microphone: null,
  isRelayed: false,
  isSoundMuted: false,
  heardInCall: 0,
};

/**
 * The voices of the room, from phone to phone. The relay brings all in one stream: as long as it has
 * one that doesn't come here, it has them all, since each is heard once. Where it brings nothing,
 * whoever comes here is heard.
 */
export class MicMesh {
  private room = NOBODY;
  private readonly links = new Map<number, PeerLink>();
  private readonly voices = new Map<number, Voice>();
  private readonly resting = new Set<number>();
  /** Whose line takes no more links, until they ask for one. */
  private readonly refusing = new Set<number>();
  private checks: Timer | null = null;
  private lineCheck: Timer | null = null;
  /** The user's line doesn't carry what the links bring and take, and the relay's sound. */
  private isLineFull = false;
  private linked: LinkedVoices = { heard: new Set(), areAll: false, isRelaySpare: false };

  constructor(
    private readonly send: (nameId: number, signal: LinkSignal) => void,
    private readonly isRelaySounding: () => boolean,
    /** Called when others than before are heard here. */
    private readonly onHeardChange: (linked: LinkedVoices) => void,
    /** Called when a link to somebody came or went, or can't be had. */
    private readonly onReachChange: () => void,
  ) {}

  /** Whether others are there, and not one of them is reached. */
  get isInVain(): boolean {
    const { own, speakers, listeners } = this.room;
    const isLinked = [...this.links.values()].some(({ isConnected }) => isConnected);
    return !isLinked && [...speakers, ...listeners].some((nameId) => nameId !== own);
  }

  /** Links this phone with whom it speaks to or hears now, and with nobody else. */
  apply(room: MeshRoom): void {
    const before = this.room;
    this.room = room;
    const isSpeaking = room.speakers.includes(room.own);
    // With fewer voices to hear, the line may do.
    this.isLineFull &&=
      isSpeaking || before.speakers.every((nameId) => room.speakers.includes(nameId));
    const wanted = this.isLeftToRelay ? NO_LINKS : linksOf(room);
    const isNews = (nameId: number) =>
      room.microphone !== before.microphone ||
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
    this.watchLine();
  }

  /** An answer without a description refuses the link, until its sender asks for one. */
  receive(nameId: number, signal: LinkSignal): void {
    const { kind, sdp } = signal;
    if (kind === 'answer' && !sdp) {
      this.unlink(nameId);
      this.refusing.add(nameId);
      this.onReachChange();
      return;
    }
    const isAsking = kind === 'offer' || kind === 'renegotiate';
    if (isAsking && this.refusing.delete(nameId)) this.apply(this.room);
    // Without an answer they would try again and again, and then rest when there is room.
    if (isAsking && this.isLeftToRelay) this.send(nameId, { kind: 'answer' });
    else this.links.get(nameId)?.receive(signal);
  }

  close(): void {
    this.apply(NOBODY);
  }

  private get isLeftToRelay(): boolean {
    return this.isLineFull && this.room.isRelayed;
  }

  private link(nameId: number): void {
    const link = new PeerLink({
      kinds: ['audio'],
      isPolite: this.room.own > nameId,
      isLeading: () => leadsTo(nameId, this.room),
      trackOf: () => this.room.microphone,
      awaits: () => this.room.speakers.includes(nameId),
      send: (signal) => this.send(nameId, signal),
      onChange: () => {
        this.listen(nameId);
        this.check();
        this.onReachChange();
      },
      onGivenUp: () => this.rest(nameId),
    });
    this.links.set(nameId, link);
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
    this.onReachChange();
  }

  private listen(nameId: number): void {
    const link = this.links.get(nameId);
    // Playing costs battery, also while nothing comes.
    const isComing = link?.isConnected && this.others.includes(nameId);
    const receiver = isComing ? link.receiverOf('audio') : null;
    const known = this.voices.get(nameId);
    if ((known?.incoming.receiver ?? null) === receiver) return;
    known?.player.close();
    this.voices.delete(nameId);
    if (!receiver) return;
    this.voices.set(nameId, {
      incoming: new IncomingVoice(receiver),
      player: platform.liveSound.playVoice(receiver.track, !this.linked.heard.has(nameId)),
    });
  }

  private watchLine(lossyChecks = 0): void {
    // One link beside a relay that gives way has room: reading how it does would cost battery.
    if (this.links.size < (this.isRelaySpare ? 2 : 1) || this.isLineFull) return;
    this.lineCheck ??= platform.clock.after(LINE_CHECK_MS, async () => {
      const standing = [...this.links.values()].filter(({ isConnected }) => isConnected);
      const lost = await Promise.all(standing.map((link) => link.lostShare()));
      this.lineCheck = null;
      const checks = this.room.isRelayed && this.isTooMuch(lost) ? lossyChecks + 1 : 0;
      this.isLineFull = checks >= (this.isRelaySpare ? LOSSY_CHECKS_ALONE : LOSSY_CHECKS);
      if (this.isLineFull) this.apply(this.room);
      else this.watchLine(checks);
    });
  }

  /** One among several may be lossy by the other side's line. */
  private isTooMuch(lost: readonly number[]): boolean {
    const lossy = lost.filter((share) => share > MOST_LOST).length;
    const all = lost.reduce((sum, share) => sum + share, 0);
    const isShared = lossy > 1 || lossy === lost.length;
    return isShared && all > lost.length * MOST_LOST;
  }

  /** While a voice comes, it is watched: it may break off. So is a link that isn't there yet. */
  private check(): void {
    this.checks?.cancel();
    const isAwaited = [...this.links.values()].some(({ isConnected }) => !isConnected);
    const isOpen = this.voices.size > 0 || isAwaited;
    this.checks = isOpen ? platform.clock.after(CHECK_MS, () => this.check()) : null;
    const { others, linked } = this;
    const steady = others.filter((nameId) => {
      const steadyTime = this.voices.get(nameId)?.incoming.steadyTime ?? -1;
      return steadyTime >= (linked.heard.has(nameId) ? 0 : STEADY_MS);
    });
    const areAll = others.length > 0 && steady.length === others.length;
    const isTurn = !this.room.isSoundMuted && (areAll || !this.isRelaySounding());
    const heard = new Set(isTurn ? steady : []);
    const { isRelaySpare } = this;
    const isKnown = areAll === linked.areAll && isRelaySpare === linked.isRelaySpare;
    if (isKnown && isEqual(heard, linked.heard)) return;
    this.linked = { heard, areAll, isRelaySpare };
    for (const [nameId, { player }] of this.voices) player.setMuted(!heard.has(nameId));
    this.onHeardChange(this.linked);
  }

  private get isRelaySpare(): boolean {
    const { own, speakers, listeners } = this.room;
    const all = speakers.includes(own) ? [...speakers, ...listeners] : speakers;
    const others = all.filter((nameId) => nameId !== own);
    return others.length > 0 && others.every((nameId) => this.links.get(nameId)?.isPromising);
  }

  /** Who speaks and is to be heard over the room. */
  private get others(): readonly number[] {
    const { own, speakers, heardInCall } = this.room;
    return speakers.filter((nameId) => nameId !== own && nameId !== heardInCall);
  }
}

function isEqual(some: ReadonlySet<number>, others: ReadonlySet<number>): boolean {
  return some.size === others.size && [...some].every((nameId) => others.has(nameId));
}
