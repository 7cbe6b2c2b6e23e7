import type { Clock } from '../platform/clock';
import { timeSince } from '../platform/clock';
import type { UdpSocket } from '../platform/network';
import { smoothedLevel } from './input_level';
import { SpeechMix } from './speech_mix';
import { type VoiceKeys, VoicePackets } from './voice_packets';

const PROBE_INTERVAL_MS = 12_000;
const MIN_REPORT_INTERVAL_MS = 1000;
/** Each report wakes the page; the eye follows the level of a microphone no quicker. */
const FRAMES_PER_REPORT = 4;

/** What the page asks of its line. */
export type VoiceCommand =
  | {
      readonly type: 'open';
      readonly host: string;
      readonly port: number;
      readonly keys: VoiceKeys;
    }
  /** The relay has heard of this line: it shall see where the line's packets come from. */
  | { readonly type: 'probe' }
  | { readonly type: 'mute'; readonly input: boolean; readonly output: boolean }
  /** Links bring the voices, or may soon: the relay's shall not take the line from them. */
  | { readonly type: 'yield'; readonly isYielding: boolean }
  /** Where the microphone's sound comes from; null once it is closed. */
  | { readonly type: 'microphone'; readonly port: MessagePort | null }
  | { readonly type: 'speaker'; readonly port: MessagePort };

export type VoiceEvent =
  | { readonly type: 'opened'; readonly localPort: number }
  | { readonly type: 'failed'; readonly reason: string }
  | { readonly type: 'closed' }
  | { readonly type: 'relay'; readonly state: RelayStatus }
  /** A few times a second while the user speaks, every second while somebody is heard. */
  | { readonly type: 'traffic'; readonly traffic: VoiceTraffic };

/** Before its first word a relay is silent: some never answer, and carry voices nevertheless. */
export type RelayStatus = 'silent' | 'responding' | 'lost';

interface VoiceTraffic {
  readonly inputLevel: number;
  /** What the microphone gave, whether or not it could be sent. */
  readonly spokenFrames: number;
  /** Those with any sound in them: even a quiet room has some, a microphone that the phone has muted has none. */
  readonly soundingFrames: number;
  readonly voiceSendPackets: number;
  readonly voiceRecvPackets: number;
  readonly voiceRecvControlPackets: number;
  readonly voiceRecvBadPackets: number;
}

export const NO_TRAFFIC: VoiceTraffic = {
  inputLevel: 0,
  spokenFrames: 0,
  soundingFrames: 0,
  voiceSendPackets: 0,
  voiceRecvPackets: 0,
  voiceRecvControlPackets: 0,
  voiceRecvBadPackets: 0,
};

export type OpenUdp = (clock: Clock, host: string) => Promise<UdpSocket>;

/**
 * The way of speech between the devices of this phone and the relay. It runs beside the page, so that
 * a page busy drawing doesn't hold up the sound: in Chromium, while other browsers pass on what a worker
 * sends and gets only when the page has time.
 */
export class VoiceLine {
  private packets: VoicePackets | null = null;
  private socket: Promise<UdpSocket> | null = null;
  private relay: { readonly socket: UdpSocket; readonly port: number } | null = null;
  private microphone: MessagePort | null = null;
  private speaker: MessagePort | null = null;
  private readonly mixer: SpeechMix;
  private muted = { input: false, output: false };
  private isYielding = false;
  private traffic = NO_TRAFFIC;
  private lastReceiveReportAt = 0;
  private relayStatus: RelayStatus | 'unknown' | 'probed' = 'unknown';
  /** Else it says nothing while nobody speaks, and isn't missed. */
  private answersProbes = false;
  /** Once speech was signed, all is. An own probe may come back as it was sent. */
  private hasSignedVoice = false;
  // Signing takes its time; one after the other, packets keep their order.
  private sendQueue = Promise.resolve();
  private receiveQueue = Promise.resolve();

  constructor(
    private readonly openUdp: OpenUdp,
    private readonly clock: Clock,
    private readonly emit: (event: VoiceEvent) => void,
  ) {
    this.mixer = new SpeechMix(clock, (frame) => this.speaker?.postMessage(frame));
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
      case 'speaker':
        this.speaker = command.port;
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

  /** A relay may be out of reach, or have ended, while the server still speaks for it. */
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
    // What isn't played would still fill the phone's line.
    this.relay?.socket.setListening(!muted.output);
    if (muted.input) this.updateTraffic({ inputLevel: 0 });
    if (muted.output) {
      this.speaker?.postMessage(null);
      // The page waits for the first word that is heard again.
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
    const { inputLevel, spokenFrames, soundingFrames } = this.traffic;
    this.updateTraffic({
      inputLevel: smoothedLevel(inputLevel, frame),
      spokenFrames: spokenFrames + 1,
      soundingFrames: soundingFrames + (frame.some(Boolean) ? 1 : 0),
    });
    if (spokenFrames % FRAMES_PER_REPORT === 0) this.reportTraffic();
    this.send(new Uint8Array(frame.buffer, frame.byteOffset, frame.byteLength));
  }

  /** Without sound it sends a probe. */
  private send(samples: Uint8Array = new Uint8Array()): void {
    // One that fails must not silence all that follow.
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
      this.mixer.add(new Int16Array(packet.sound.buffer, 0, packet.sound.length >> 1));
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
