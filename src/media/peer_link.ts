import { type Timer, timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import type { PeerSignal } from '../remote/peer_signal';
import { iceServers } from './ice_servers';
import { connectionOf, sessionDescription, setRemoteDescription } from './session_description';

/** How long either side may take for its word, or the two for their connection. */
const REPLY_TIMEOUT_MS = 7000;
/** By then an offer has mostly come that nobody had to ask for. */
const FIRST_OFFER_MS = 1200;
const MAX_ATTEMPTS = 3;
const REPAIR_DELAY_MS = 250;
/** Most interruptions are over by themselves. */
const INTERRUPTION_MS = 1200;
const MAX_CANDIDATES = 100;
/** On a slow line, too, a link mostly stands by then. */
const CONNECTING_MS = 5000;

export type TrackKind = 'audio' | 'video';

/** What the two ends of a link tell each other through the server. */
export type LinkSignal = Pick<
  PeerSignal,
  'kind' | 'sdp' | 'candidate' | 'sdpMid' | 'sdpMLineIndex'
>;

interface LinkOptions {
  /** What can travel over this link now, in either direction. */
  readonly kinds: readonly TrackKind[];
  /** Gives way when both sides offer at the same time: one of the two must, and only one. */
  readonly isPolite: boolean;
  /** Whether this side offers, now; the other one answers. */
  isLeading(): boolean;
  /** What this side sends, now. */
  trackOf(kind: TrackKind): MediaStreamTrack | null;
  /** Whether the other side is to be heard or seen over this link, now. */
  awaits(kind: TrackKind): boolean;
  send(signal: LinkSignal): void;
  /** The connection came or went, or the other side's tracks are others. */
  onChange(): void;
  /** The other side has closed the connection; it is being built anew. */
  onClosedThere?(): void;
  /** No attempt has helped; the link is closed. */
  onGivenUp(): void;
}

/**
 * One connection to one other device, which it sets up, keeps and mends until it is closed. Whatever
 * comes from the other side may be late, twice, or nonsense: it is ignored then, and the link goes on.
 *
 * Only one side begins: it offers, and offers anew when the connection is lost. The other one leaves that
 * to it, and asks for an offer when it has waited in vain. Some phones hang up at a second offer while
 * they are busy with the first, and at a second answer: so each has its time before it is said again.
 *
 * A link that stands is good only if it brings what this side waits for: some phones send nothing that
 * they hadn't when it was built. They are told to forget it, and get a new one. Others close it as soon
 * as there is nothing more to send in one direction: it is built anew for the other one.
 */
export class PeerLink {
  private connection: RTCPeerConnection | null = null;
  /** Some phones show a picture only by the stream that it is said to belong to. */
  private stream: MediaStream | null = null;
  /** Which of the other side's connections this one belongs to. */
  private remoteSessionId = '';
  private candidates: RTCIceCandidateInit[] = [];
  /** The other side's newest: an older one is answered no more. */
  private latestOffer: LinkSignal | null = null;
  /** One step after the other: a connection takes no two at once. */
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

  /** Whether there is no connection, nor one on its way. */
  get isLost(): boolean {
    const state = this.connection?.connectionState;
    return !state || state === 'disconnected' || state === 'failed';
  }

  get isConnected(): boolean {
    return this.connection?.connectionState === 'connected';
  }

  /** Whether it stands, or may soon. */
  get isPromising(): boolean {
    return this.isConnected || timeSince(platform.clock, this.createdAt) < CONNECTING_MS;
  }

  private get isHealthy(): boolean {
    const { kinds } = this.options;
    const isMissing = (kind: TrackKind) => this.options.awaits(kind) && !this.receiverOf(kind);
    return this.isConnected && !kinds.some(isMissing);
  }

  /** The answer may be on its way. */
  private get isOffering(): boolean {
    return this.connection?.signalingState === 'have-local-offer';
  }

  /** What the other side sends, once the two have agreed on it. */
  receiverOf(kind: TrackKind): RTCRtpReceiver | null {
    const transceiver = this.transceiverOf(kind);
    const isReceiving = transceiver?.currentDirection?.includes('recv') ?? false;
    return isReceiving ? transceiver!.receiver : null;
  }

  /**
   * How much of the sound that was sent since the last time has not arrived, from 0 to 1, on the worse way. Null where
   * neither side sends any.
   */
  async lostShare(): Promise<number | null> {
    const reports = (await this.connection?.getStats().catch(() => null)) ?? new Map();
    const isSending = !!this.transceiverOf('audio')?.sender.track;
    const shares = isSending ? [0] : [];
    for (const report of reports.values()) {
      // Of a voice that pauses the other side tells nothing new.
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

  /** What this side sends or waits for has changed. */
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

  /** One of the two has its connection to the server back: their own may be lost, or can be had again. */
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
    if (this.options.isLeading()) this.enqueue(() => this.sendOffer());
  }

  private sendDescription(kind: 'offer' | 'answer'): void {
    this.options.send({ kind, sdp: this.connection?.localDescription?.sdp });
    this.scheduleRepair(REPLY_TIMEOUT_MS);
  }

  private async ensureConnection(): Promise<RTCPeerConnection> {
    if (this.connection) return this.connection;
    this.scheduleRepair(REPLY_TIMEOUT_MS);
    const servers = await iceServers();
    if (this.isClosed) throw new Error('Closed while it opened');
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

  /** The connection itself takes seconds to notice that the other side has closed it. */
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
        this.options.onClosedThere?.();
      });
    };
  }

  /** What a connection that stands doesn't bring by now, it never will. */
  private repairIfUnhealthy(): void {
    if (this.isConnected && !this.isHealthy) this.scheduleRepair(INTERRUPTION_MS);
  }

  /**
   * Or later, where it is the other side's turn. To them a connection that stands is good, and where there is
   * none they may not know what this side waits for.
   */
  private scheduleRepair(milliseconds: number): void {
    const isMissingConnection =
      !this.connection && this.options.kinds.some((kind) => this.options.awaits(kind));
    const canRepairNow =
      (this.options.isLeading() || this.isConnected || isMissingConnection) && !this.isOffering;
    const delay = canRepairNow ? milliseconds : REPLY_TIMEOUT_MS;
    this.repairTimer?.cancel();
    this.repairTimer = platform.clock.after(delay, () => this.repair());
  }

  private repair(): void {
    if (this.isHealthy || this.isClosed) return;
    this.attempts += 1;
    if (this.attempts > MAX_ATTEMPTS) {
      // It carries at least what this side sends.
      if (this.isConnected) return;
      this.close();
      this.options.onGivenUp();
      return;
    }
    if (this.isConnected) {
      this.options.send({ kind: 'bye' });
      this.enqueue(async () => this.closeConnection());
    }
    if (!this.options.isLeading()) this.options.send({ kind: 'renegotiate' });
    this.negotiate();
  }

  private transceiverOf(kind: TrackKind): RTCRtpTransceiver | undefined {
    return this.connection?.getTransceivers().find(({ receiver }) => receiver.track.kind === kind);
  }

  /** Whether the other side expects what this one sends. */
  private canSend(kind: TrackKind): boolean {
    if (!this.options.trackOf(kind)) return true;
    if (!this.connection) return !this.options.isLeading();
    if (!this.connection.remoteDescription || this.isOffering) return true;
    return this.transceiverOf(kind)?.currentDirection?.includes('send') ?? false;
  }

  /** For whom this side shows nothing any more: the last picture would stay there for ever. */
  private get blackTrack(): MediaStreamTrack {
    this.cachedBlackTrack ??= platform.liveMedia.createBlackTrack();
    return this.cachedBlackTrack;
  }

  private async updateTracks(): Promise<void> {
    for (const transceiver of this.connection?.getTransceivers() ?? []) {
      const kind = transceiver.receiver.track.kind as TrackKind;
      const isWanted =
        this.options.kinds.includes(kind) && transceiver === this.transceiverOf(kind);
      // Always both ways: so a track that comes later needs no new agreement.
      transceiver.direction = isWanted ? 'sendrecv' : 'inactive';
      const { sender } = transceiver;
      const track = isWanted ? this.options.trackOf(kind) : null;
      const nextTrack = kind === 'video' && sender.track ? (track ?? this.blackTrack) : track;
      if (sender.track !== nextTrack) await sender.replaceTrack(nextTrack);
      // Older browsers can't.
      if (this.stream) sender.setStreams?.(this.stream);
    }
  }

  private async sendOffer(): Promise<void> {
    // A lost one is built anew. Sound that flows is left alone: after new ways for it some phones hear nothing.
    if (this.connection?.remoteDescription && !this.isConnected) this.closeConnection();
    const connection = await this.ensureConnection();
    // An offer without an answer is repeated as it is.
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
        await this.handleOffer(signal, sessionDescription(sdp));
        break;
      case 'answer':
        await this.handleAnswer(sessionDescription(sdp));
        break;
      case 'renegotiate':
        if (this.options.isLeading() && !this.isOffering) await this.sendOffer();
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
    if (connection.localDescription && this.remoteSessionId !== connectionOf(sdp)) {
      // The other side has begun anew, which an old connection can't follow; nor can one whose first
      // offer crosses this one: browsers would keep what it planned to send apart from what is agreed.
      this.closeConnection();
      connection = await this.ensureConnection();
    }
    // A later offer that crosses this one is taken back by this.
    await setRemoteDescription(connection, 'offer', sdp);
    this.remoteSessionId = connectionOf(sdp);
    await this.updateTracks();
    await connection.setLocalDescription();
    // Another offer has come meanwhile: the other side expects no answer to this one any more.
    if (offer !== this.latestOffer) return;
    this.sendDescription('answer');
    await this.addCandidates();
    this.repairIfUnhealthy();
    this.options.onChange();
  }

  private async handleAnswer(sdp: string): Promise<void> {
    const { connection } = this;
    if (!connection || !this.isOffering) return;
    if (this.remoteSessionId && this.remoteSessionId !== connectionOf(sdp)) {
      this.closeConnection();
      await this.sendOffer();
      return;
    }
    await setRemoteDescription(connection, 'answer', sdp);
    this.remoteSessionId = connectionOf(sdp);
    await this.addCandidates();
    this.repairIfUnhealthy();
    this.options.onChange();
  }

  /** They may come before the description that they belong to. */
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
