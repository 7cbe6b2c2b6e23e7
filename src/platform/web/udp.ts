/*
 * Sends and receives datagrams through a tunnel, and drops outgoing audio when too much is on its
 * way. Flow control reads the tunnel's unsent bytes and sends marks through it; the gateway's
 * answers come back as confirmations. The callbacks refer to `tunnel` and `socket` before these
 * are set, which works because they run only once the tunnel is open.
 */
import type { Clock } from '../clock';
import type { UdpSocket } from '../network';
import { AudioFlowControl } from './audio_flow_control';
import { readDatagram, writeDatagram } from './datagram_message';
import { Tunnel } from './tunnel';

/** The maximum amount of unsent audio, which lasts one second. */
const MAX_QUEUED_BYTES = 16 * 1024;
const TIMEOUT_MS = 10_000;

/** Exchanges datagrams with one host, through the gateway. */
export async function openUdp(clock: Clock, host: string): Promise<UdpSocket> {
  const flowControl = new AudioFlowControl(
    () => tunnel.waitingBytes,
    MAX_QUEUED_BYTES,
    (sent) => tunnel.sendCommand('mark', sent),
  );
  // This only asks for packing. The gateway's answer is in `tunnel.packs`, which both reading and
  // writing must follow.
  const path = `/tunnel/udp?${new URLSearchParams({ host, packs: '1' })}`;
  const tunnel = await Tunnel.open(clock, path, TIMEOUT_MS, {
    onBytes(message) {
      const received = readDatagram(message, tunnel.packs);
      if (received) socket.onDatagram?.(received.datagram, received.port);
    },
    onMarked: (sent) => flowControl.confirm(sent),
    onClosed: () => socket.onClosed?.(),
  });
  const socket: UdpSocket = {
    localPort: tunnel.localPort,
    onDatagram: null,
    onClosed: null,
    send(bytes, port) {
      // The datagram is dropped without an error, since late speech is worth less than a gap.
      if (flowControl.isFull) return;
      const message = writeDatagram(port, bytes, tunnel.packs);
      tunnel.send(message);
      // Both sizes are passed on, because the message may differ in length from the datagram it
      // carries.
      flowControl.add(bytes.length, message.length);
    },
    setListening: (isListening) => tunnel.sendCommand(isListening ? 'all' : 'signs'),
    setYielding(isYielding) {
      // Both ends must know: flow control here for outgoing audio, and the gateway through the
      // command.
      flowControl.isYielding = isYielding;
      tunnel.sendCommand(isYielding ? 'yield' : 'whole');
    },
    close: () => void tunnel.close(),
  };
  return socket;
}
