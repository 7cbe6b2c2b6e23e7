/*
 * Replaces the global `Worker` with a class that passes commands straight to a `VoiceConnection`
 * and hands its events back through `onmessage`, without copying or transferring data.
 */
import { vi } from 'vitest';
import type { UdpSocket } from '../platform/network';
import { platform } from '../platform/platform';
import {
  type OpenUdp,
  type VoiceCommand,
  VoiceConnection,
  type VoiceEvent,
} from './voice_connection';

/** Runs voice workers in the test's own process, because unit tests have no web workers. */
export function runVoiceWorkersInline(openUdp: OpenUdp): void {
  class VoiceWorker {
    onmessage: ((event: { data: VoiceEvent }) => void) | null = null;
    private socket: UdpSocket | null = null;
    private readonly connection = new VoiceConnection(
      async (clock, host) => {
        // Kept so that `terminate` can close it.
        this.socket = await openUdp(clock, host);
        return this.socket;
      },
      platform.clock,
      (data) => this.onmessage?.({ data }),
    );

    postMessage(command: VoiceCommand): void {
      this.connection.handleCommand(command);
    }

    terminate(): void {
      // Cleared first, so events caused by closing the socket no longer reach the page.
      this.onmessage = null;
      this.socket?.close();
      this.socket?.onClosed?.();
    }
  }
  vi.stubGlobal('Worker', VoiceWorker);
}
