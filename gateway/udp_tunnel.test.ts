import { createSocket, type Socket } from 'node:dgram';
import { afterEach, expect, test, vi } from 'vitest';
import { endAll, openGateway, openTunnel, startServiceWith } from './testing';

const sockets: Socket[] = [];

afterEach(async () => {
  for (const socket of sockets.splice(0)) socket.close();
  await endAll();
});

async function openUdp(): Promise<{ socket: Socket; port: number; received: string[] }> {
  const socket = createSocket('udp4');
  sockets.push(socket);
  const received: string[] = [];
  socket.on('message', (datagram) => received.push(datagram.toString()));
  await new Promise<void>((resolve) => socket.bind(0, '127.0.0.1', resolve));
  return { socket, port: socket.address().port, received };
}

function toPort(port: number, text: string): Buffer {
  const message = Buffer.from(`..${text}`);
  message.writeUInt16BE(port);
  return message;
}

test('passes datagrams both ways, and only to and from the relay', async () => {
  const relay = await openUdp();
  const other = await openUdp();
  const gateway = await openGateway({ serviceUrl: await startServiceWith(1, relay.port) });
  const { socket, received } = openTunnel(gateway, '/tunnel/udp?host=127.0.0.1');
  const messages: Buffer[] = [];
  socket.on('message', (data: Buffer, isBinary) => {
    if (isBinary) messages.push(data);
  });
  await vi.waitFor(() => expect(received).toHaveLength(1));
  const { localPort } = received[0] as { localPort: number };

  socket.send(toPort(other.port, 'astray'));
  socket.send(toPort(relay.port, 'question'));
  await vi.waitFor(() => expect(relay.received).toEqual(['question']));
  expect(other.received).toEqual([]);

  other.socket.send('intruder', localPort, '127.0.0.1');
  relay.socket.send('answer', localPort, '127.0.0.1');
  await vi.waitFor(() => expect(messages).toEqual([toPort(relay.port, 'answer')]));
});
