import type { Timer } from '../platform/clock';
import type { SpeechPlayer } from '../platform/live_sound';
import type { TcpSocket } from '../platform/network';
import { platform } from '../platform/platform';

/** A seat's port is the room number plus the seat number times this value. */
const PORT_STEP = 5000;
const MAX_PORT = 65_535;
const CONNECT_TIMEOUT_MS = 10_000;
const RETRY_MS = 5000;

/**
 * Plays the room's voices over an older transport while the relay is unavailable: one connection per
 * seat at the mic, which carries only samples.
 */
export class SeatAudio {
  private readonly channels = new Map<number, SeatChannel>();

  /** Plays the voices from these seats (1 to 4) and stops all others. */
  playSeats(roomNumber: string, seats: readonly number[]): void {
    const ports = seats.map((seat) => Number(roomNumber) + seat * PORT_STEP);
    for (const [port, channel] of this.channels) {
      if (ports.includes(port)) continue;
      channel.close();
      this.channels.delete(port);
    }
    for (const port of ports) {
      if (port <= MAX_PORT && !this.channels.has(port)) {
        this.channels.set(port, new SeatChannel(port));
      }
    }
  }
}

/**
 * The connection to one seat. Reconnects after a fixed delay, however often the room reports who is
 * speaking.
 */
class SeatChannel {
  private readonly samplePort: MessagePort;
  private readonly player: SpeechPlayer;
  private socket: TcpSocket | null = null;
  /** The first byte of a sample whose second byte hasn't arrived yet. */
  private leftover: number[] = [];
  private retryTimer: Timer | null = null;
  private isClosed = false;

  constructor(private readonly port: number) {
    const { port1, port2 } = new MessageChannel();
    this.samplePort = port2;
    this.player = platform.liveSound.play(port1);
    void this.open();
  }

  close(): void {
    this.isClosed = true;
    this.retryTimer?.cancel();
    this.socket?.destroy();
    this.player.close();
    this.samplePort.close();
  }

  private async open(): Promise<void> {
    const { hostname } = new URL(platform.network.servers.api);
    try {
      const socket = await platform.network.connectTcp(hostname, this.port, CONNECT_TIMEOUT_MS, {
        onData: (bytes) => this.playBytes(bytes),
        onEnd: () => this.scheduleReopen(),
        onError: () => this.scheduleReopen(),
      });
      if (this.isClosed) socket.destroy();
      else this.socket = socket;
    } catch (error) {
      console.debug(`[Seat audio] ${this.port}: ${error}`);
      this.scheduleReopen();
    }
  }

  private scheduleReopen(): void {
    if (this.isClosed) return;
    this.leftover = [];
    this.player.setPlaying(false);
    this.retryTimer?.cancel();
    this.retryTimer = platform.clock.after(RETRY_MS, () => void this.open());
  }

  private playBytes(received: Uint8Array): void {
    if (this.isClosed) return;
    const bytes = Uint8Array.from([...this.leftover, ...received]);
    this.leftover = [...bytes.subarray(bytes.length & ~1)];
    this.player.setPlaying(true);
    this.samplePort.postMessage(new Int16Array(bytes.buffer, 0, bytes.length >> 1));
  }
}
