import { type Timer, timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import type { PeerSignal } from '../remote/peer_signal';
import { iceServers } from './ice_servers';
import {
  normalizeSessionDescription,
  readSessionId,
  setRemoteDescription,
} from './session_description';

/** How long to wait for the other side's reply, and then for the connection. */
const REPLY_TIMEOUT_MS = 7000;
/**
 * How long to wait for the other side's first offer before requesting one. Usually the offer arrives
 * without a request.
 */
const FIRST_OFFER_MS = 1200;
const MAX_ATTEMPTS = 3;
const REPAIR_DELAY_MS = 250;
/** Delay before repairing an interrupted link. Most interruptions end sooner. */
const INTERRUPTION_MS = 1200;
const MAX_CANDIDATES = 100;
/** How long a new link may take to connect. Most connect within this time, even on a slow network. */
const CONNECTING_MS = 5000;

export type TrackKind = 'audio' | 'video';

/** A signal that the two phones of a link exchange through the server. */
export type LinkSignal = Pick<
  PeerSignal,
  'kind' | 'sdp' | 'candidate' | 'sdpMid' | 'sdpMLineIndex'
>;

interface LinkOptions {
  /** The kinds of tracks that this link may currently carry, in either direction. */
  readonly kinds: readonly TrackKind[];
  /**
   * Whether this is the polite peer, which yields if both sides send an offer at the same time. Exactly
   * one side must be polite.
   */
  readonly isPolite: boolean;
  /** Whether this side currently sends the offers and the other side answers them. */
  isOfferer(): boolean;
  /** The track that this side currently sends. */
  trackOf(kind: TrackKind): MediaStreamTrack | null;
  /** Whether this side currently expects a track from the other side. */
  expectsTrack(kind: TrackKind): boolean;
  send(signal: LinkSignal): void;
  /** Called when the connection state or the other side's tracks may have changed. */
  onChange(): void;
  /** Called when the other side has closed the connection. The link then sets up a new one. */
  onClosedRemotely?(): void;
  /** Called when all attempts have failed and the link is closed. */
  onGivenUp(): void;
}

/**
 * A connection to one other device. The link sets it up, and repairs it until the link is closed.
 * Signals from the other side that arrive late, twice or broken are ignored.
 *
 * Only one side sends offers, even after the connection was lost. The other side waits for an offer, and
 * requests one if none arrives. Some phones hang up if they receive a second offer while they process
 * the first, or a second answer. So the link waits before it repeats a message.
 *
 * A connected link must also deliver the tracks that this side expects. Some phones never send a track
 * that they didn't have when the link was set up. The link then tells them to close the connection, and
 * sets up a new one. Other phones close the connection as soon as one direction has nothing more to
 * send. It is then set up again for the other direction.
 */
export class PeerLink {
  private connection: RTCPeerConnection | null = null;
  /** The stream to which sent tracks belong. Some phones show a video track only if it belongs to a stream. */
  private stream: MediaStream | null = null;
  /**
   * The session id from the other side's description. It changes when the other side starts a new
   * connection.
   */
  private remoteSessionId = '';
  private candidates: RTCIceCandidateInit[] = [];
  /** The latest offer from the other side. Older offers are no longer answered. */
  private latestOffer: LinkSignal | null = null;
  /** Runs the negotiation steps sequentially, because a connection can't process two at once. */
  private queue = Promise.resolve();
  private attempts = 0;
  private repairTimer: Timer | null = null;
  private cachedBlackTrack: MediaStreamTrack | null = null;
  private isClosed = false;
  private readonly createdAt = platform.clock.now();
  private inbound = { lost: 0, received: 0 };

  constructor(private readonly options: LinkOptions) {
    this.negotiate();
  }

  /** Whether the connection is missing, interrupted or failed. */
  get isLost(): boolean {
    const state = this.connection?.connectionState;
    return !state || state === 'disconnected' || state === 'failed';
  }

  get isConnected(): boolean {
    return this.connection?.connectionState === 'connected';
  }

  /** Whether the link is connected, or new enough that it may still connect. */
  get isPromising(): boolean {
    return this.isConnected || timeSince(platform.clock, this.createdAt) < CONNECTING_MS;
  }

  private get isHealthy(): boolean {
    const { kinds } = this.options;
    const isMissing = (kind: TrackKind) =>
      this.options.expectsTrack(kind) && !this.receiverOf(kind);
    return this.isConnected && !kinds.some(isMissing);
  }

  /** Whether this side has sent an offer and is waiting for the answer. */
  private get isOffering(): boolean {
    return this.connection?.signalingState === 'have-local-offer';
  }

  /** The receiver of the other side's track; null until both sides have negotiated the track. */
  receiverOf(kind: TrackKind): RTCRtpReceiver | null {
    const transceiver = this.transceiverOf(kind);
    const isReceiving = transceiver?.currentDirection?.includes('recv') ?? false;
    return isReceiving ? transceiver!.receiver : null;
  }

  /**
   * The share of audio packets lost since the previous call, from 0 to 1, in the worse direction. Null
   * if neither side sends audio.
   */
  async lostShare(): Promise<number | null> {
    const reports = (await this.connection?.getStats().catch(() => null)) ?? new Map();
    const isSending = !!this.transceiverOf('audio')?.sender.track;
    const shares = isSending ? [0] : [];
    for (const report of reports.values()) {
      // While this side sends no audio, the other side's last report is out of date.
      if (report.type === 'remote-inbound-rtp' && isSending) shares.push(report.fractionLost ?? 0);
      if (report.type !== 'inbound-rtp') continue;
      const { inbound } = this;
      this.inbound = { lost: report.packetsLost, received: report.packetsReceived };
      const lost = this.inbound.lost - inbound.lost;
      const sent = lost + this.inbound.received - inbound.received;
      if (sent > 0) shares.push(lost / sent);
    }
    return shares.length > 0 ? Math.max(...shares) : null;
  }

  /** Call this when the tracks that this side sends or expects have changed. */
  update(): void {
    this.enqueue(async () => {
      await this.updateTracks();
      if (!this.options.kinds.every((kind) => this.canSend(kind))) await this.sendOffer();
      else this.repairIfUnhealthy();
    });
  }

  receive(signal: LinkSignal): void {
    if (signal.kind === 'offer') this.latestOffer = signal;
    this.enqueue(() => this.handleSignal(signal));
  }

  /**
   * Call this when either side has reconnected to the server: the link may have been lost, too, or may
   * be recoverable now.
   */
  retry(): void {
    this.attempts = 0;
    this.negotiate();
  }

  close(): void {
    this.isClosed = true;
    this.repairTimer?.cancel();
    this.closeConnection();
  }

  private enqueue(step: () => Promise<void>): void {
    this.queue = this.queue
      .then(async () => {
        if (!this.isClosed) await step();
      })
      .catch((error) => console.debug(`[Link] ${error}`));
  }

  private negotiate(): void {
    this.scheduleRepair(this.attempts === 0 ? FIRST_OFFER_MS : REPLY_TIMEOUT_MS);
    if (this.options.isOfferer()) this.enqueue(() => this.sendOffer());
  }

  private sendDescription(kind: 'offer' | 'answer'): void {
    this.options.send({ kind, sdp: this.connection?.localDescription?.sdp });
    this.scheduleRepair(REPLY_TIMEOUT_MS);
  }

  private async ensureConnection(): Promise<RTCPeerConnection> {
    if (this.connection) return this.connection;
    this.scheduleRepair(REPLY_TIMEOUT_MS);
    const servers = await iceServers();
    if (this.isClosed) throw new Error('The link was closed while it was being set up');
    const connection = platform.liveMedia.connect({
      bundlePolicy: 'max-bundle',
      iceServers: servers,
    });
    this.connection = connection;
    this.stream = platform.liveMedia.streamOf();
    connection.onicecandidate = ({ candidate }) => {
      if (!candidate?.candidate) return;
      this.options.send({
        kind: 'candidate',
        candidate: candidate.candidate,
        sdpMid: candidate.sdpMid ?? undefined,
        sdpMLineIndex: candidate.sdpMLineIndex ?? undefined,
      });
    };
    connection.onconnectionstatechange = () => this.handleState(connection.connectionState);
    return connection;
  }

  private closeConnection(): void {
    const { connection } = this;
    this.connection = null;
    this.remoteSessionId = '';
    if (!connection) return;
    connection.onicecandidate = null;
    connection.onconnectionstatechange = null;
    connection.close();
  }

  private handleState(state: RTCPeerConnectionState): void {
    this.watchTransport();
    if (this.isHealthy) {
      this.attempts = 0;
      this.repairTimer?.cancel();
    } else if (state === 'disconnected') {
      this.scheduleRepair(INTERRUPTION_MS);
    } else if (state === 'failed') {
      this.scheduleRepair(REPAIR_DELAY_MS);
    }
    this.options.onChange();
  }

  /**
   * Detects immediately that the other side has closed the connection. The connection's own state
   * changes only seconds later.
   */
  private watchTransport(): void {
    const { connection } = this;
    const transport = connection?.getTransceivers()[0]?.receiver.transport;
    if (!transport) return;
    transport.onstatechange = () => {
      if (transport.state !== 'closed') return;
      this.enqueue(async () => {
        if (this.connection !== connection) return;
        this.closeConnection();
        this.scheduleRepair(REPAIR_DELAY_MS);
        this.options.onChange();
        this.options.onClosedRemotely?.();
      });
    };
  }

  /**
   * Repairs a connected link that lacks an expected track: after the negotiation the track will no
   * longer arrive.
   */
  private repairIfUnhealthy(): void {
    if (this.isConnected && !this.isHealthy) this.scheduleRepair(INTERRUPTION_MS);
  }

  /**
   * Schedules a repair, with a longer delay if the other side should act first. This side must act
   * itself if the link is connected, because the link then looks fine to the other side. It must also
   * act if there is no connection, because the other side may not know that this side expects a track.
   */
  private scheduleRepair(milliseconds: number): void {
    const isMissingConnection =
      !this.connection && this.options.kinds.some((kind) => this.options.expectsTrack(kind));
    const canRepairNow =
      (this.options.isOfferer() || this.isConnected || isMissingConnection) && !this.isOffering;
    const delay = canRepairNow ? milliseconds : REPLY_TIMEOUT_MS;
    this.repairTimer?.cancel();
    this.repairTimer = platform.clock.after(delay, () => this.repair());
  }

  private repair(): void {
    if (this.isHealthy || this.isClosed) return;
    this.attempts += 1;
    if (this.attempts > MAX_ATTEMPTS) {
      // Keep the link open, because it still carries the tracks that this side sends.
      if (this.isConnected) return;
      this.close();
      this.options.onGivenUp();
      return;
    }
    if (this.isConnected) {
      this.options.send({ kind: 'bye' });
      this.enqueue(async () => this.closeConnection());
    }
    if (!this.options.isOfferer()) this.options.send({ kind: 'renegotiate' });
    this.negotiate();
  }

  private transceiverOf(kind: TrackKind): RTCRtpTransceiver | undefined {
    return this.connection?.getTransceivers().find(({ receiver }) => receiver.track.kind === kind);
  }

  /** Whether the track can be sent without a new offer from this side. */
  private canSend(kind: TrackKind): boolean {
    if (!this.options.trackOf(kind)) return true;
    if (!this.connection) return !this.options.isOfferer();
    if (!this.connection.remoteDescription || this.isOffering) return true;
    return this.transceiverOf(kind)?.currentDirection?.includes('send') ?? false;
  }

  /**
   * Sent in place of the video when this side stops sending it. Otherwise the other side would keep
   * showing the last frame.
   */
  private get blackTrack(): MediaStreamTrack {
    this.cachedBlackTrack ??= platform.liveMedia.createBlackTrack();
    return this.cachedBlackTrack;
  }

  private async updateTracks(): Promise<void> {
    for (const transceiver of this.connection?.getTransceivers() ?? []) {
      const kind = transceiver.receiver.track.kind as TrackKind;
      const isWanted =
        this.options.kinds.includes(kind) && transceiver === this.transceiverOf(kind);
      // Always negotiate both directions, so that adding a track later needs no new offer.
      transceiver.direction = isWanted ? 'sendrecv' : 'inactive';
      const { sender } = transceiver;
      const track = isWanted ? this.options.trackOf(kind) : null;
      const nextTrack = kind === 'video' && sender.track ? (track ?? this.blackTrack) : track;
      if (sender.track !== nextTrack) await sender.replaceTrack(nextTrack);
      // `setStreams` is missing in older browsers.
      if (this.stream) sender.setStreams?.(this.stream);
    }
  }

  private async sendOffer(): Promise<void> {
    // Replaces a lost connection. A working one is kept, and without an ICE restart, because some phones
    // lose the sound after a restart.
    if (this.connection?.remoteDescription && !this.isConnected) this.closeConnection();
    const connection = await this.ensureConnection();
    // An unanswered offer is sent again unchanged.
    if (connection.signalingState === 'stable') {
      for (const kind of this.options.kinds) {
        if (!this.transceiverOf(kind)) connection.addTransceiver(kind);
      }
      await this.updateTracks();
      await connection.setLocalDescription();
    }
    this.sendDescription('offer');
  }

  private async handleSignal(signal: LinkSignal): Promise<void> {
    const { kind, sdp = '', ...candidate } = signal;
    switch (kind) {
      case 'offer':
        await this.handleOffer(signal, normalizeSessionDescription(sdp));
        break;
      case 'answer':
        await this.handleAnswer(normalizeSessionDescription(sdp));
        break;
      case 'renegotiate':
        if (this.options.isOfferer() && !this.isOffering) await this.sendOffer();
        break;
      case 'candidate':
        if (!candidate.candidate) return;
        this.candidates = [...this.candidates.slice(1 - MAX_CANDIDATES), candidate];
        await this.addCandidates();
    }
  }

  private async handleOffer(offer: LinkSignal, sdp: string): Promise<void> {
    let connection = await this.ensureConnection();
    if (offer !== this.latestOffer || (this.isOffering && !this.options.isPolite)) return;
    if (connection.localDescription && this.remoteSessionId !== readSessionId(sdp)) {
      // The other side has started a new connection, which the existing one can't join. Also replace a
      // connection whose own first offer crossed this one: browsers wouldn't reuse the tracks planned
      // for that offer.
      this.closeConnection();
      connection = await this.ensureConnection();
    }
    // If this side has sent another offer on this connection at the same time, the browser rolls that one back.
    await setRemoteDescription(connection, 'offer', sdp);
    this.remoteSessionId = readSessionId(sdp);
    await this.updateTracks();
    await connection.setLocalDescription();
    // Another offer has arrived in the meantime, so the other side no longer expects an answer to this one.
    if (offer !== this.latestOffer) return;
    this.sendDescription('answer');
    await this.addCandidates();
    this.repairIfUnhealthy();
    this.options.onChange();
  }

  private async handleAnswer(sdp: string): Promise<void> {
    const { connection } = this;
    if (!connection || !this.isOffering) return;
    if (this.remoteSessionId && this.remoteSessionId !== readSessionId(sdp)) {
      this.closeConnection();
      await this.sendOffer();
      return;
    }
    await setRemoteDescription(connection, 'answer', sdp);
    this.remoteSessionId = readSessionId(sdp);
    await this.addCandidates();
    this.repairIfUnhealthy();
    this.options.onChange();
  }

  /** Adds the pending ICE candidates. They may arrive before the description that they belong to. */
  private async addCandidates(): Promise<void> {
    const { connection } = this;
    if (!connection?.remoteDescription) return;
    const candidates = this.candidates;
    this.candidates = [];
    for (const candidate of candidates) {
      await connection.addIceCandidate(candidate).catch(() => {
        this.candidates.push(candidate);
      });
    }
  }
}
