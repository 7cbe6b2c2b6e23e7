import type { Clock } from '../platform/clock';
import { timeSince } from '../platform/clock';
import type { UdpSocket } from '../platform/network';
import { smoothedLevel } from './input_level';
import { SpeechMixer } from './speech_mixer';
import { type VoiceKeys, VoicePackets } from './voice_packets';

const PROBE_INTERVAL_MS = 12_000;
const MIN_REPORT_INTERVAL_MS = 1000;
/**
 * Reports traffic only after several frames: each report wakes the page, and the microphone's level
 * meter needs no faster updates.
 */
const FRAMES_PER_REPORT = 4;

/** Commands from the page to the voice worker. */
export type VoiceCommand =
  | {
      readonly type: 'open';
      readonly host: string;
      readonly port: number;
      readonly keys: VoiceKeys;
    }
  /**
   * Sends a probe to the relay once the server has announced this phone. The relay learns the phone's
   * address from the probe.
   */
  | { readonly type: 'probe' }
  | { readonly type: 'mute'; readonly input: boolean; readonly output: boolean }
  /** Makes the relay's audio yield to the links when these carry all voices, or may do so soon. */
  | { readonly type: 'yield'; readonly isYielding: boolean }
  /** The port that delivers the microphone's samples; null once the microphone is closed. */
  | { readonly type: 'microphone'; readonly port: MessagePort | null }
  | { readonly type: 'loudspeaker'; readonly port: MessagePort };

export type VoiceEvent =
  | { readonly type: 'opened'; readonly localPort: number }
  | { readonly type: 'failed'; readonly reason: string }
  | { readonly type: 'closed' }
  | { readonly type: 'relay'; readonly state: RelayStatus }
  /** Sent several times a second while the user speaks, and once a second while other speakers are heard. */
  | { readonly type: 'traffic'; readonly traffic: VoiceTraffic };

/**
 * A relay is `silent` until its first packet arrives. A silent relay may still carry voices, because
 * some relays never answer probes.
 */
export type RelayStatus = 'silent' | 'responding' | 'lost';

interface VoiceTraffic {
  readonly inputLevel: number;
  /** The number of frames from the microphone, whether or not they could be sent. */
  readonly capturedFrames: number;
  /**
   * The number of frames that contain any sound. Even a quiet room has some sound; a microphone that the
   * phone has muted has none.
   */
  readonly audibleFrames: number;
  readonly voiceSendPackets: number;
  readonly voiceRecvPackets: number;
  readonly voiceRecvControlPackets: number;
  readonly voiceRecvBadPackets: number;
}

export const NO_TRAFFIC: VoiceTraffic = {
  inputLevel: 0,
  capturedFrames: 0,
  audibleFrames: 0,
  voiceSendPackets: 0,
  voiceRecvPackets: 0,
  voiceRecvControlPackets: 0,
  voiceRecvBadPackets: 0,
};

export type OpenUdp = (clock: Clock, host: string) => Promise<UdpSocket>;

/**
 * The voice connection between this phone and the relay. It runs in a worker, so that a page that is
 * busy rendering doesn't delay the audio. This helps only in Chromium: in other browsers, a worker's
 * network traffic has to wait for the page.
 */
export class VoiceConnection {
  private packets: VoicePackets | null = null;
  private socket: Promise<UdpSocket> | null = null;
  private relay: { readonly socket: UdpSocket; readonly port: number } | null = null;
  private microphone: MessagePort | null = null;
  private loudspeaker: MessagePort | null = null;
  private readonly mixer: SpeechMixer;
  private muted = { input: false, output: false };
  private isYielding = false;
  private traffic = NO_TRAFFIC;
  private lastReceiveReportAt = 0;
  private relayStatus: RelayStatus | 'unknown' | 'probed' = 'unknown';
  /**
   * Whether the relay answers probes. A relay that doesn't is silent while nobody speaks, and must not
   * count as lost.
   */
  private answersProbes = false;
  /**
   * Whether the relay has sent validly signed speech. From then on, other speech is discarded. Probes
   * don't count, because the relay may return this phone's own probes unchanged.
   */
  private hasSignedVoice = false;
  // Signing and verifying packets is asynchronous. The queues keep the packets in order.
  private sendQueue = Promise.resolve();
  private receiveQueue = Promise.resolve();

  constructor(
    private readonly openUdp: OpenUdp,
    private readonly clock: Clock,
    private readonly emit: (event: VoiceEvent) => void,
  ) {
    this.mixer = new SpeechMixer(clock, (frame) => this.loudspeaker?.postMessage(frame));
    clock.every(PROBE_INTERVAL_MS, () => {
      this.checkRelay();
      this.send();
    });
  }

  handleCommand(command: VoiceCommand): void {
    switch (command.type) {
      case 'open':
        void this.open(command.host, command.port, command.keys);
        break;
      case 'probe':
        this.send();
        break;
      case 'mute':
        this.setMuted(command);
        break;
      case 'yield':
        this.isYielding = command.isYielding;
        this.relay?.socket.setYielding(command.isYielding);
        break;
      case 'microphone':
        this.setMicrophone(command.port);
        break;
      case 'loudspeaker':
        this.loudspeaker = command.port;
    }
  }

