import type { Timer } from '../platform/clock';
import type { PlayedVoice } from '../platform/live_sound';
import { platform } from '../platform/platform';
import { leadsTo, linksOf, type MeshMembers } from './mesh_links';
import { type LinkSignal, PeerLink } from './peer_link';

const CHECK_MS = 250;
/** A voice without a packet for so long has stopped coming: also silence is sent. */
const SILENT_MS = 500;
/** A voice that comes and goes would echo at each change. */
const STEADY_MS = 1000;
/** Before another attempt with somebody who can't be reached. */
const REST_MS = 60_000;

interface MeshRoom extends MeshMembers {
  /** The open microphone, of whoever is on the mic. */
  readonly microphone: MediaStreamTrack | null;
  readonly isSoundMuted: boolean;
}

interface Voice {
  readonly receiver: RTCRtpReceiver;
  readonly player: PlayedVoice;
  lastPacket: number;
  heardAt: number;
  /** Since when it has come without a break. */
  steadySince: number;
}

const NOBODY: MeshRoom = {
  own: 0,
  speakers: [],
  listeners: [],
  microphone: null,
  isSoundMuted: false,
};

/**
 * The voices of the room, from phone to phone. Either all of them are heard here or none: one that
 * only the relay has would else bring the others a second time.
 */
export class MicMesh {
  private room = NOBODY;
  private readonly links = new Map<number, PeerLink>();
  private readonly voices = new Map<number, Voice>();
  private readonly resting = new Set<number>();
  private checks: Timer | null = null;
  private isHeard = false;

  constructor(
    private readonly send: (nameId: number, signal: LinkSignal) => void,
    /** Called when the voices begin to be heard here, and when they no longer are. */
    private readonly onHeardChange: (isHeard: boolean) => void,
    /** Called when somebody can't be reached after all. */
    private readonly onGivenUp: () => void,
  ) {}

  /** Whether others are there, and not one of them can be reached. */
  get isInVain(): boolean {
    const { own, speakers, listeners } = this.room;
    return this.links.size === 0 && [...speakers, ...listeners].some((nameId) => nameId !== own);
  }

  /** Links this phone with whom it speaks to or hears now, and with nobody else. */
  follow(room: MeshRoom): void {
    const before = this.room;
    this.room = room;
    const wanted = linksOf(room);
    for (const nameId of this.links.keys()) {
      if (!wanted.has(nameId)) this.unlink(nameId);
    }
    for (const nameId of wanted) {
      if (!this.links.has(nameId) && !this.resting.has(nameId)) this.link(nameId);
      else if (room.microphone !== before.microphone) this.links.get(nameId)?.update();
      this.listen(nameId);
    }
    this.check();
  }

  /** Whoever is neither heard nor spoken to has no say here. */
  receive(nameId: number, signal: LinkSignal): void {
    this.links.get(nameId)?.receive(signal);
  }

  close(): void {
    this.follow(NOBODY);
  }

  private link(nameId: number): void {
    const link = new PeerLink({
      kinds: ['audio'],
      isPolite: this.room.own > nameId,
      isLeading: () => leadsTo(nameId, this.room),
      trackOf: () => this.room.microphone,
      send: (signal) => this.send(nameId, signal),
      onChange: () => {
        this.listen(nameId);
        this.check();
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
      this.follow(this.room);
    });
    this.onGivenUp();
  }

  private listen(nameId: number): void {
    const link = this.links.get(nameId);
    // Playing costs battery, also while nothing comes.
    const isComing = link?.isConnected && this.room.speakers.includes(nameId);
    const receiver = isComing ? link.receiverOf('audio') : null;
    const known = this.voices.get(nameId);
    if (known?.receiver === receiver) return;
    known?.player.close();
    this.voices.delete(nameId);
    if (!receiver) return;
    this.voices.set(nameId, {
      receiver,
      player: platform.liveSound.playVoice(receiver.track, !this.isHeard),
      lastPacket: 0,
      heardAt: 0,
      steadySince: 0,
    });
  }

  /** While a voice comes, it is watched: it may break off. */
  private check(): void {
    this.checks?.cancel();
    this.checks = this.voices.size > 0 ? platform.clock.after(CHECK_MS, () => this.check()) : null;
    const { own, speakers, isSoundMuted } = this.room;
    const others = speakers.filter((nameId) => nameId !== own);
    const now = platform.clock.now();
    const steady = others.map((nameId) => this.steadyTime(nameId, now));
    const isHeard =
      !isSoundMuted && others.length > 0 && Math.min(...steady) >= (this.isHeard ? 0 : STEADY_MS);
    if (isHeard === this.isHeard) return;
    this.isHeard = isHeard;
    for (const { player } of this.voices.values()) player.setMuted(!isHeard);
    this.onHeardChange(isHeard);
  }

  /** For how long the voice has come, -1 when it doesn't. */
  private steadyTime(nameId: number, now: number): number {
    const voice = this.voices.get(nameId);
    if (!voice) return -1;
    const packet = voice.receiver.getSynchronizationSources()[0]?.rtpTimestamp ?? 0;
    if (packet !== voice.lastPacket) {
      voice.lastPacket = packet;
      if (now - voice.heardAt > SILENT_MS) voice.steadySince = now;
      voice.heardAt = now;
    }
    return now - voice.heardAt > SILENT_MS ? -1 : now - voice.steadySince;
  }
}
