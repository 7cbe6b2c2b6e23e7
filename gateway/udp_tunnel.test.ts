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

async function joinRelay() {
  const relay = await openUdp();
  const gateway = await openGateway({ serviceUrl: await startServiceWith(1, relay.port) });
  const { socket, received } = openTunnel(gateway, '/tunnel/udp?host=127.0.0.1');
  const messages: Buffer[] = [];
  socket.on('message', (data: Buffer, isBinary) => {
    if (isBinary) messages.push(data);
  });
  await vi.waitFor(() => expect(received).toHaveLength(1));
  const { localPort } = received[0] as { localPort: number };
  return { relay, socket, messages, localPort };
}

test('passes datagrams both ways, and only to and from the relay', async () => {
  const { relay, socket, messages, localPort } = await joinRelay();
  const other = await openUdp();

  socket.send(toPort(other.port, 'astray'));
  socket.send(toPort(relay.port, 'question'));
  await vi.waitFor(() => expect(relay.received).toEqual(['question']));
  expect(other.received).toEqual([]);

  other.socket.send('intruder', localPort, '127.0.0.1');
  relay.socket.send('answer', localPort, '127.0.0.1');
  await vi.waitFor(() => expect(messages).toEqual([toPort(relay.port, 'answer')]));
});

test('a page that wants no sound gets only a sign of the relay, until it wants it again', async () => {
  const { relay, socket, messages, localPort } = await joinRelay();
  const order = async (wish: 'signs' | 'all') => {
    socket.send(wish);
    socket.send(toPort(relay.port, wish));
    await vi.waitFor(() => expect(relay.received.at(-1)).toBe(wish));
  };
  const speak = async (...words: readonly string[]) => {
    for (const word of words) relay.socket.send(word, localPort, '127.0.0.1');
    await vi.waitFor(() => expect(heard().at(-1)).toBe(words[0]));
  };
  const heard = () => messages.map((message) => message.subarray(2).toString());
  await order('signs');
  await speak('one', 'two', 'three');
  await order('all');
  await speak('four');
  expect(heard()).toEqual(['one', 'four']);
});
