import { vi } from 'vitest';
import type { UdpSocket } from '../platform/network';
import { platform } from '../platform/platform';
import {
  type OpenUdp,
  type VoiceCommand,
  VoiceConnection,
  type VoiceEvent,
} from './voice_connection';

/** Runs the voice workers of a test in its own process, as there are no workers in unit tests. */
export function runVoiceWorkersInline(openUdp: OpenUdp): void {
  class VoiceWorker {
    onmessage: ((event: { data: VoiceEvent }) => void) | null = null;
    private socket: UdpSocket | null = null;
    private readonly connection = new VoiceConnection(
      async (clock, host) => {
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
      this.onmessage = null;
      this.socket?.close();
      this.socket?.onClosed?.();
    }
  }
  vi.stubGlobal('Worker', VoiceWorker);
}
