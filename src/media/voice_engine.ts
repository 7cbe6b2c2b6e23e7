import type { Timer } from '../platform/clock';
import type { SpeechPlayer } from '../platform/live_sound';
import { platform } from '../platform/platform';
import { Microphone } from './microphone';
import type { VoiceClient } from './voice_client';
import type { RelayState } from './voice_routes';

const IDLE_MS = 5000;

/** Connects the phone's microphone and loudspeaker to a session's voice connection. */
export class VoiceEngine {
  /** Called when the device has taken the microphone away. */
  onMicrophoneLost: (() => void) | null = null;
  private readonly player: SpeechPlayer;
  private idleTimer: Timer | null = null;
  private receivedPackets = 0;
  private readonly recorder = new Microphone(() => {
    this.stopCapture();
    this.onMicrophoneLost?.();
  });
  private readonly muted = { input: false, output: false };
  private isRelayHeard = true;
  private isRelayYielding = false;

  constructor(private readonly client: VoiceClient) {
    const { port1, port2 } = new MessageChannel();
    client.sendCommand({ type: 'loudspeaker', port: port2 }, [port2]);
    this.player = platform.liveSound.play(port1);
    client.onTraffic = () => this.wakeOnVoice();
  }

  get inputMuted(): boolean {
    return this.muted.input;
  }

  get relay(): RelayState {
    return this.client.relay;
  }

  /** Whether voices from the relay are being played. */
  get isRelayPlaying(): boolean {
    return this.isRelayHeard && this.idleTimer !== null;
  }

  /** The track of the open microphone, for connections that send its sound themselves. */
  get microphone(): MediaStreamTrack | null {
    return this.recorder.track;
  }

  /** Starts recording and sending the user's voice. Rejects if the microphone can't be opened. */
  async startCapture(): Promise<void> {
    const { port1, port2 } = new MessageChannel();
    this.client.sendCommand({ type: 'microphone', port: port2 }, [port2]);
    try {
      await this.recorder.open(port1);
    } catch (error) {
      this.stopCapture();
      throw error;
    }
  }

  /** Closes the microphone. If it is still being opened, it is closed as soon as it is open. */
  stopCapture(): void {
    this.recorder.close();
    this.client.sendCommand({ type: 'microphone', port: null });
  }

  setInputMuted(muted: boolean): void {
    this.muted.input = muted;
    this.recorder.setMuted(muted);
    this.sendMutes();
  }

  setOutputMuted(muted: boolean): void {
    this.muted.output = muted;
    this.sendMutes();
  }

  /** Mutes the relay while its voices arrive over other connections. */
  setRelayHeard(isHeard: boolean): void {
    if (isHeard === this.isRelayHeard) return;
    this.isRelayHeard = isHeard;
    this.sendMutes();
    if (!isHeard) this.pausePlayer();
  }

  /** Makes the relay's audio yield to the links, which need the bandwidth of a slow connection. */
  setRelayYielding(isYielding: boolean): void {
    if (isYielding === this.isRelayYielding) return;
    this.isRelayYielding = isYielding;
    this.client.sendCommand({ type: 'yield', isYielding });
  }

  dispose(): void {
    this.stopCapture();
    this.idleTimer?.cancel();
    this.player.close();
  }

  private sendMutes(): void {
    const { input, output } = this.muted;
    this.client.sendCommand({ type: 'mute', input, output: output || !this.isRelayHeard });
  }

  private wakeOnVoice(): void {
    const { voiceRecvPackets } = this.client.traffic;
    if (voiceRecvPackets === this.receivedPackets) return;
    this.receivedPackets = voiceRecvPackets;
    if (!this.isRelayHeard) return;
    this.player.setPlaying(true);
    this.idleTimer?.cancel();
    this.idleTimer = platform.clock.after(IDLE_MS, () => this.pausePlayer());
  }

  private pausePlayer(): void {
    this.idleTimer?.cancel();
    this.idleTimer = null;
    this.player.setPlaying(false);
  }
}
