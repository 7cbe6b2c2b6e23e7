import { makeObservable, observableRef } from 'mobx';
import type { Timer } from '../platform/clock';
import { endWorker, startWorker } from '../platform/page_workers';
import { platform } from '../platform/platform';
import { isRefusal, OperationFailure, ServerRefusal } from '../remote/failures';
import { serverConfig } from '../remote/server_config';
import type { Transport } from '../remote/transport';
import { integerOf, objectOf } from '../text/lenient_json';
import {
  NO_TRAFFIC,
  type RelayStatus,
  type VoiceCommand,
  type VoiceEvent,
} from './voice_connection';
import { readVoiceKeys } from './voice_packets';
import type { RelayState } from './voice_routes';
// Inlined in this script: on a bad network, a separate file might fail to load, and the user would hear nobody.
import VoiceWorker from './voice_worker?worker&inline';

const RETRY_MS = 5000;
/**
 * The timeout for opening the voice connection. It must be longer than the worker's own timeout for
 * opening the socket.
 */
const OPENING_TIMEOUT_MS = 12_000;

/** What is known about the relay, across all connections of a stay. */
export interface RelayHistory {
  /**
   * Whether the relay has ever been lost: it answered this phone's probes, and then stopped. From then on,
   * a silent relay isn't one that never answers probes: it is down, or no longer knows the phone.
   */
  wasLost: boolean;
}

/** The page's side of a session's voice connection. Once bound to a room, it reconnects automatically. */
export class VoiceClient {
  traffic = NO_TRAFFIC;
  /** How many members can hear each other, according to the server's last reply. */
  voiceEndpoints = 0;
  onTraffic: (() => void) | null = null;
  /**
   * Called after each failed attempt to join the room's voice channel, after a successful one unless the
   * previous one succeeded, too, and whenever the relay starts or stops responding.
   */
  onRelayChange: (() => void) | null = null;
  private readonly worker = startWorker(VoiceWorker);
  private localPort: Promise<number> | null = null;
  private pendingOpen: { resolve(port: number): void; reject(failure: Error): void } | null = null;
  private retryTimer: Timer | null = null;
  private roomNumber = '';
  /** The result of the last attempt to join the room's voice channel. */
  private bindState: 'pending' | 'available' | 'unavailable' = 'pending';
  private relayStatus: RelayStatus = 'responding';
  private isDisposed = false;

  constructor(
    private readonly transport: Transport,
    private readonly relayHistory: RelayHistory,
  ) {
    makeObservable(this, { traffic: observableRef });
    this.worker.onmessage = ({ data }: MessageEvent<VoiceEvent>) => this.handleEvent(data);
  }

  get relay(): RelayState {
    if (this.relayStatus === 'lost') return 'lost';
    return this.relayStatus === 'silent' && this.bindState !== 'unavailable'
      ? 'silent'
      : this.bindState;
  }

  /**
   * Joins the room's voice channel. Rejects if the relay or the server can't be reached, or if the
   * server refuses.
   */
  async bindVoice(roomNumber: string): Promise<void> {
    this.roomNumber = roomNumber;
    this.retryTimer?.cancel();
    try {
      const udpPort = await this.ensureSocket();
      const reply = await this.transport.mediaBind({ udpPort, roomNo: roomNumber });
      if (isRefusal(reply)) throw new ServerRefusal('MEDIA_BIND', reply);
      this.voiceEndpoints = integerOf(reply.data?.voiceEndpoints);
      this.sendCommand({ type: 'probe' });
      // The server may not have noticed yet that its relay is down.
      if (this.relayStatus === 'lost') this.scheduleRebind();
      else this.setBindState('available');
    } catch (error) {
      this.setBindState('unavailable');
      this.scheduleRebind();
      throw error;
    }
  }

  sendCommand(command: VoiceCommand, transfer: Transferable[] = []): void {
    this.worker.postMessage(command, transfer);
  }

  dispose(): void {
    this.isDisposed = true;
    this.retryTimer?.cancel();
    endWorker(this.worker);
    this.rejectOpen('The session has ended');
  }

  private setBindState(state: 'available' | 'unavailable'): void {
    const isSame = state === 'available' && this.bindState === 'available';
    this.bindState = state;
    if (!isSame && !this.isDisposed) this.onRelayChange?.();
  }

  private scheduleRebind(): void {
    this.retryTimer?.cancel();
    if (this.isDisposed) return;
    this.retryTimer = platform.clock.after(RETRY_MS, () => this.rebind());
  }

  private rebind(): void {
    this.bindVoice(this.roomNumber).catch(() => {});
  }

  private ensureSocket(): Promise<number> {
    this.localPort ??= this.openSocket().catch((error) => {
      this.localPort = null;
      throw error;
    });
    return this.localPort;
  }

  private async openSocket(): Promise<number> {
    const keys = readVoiceKeys(objectOf(this.transport.authData?.udp));
    await serverConfig.ensureConfig();
    const { relayHost: host, voiceRelayPort: port } = serverConfig;
    const timer = platform.clock.after(OPENING_TIMEOUT_MS, () =>
      this.rejectOpen('The voice connection timed out'),
    );
    return new Promise<number>((resolve, reject) => {
      this.pendingOpen = { resolve, reject };
      this.sendCommand({ type: 'open', host, port, keys });
    }).finally(() => timer.cancel());
  }

  private handleEvent(event: VoiceEvent): void {
    switch (event.type) {
      case 'opened':
        this.pendingOpen?.resolve(event.localPort);
        break;
      case 'failed':
        this.rejectOpen(event.reason);
        break;
      case 'closed':
        this.localPort = null;
        this.scheduleRebind();
        break;
      case 'relay':
        this.relayHistory.wasLost ||= event.state === 'lost';
        this.relayStatus =
          event.state === 'silent' && this.relayHistory.wasLost ? 'lost' : event.state;
        if (this.relayStatus === 'lost') this.setBindState('unavailable');
        else this.onRelayChange?.();
        // The relay may have restarted, and no longer know who is in the room.
        if (this.relayStatus !== 'silent') this.rebind();
        break;
      case 'traffic':
        this.traffic = event.traffic;
        this.onTraffic?.();
    }
  }

  private rejectOpen(reason: string): void {
    this.pendingOpen?.reject(new OperationFailure(reason));
  }
}
