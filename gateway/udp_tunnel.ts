import { createSocket } from 'node:dgram';
import type { LookupAddress } from 'node:dns';
import type { WebSocket } from 'ws';
import { AudioFlowControl } from '../src/platform/web/audio_flow_control';
import { readDatagram, writeDatagram } from '../src/platform/web/datagram_message';
import type { SoundCommand } from '../src/platform/web/tunnel_protocol';
import { isLoopback } from './addresses';
import { Failure } from './failure';
import { endTunnel, sendEvent } from './page_socket';

/** About four seconds of sound. */
const MAX_BUFFERED_BYTES = 64 * 1024;
/** How often a page that plays no sound still receives a packet, as a sign that the relay is available. */
const SIGN_OF_LIFE_INTERVAL_MS = 1000;

/**
 * Connects a page to the UDP ports of one relay. Each message holds the remote port and one
 * datagram. Datagrams are accepted only from ports to which the page has sent something: the other
 * ports of that machine don't belong to the relay.
 */
export function tunnelUdp(
  page: WebSocket,
  { address, family }: LookupAddress,
  allowsPort: (port: number) => boolean,
  packs: boolean,
): void {
  const socket = createSocket(family === 6 ? 'udp6' : 'udp4');
  const relayPorts = new Set<number>();
  let isOpen = false;
  let wantsAllSound = true;
  let lastForwardedAt = Number.NEGATIVE_INFINITY;
  const flowControl = new AudioFlowControl(
    () => page.bufferedAmount,
    MAX_BUFFERED_BYTES,
    (sent) => page.ping(`${sent}`),
  );

  socket.on('listening', () => {
    isOpen = true;
    sendEvent(page, { type: 'open', localPort: socket.address().port, packs });
  });
  socket.on('message', (datagram, from) => {
    if (from.address !== address || !relayPorts.has(from.port)) return;
    if (flowControl.isFull) return;
    if (!wantsAllSound && performance.now() - lastForwardedAt < SIGN_OF_LIFE_INTERVAL_MS) return;
    lastForwardedAt = performance.now();
    const message = writeDatagram(from.port, datagram, packs);
    page.send(message, () => {});
    flowControl.add(datagram.length, message.length);
  });
  page.on('pong', (answer) => flowControl.confirm(Number(answer)));
  socket.on('error', (error) => endTunnel(page, Failure.from(error)));

  const handleCommand = (command: SoundCommand[0], sent: number) => {
    switch (command) {
      case 'all':
      case 'signs':
        wantsAllSound = command === 'all';
        break;
      case 'yield':
      case 'whole':
        flowControl.isYielding = command === 'yield';
        break;
      case 'mark':
        // Sound alone never fills the buffer this far, even if the page is slow. Only an attacker does, by
        // sending marks without reading the replies.
        if (page.bufferedAmount > 2 * MAX_BUFFERED_BYTES) page.terminate();
        else sendEvent(page, { type: 'marked', sent });
    }
  };
  page.on('message', (message: Buffer, isBinary) => {
    if (!isBinary) {
      const [command, sent] = message.toString().split(' ') as [SoundCommand[0], string?];
      return handleCommand(command, Number(sent));
    }
    const read = isOpen ? readDatagram(message, packs) : null;
    if (!read) return;
    const { port, datagram } = read;
    if (!allowsPort(port) || socket.getSendQueueSize() > MAX_BUFFERED_BYTES) return;
    relayPorts.add(port);
    // Errors are ignored, since any datagram may get lost.
    socket.send(datagram, port, address, () => {});
  });
  page.on('close', () => {
    isOpen = false;
    socket.close();
  });

  const anyAddress = family === 6 ? '::' : '0.0.0.0';
  socket.bind(0, isLoopback(address) ? address : anyAddress);
}