  private async open(host: string, port: number, keys: VoiceKeys): Promise<void> {
    try {
      this.packets ??= await VoicePackets.create(keys);
      const { packets } = this;
      this.socket ??= this.openUdp(this.clock, host);
      const socket = await this.socket;
      this.relay = { socket, port };
      socket.setListening(!this.muted.output);
      socket.setYielding(this.isYielding);
      socket.onDatagram = (datagram, from) => {
        if (from !== port) return;
        this.answersProbes ||= packets.isControl(datagram);
        this.setRelayStatus('responding');
        if (this.muted.output) return;
        this.receiveQueue = this.receiveQueue.then(() => this.receive(datagram)).catch(() => {});
      };
      socket.onClosed = () => {
        this.socket = null;
        this.relay = null;
        this.emit({ type: 'closed' });
      };
      this.emit({ type: 'opened', localPort: socket.localPort });
    } catch (error) {
      this.socket = null;
      this.emit({ type: 'failed', reason: String(error) });
    }
  }

  /** Detects a relay that is unreachable or down, although the server still announces it. */
  private checkRelay(): void {
    if (this.relayStatus === 'responding' && this.answersProbes) this.relayStatus = 'probed';
    else if (this.relayStatus === 'probed') this.setRelayStatus('lost');
    else if (this.relayStatus === 'unknown' && this.relay) this.setRelayStatus('silent');
  }

  private setRelayStatus(status: RelayStatus): void {
    const isChange =
      status !== 'responding' || this.relayStatus === 'silent' || this.relayStatus === 'lost';
    this.relayStatus = status;
    if (isChange) this.emit({ type: 'relay', state: status });
  }

  private setMuted(muted: { readonly input: boolean; readonly output: boolean }): void {
    this.muted = muted;
    // Speech that isn't played would still use bandwidth.
    this.relay?.socket.setListening(!muted.output);
    if (muted.input) this.updateTraffic({ inputLevel: 0 });
    if (muted.output) {
      this.loudspeaker?.postMessage(null);
      // Report the next speech immediately, because the page waits for it.
      this.lastReceiveReportAt = 0;
    }
    this.reportTraffic();
  }

  private setMicrophone(port: MessagePort | null): void {
    this.microphone?.close();
    this.microphone = port;
    this.updateTraffic({ inputLevel: 0 });
    if (port) port.onmessage = ({ data }: MessageEvent<Int16Array>) => this.sendFrame(data);
    else this.reportTraffic();
  }

  private sendFrame(frame: Int16Array): void {
    if (this.muted.input) return;
    const { inputLevel, capturedFrames, audibleFrames } = this.traffic;
    this.updateTraffic({
      inputLevel: smoothedLevel(inputLevel, frame),
      capturedFrames: capturedFrames + 1,
      audibleFrames: audibleFrames + (frame.some(Boolean) ? 1 : 0),
    });
    if (capturedFrames % FRAMES_PER_REPORT === 0) this.reportTraffic();
    this.send(new Uint8Array(frame.buffer, frame.byteOffset, frame.byteLength));
  }

  /** Sends the samples, or a probe if there are none. */
  private send(samples: Uint8Array = new Uint8Array()): void {
    // A packet that fails must not block those after it.
    this.sendQueue = this.sendQueue.then(() => this.transmit(samples)).catch(() => {});
  }

  private async transmit(samples: Uint8Array): Promise<void> {
    const { relay, packets } = this;
    if (!relay || !packets) return;
    relay.socket.send(await packets.write(samples), relay.port);
    if (samples.length === 0) return;
    this.updateTraffic({ voiceSendPackets: this.traffic.voiceSendPackets + 1 });
  }

  private async receive(datagram: Uint8Array): Promise<void> {
    const packet = await this.packets!.read(datagram);
    if (packet?.isGenuine && !packet.isControl) this.hasSignedVoice = true;
    if (!packet || (this.hasSignedVoice && !packet.isGenuine)) {
      this.updateTraffic({ voiceRecvBadPackets: this.traffic.voiceRecvBadPackets + 1 });
    } else if (packet.isControl) {
      this.updateTraffic({ voiceRecvControlPackets: this.traffic.voiceRecvControlPackets + 1 });
    } else if (!this.muted.output) {
      this.updateTraffic({ voiceRecvPackets: this.traffic.voiceRecvPackets + 1 });
      this.mixer.add(new Int16Array(packet.samples.buffer, 0, packet.samples.length >> 1));
      if (timeSince(this.clock, this.lastReceiveReportAt) < MIN_REPORT_INTERVAL_MS) return;
      this.lastReceiveReportAt = this.clock.now();
      this.reportTraffic();
    }
  }

  private updateTraffic(change: Partial<VoiceTraffic>): void {
    this.traffic = { ...this.traffic, ...change };
  }

  private reportTraffic(): void {
    this.emit({ type: 'traffic', traffic: this.traffic });
  }
}
