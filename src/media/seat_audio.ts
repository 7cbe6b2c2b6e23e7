import type { Timer } from '../platform/clock';
import type { Speaker } from '../platform/live_sound';
import type { TcpSocket } from '../platform/network';
import { platform } from '../platform/platform';

/** Between the room's number and the port of a seat, for each seat up to it. */
const PORTS_A_SEAT = 5000;
const LAST_PORT = 65_535;
const TIMEOUT_MS = 10_000;
const RETRY_MS = 5000;

/**
 * The older way of the room's voices, for when the relay can't be had: one connection for each seat
 * at the mic, which brings nothing but samples.
 */
export class SeatAudio {
  private readonly channels = new Map<number, SeatChannel>();

  /** Lets these seats be heard, from 1 to 4, and no others. */
  listen(roomNumber: string, seats: readonly number[]): void {
    const ports = seats.map((seat) => Number(roomNumber) + seat * PORTS_A_SEAT);
    for (const [port, channel] of this.channels) {
      if (ports.includes(port)) continue;
      channel.close();
      this.channels.delete(port);
    }
    for (const port of ports) {
      if (port <= LAST_PORT && !this.channels.has(port)) {
        this.channels.set(port, new SeatChannel(port));
      }
    }
  }
}

/** Gets its connection back, however seldom or often the room tells who speaks. */
class SeatChannel {
  private readonly samples: MessagePort;
  private readonly speaker: Speaker;
  private socket: TcpSocket | null = null;
  /** The first half of a sample whose second is still to come. */
  private half: number[] = [];
  private retry: Timer | null = null;
  private isClosed = false;

  constructor(private readonly port: number) {
    const { port1, port2 } = new MessageChannel();
    this.samples = port2;
    this.speaker = platform.liveSound.play(port1);
    void this.open();
  }

  close(): void {
    this.isClosed = true;
    this.retry?.cancel();
    this.socket?.destroy();
    this.speaker.close();
    this.samples.close();
  }

  private async open(): Promise<void> {
    const { hostname } = new URL(platform.network.servers.api);
    try {
      const socket = await platform.network.connectTcp(hostname, this.port, TIMEOUT_MS, {
        onData: (bytes) => this.play(bytes),
        onEnd: () => this.openLater(),
        onError: () => this.openLater(),
      });
      if (this.isClosed) socket.destroy();
      else this.socket = socket;
    } catch (error) {
      console.debug(`[Seat audio] ${this.port}: ${error}`);
      this.openLater();
    }
  }

  private openLater(): void {
    if (this.isClosed) return;
    this.half = [];
    this.speaker.setAwake(false);
    this.retry?.cancel();
    this.retry = platform.clock.after(RETRY_MS, () => void this.open());
  }

  private play(received: Uint8Array): void {
    if (this.isClosed) return;
    const bytes = Uint8Array.from([...this.half, ...received]);
    this.half = [...bytes.subarray(bytes.length & ~1)];
    this.speaker.setAwake(true);
    this.samples.postMessage(new Int16Array(bytes.buffer, 0, bytes.length >> 1));
  }
}
