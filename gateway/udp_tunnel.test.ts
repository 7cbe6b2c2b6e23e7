/*
 * Tests the path of sound between a page's WebSocket and a relay's UDP socket, both played by the
 * test on the loopback address. The page prefixes each datagram with the relay's port, and the
 * gateway unwraps it and sends it from its own UDP port. Answers go to that port and come back as
 * binary messages, while events come back as text. A test must send something to the relay before
 * the relay speaks, since the gateway drops datagrams from ports that the page hasn't addressed
 * yet.
 */
import { createSocket, type Socket } from 'node:dgram';
import { afterEach, expect, test, vi } from 'vitest';
import type { ClientOptions } from 'ws';
import { cleanUp, openGateway, openTunnel, startServiceWith } from './testing';

const sockets: Socket[] = [];

afterEach(async () => {
  // `splice(0)` also empties the list, so a later test doesn't close the same socket again, which
  // would throw.
  for (const socket of sockets.splice(0)) socket.close();
  await cleanUp();
});

async function openUdp(): Promise<{ socket: Socket; port: number; received: string[] }> {
  const socket = createSocket('udp4');
  sockets.push(socket);
  const received: string[] = [];
  socket.on('message', (datagram) => received.push(datagram.toString()));
  // Port 0 lets the system choose a free port, which is known only once the socket is bound.
  await new Promise<void>((resolve) => socket.bind(0, '127.0.0.1', resolve));
  return { socket, port: socket.address().port, received };
}

function toPort(port: number, text: string): Buffer {
  // The two dots reserve the bytes that the port overwrites: port 5000 with the text "hi" becomes
  // 13 88 68 69 in hexadecimal.
  const message = Buffer.from(`..${text}`);
  message.writeUInt16BE(port);
  return message;
}

async function openRelayTunnel(options?: ClientOptions) {
  const relay = await openUdp();
  const gateway = await openGateway({ serviceUrl: await startServiceWith(1, relay.port) });
  const { socket, received } = openTunnel(gateway, '/tunnel/udp?host=127.0.0.1', options);
  const messages: Buffer[] = [];
  socket.on('message', (data: Buffer, isBinary) => {
    if (isBinary) messages.push(data);
  });
  // The first event says that the gateway's UDP socket is bound. Binary messages that arrive
  // before this are dropped, so no test may send any earlier.
  await vi.waitFor(() => expect(received).toHaveLength(1));
  const { localPort } = received[0] as { localPort: number };
  return { relay, socket, messages, received, localPort };
}

test('forwards datagrams in both directions, but only to and from the relay', async () => {
  const { relay, socket, messages, localPort } = await openRelayTunnel();
  const other = await openUdp();

  // The stray datagram goes first: once the relay has the question, the gateway has already
  // handled the stray one, so the check for an empty list isn't premature.
  socket.send(toPort(other.port, 'astray'));
  socket.send(toPort(relay.port, 'question'));
  await vi.waitFor(() => expect(relay.received).toEqual(['question']));
  expect(other.received).toEqual([]);

  other.socket.send('intruder', localPort, '127.0.0.1');
  relay.socket.send('answer', localPort, '127.0.0.1');
  await vi.waitFor(() => expect(messages).toEqual([toPort(relay.port, 'answer')]));
});

test('while a page plays no sound, it receives only an occasional packet from the relay', async () => {
  const { relay, socket, messages, localPort } = await openRelayTunnel();
  const sendCommand = async (wish: 'signs' | 'all') => {
    socket.send(wish);
    // The WebSocket keeps the order, so when the relay receives this datagram, the command before
    // it is in force. The first one also opens the way back for the relay.
    socket.send(toPort(relay.port, wish));
    await vi.waitFor(() => expect(relay.received.at(-1)).toBe(wish));
  };
  const speak = async (...words: readonly string[]) => {
    for (const word of words) relay.socket.send(word, localPort, '127.0.0.1');
    // Expects the first word to stay the last one heard. "one" passes since nothing was forwarded
    // before, but "two" and "three" follow within the same second and are dropped.
    await vi.waitFor(() => expect(heard().at(-1)).toBe(words[0]));
  };
  const heard = () => messages.map((message) => message.subarray(2).toString());
  await sendCommand('signs');
  await speak('one', 'two', 'three');
  await sendCommand('all');
  await speak('four');
  expect(heard()).toEqual(['one', 'four']);
});

test('drops new sound for a slow page until the page has received the earlier sound', async () => {
  // Without automatic pongs, the test itself decides when the gateway learns that sound has
  // arrived.
  const { relay, socket, messages, received, localPort } = await openRelayTunnel({
    autoPong: false,
  });
  const second = 'x'.repeat(16_000);
  const pings: Buffer[] = [];
  socket.on('ping', (mark) => pings.push(mark));
  const speak = async (seconds: number, heard: number) => {
    for (let i = 0; i < seconds; i++) relay.socket.send(second, localPort, '127.0.0.1');
    await vi.waitFor(() => expect(pings).toHaveLength(heard));
  };
  let asked = 0;
  // The reply to the mark shows that the gateway has handled everything sent before it.
  const sendCommand = async (word: string) => {
    socket.send(toPort(relay.port, word));
    // The growing number keeps the reply to an earlier mark from being taken for this one.
    socket.send(`mark ${++asked}`);
    await vi.waitFor(() => expect(received.at(-1)).toEqual({ type: 'marked', sent: asked }));
    expect(relay.received.at(-1)).toBe(word);
  };
  socket.send('yield');
  await sendCommand('hello');
  await speak(3, 1);
  // The pong must repeat the ping's content, because the gateway reads the amount of confirmed
  // sound from it.
  socket.pong(pings[0]);
  await sendCommand('heard');
  await speak(1, 2);
  // One of the first three packets passed, and one more after the pong.
  expect(messages).toHaveLength(2);
});

test('disconnects a client that floods the gateway with control messages without reading the replies', async () => {
  const { socket } = await openRelayTunnel({ perMessageDeflate: false });
  let isClosed = false;
  socket.on('close', () => {
    isClosed = true;
  });
  // While the client doesn't read, replies pile up in the gateway, which ends the connection above
  // 128 KiB. So many marks are needed because the buffers of the operating system fill up first.
  socket.pause();
  for (let sent = 0; sent < 500_000; sent++) socket.send(`mark ${sent}`);
  await vi.waitFor(() => expect(socket.bufferedAmount).toBe(0), 20_000);
  socket.resume();
  await vi.waitFor(() => expect(isClosed).toBe(true), 10_000);
}, 40_000);
