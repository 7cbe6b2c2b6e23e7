import type { Clock } from '../clock';
import type { UdpSocket } from '../network';
import { SoundFlow } from './sound_flow';
import { Tunnel } from './tunnel';

/** Sound that would wait longer than a second comes too late: it is dropped, as a network would. */
const MAX_WAITING_BYTES = 16 * 1024;
const TIMEOUT_MS = 10_000;

/** Datagrams to and from one host only, through the gateway. */
export async function openUdp(clock: Clock, host: string): Promise<UdpSocket> {
  const flow = new SoundFlow((sent) => tunnel.order('mark', sent));
  const path = `/tunnel/udp?${new URLSearchParams({ host })}`;
  const tunnel = await Tunnel.open(clock, path, TIMEOUT_MS, {
    onBytes(message) {
      const port = (message[0]! << 8) | message[1]!;
      socket.onDatagram?.(message.subarray(2), port);
    },
    onMarked: (sent) => flow.noteAnswer(sent),
    onOver: () => socket.onClosed?.(),
  });
  const socket: UdpSocket = {
    localPort: tunnel.localPort,
    onDatagram: null,
    onClosed: null,
    send(bytes, port) {
      if (flow.isFull || tunnel.waitingBytes > MAX_WAITING_BYTES) return;
      const message = new Uint8Array(bytes.length + 2);
      message.set([port >> 8, port & 0xff]);
      message.set(bytes, 2);
      tunnel.send(message);
      flow.add(message.length);
    },
    setListening: (isListening) => tunnel.order(isListening ? 'all' : 'signs'),
    setYielding(isYielding) {
      flow.isYielding = isYielding;
      tunnel.order(isYielding ? 'yield' : 'whole');
    },
    close: () => void tunnel.close(),
  };
  return socket;
}
