/*
 * Runs the page's network code in Node against real servers on loopback. Before the first test, an
 * HTTP service, a TCP and a UDP server start, then a gateway that is given the service's address,
 * and last the `WebNetwork`, with browser globals replaced. A TCP test gets both ends of a
 * connection from `connect`. What the page's end hears lands in the shared `seen`, emptied before
 * each test, so these tests must not run concurrently.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, createServer, type Socket } from 'node:net';
import { MessageChannel } from 'node:worker_threads';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { sleep } from '../src/platform/clock';
import { WebNetwork } from '../src/platform/web/network';
import { type TcpCommand, TcpConnection, type TcpEvent } from '../src/platform/web/tcp_connection';
import { openUdp } from '../src/platform/web/udp';
import { workerClock as clock } from '../src/platform/web/worker_clock';
import { type Gateway, startGateway } from './server';

/** Stands in for a web worker, which Node doesn't have: a message channel connects the two sides. */
class TcpWorker {
  static last: TcpWorker;
  onmessage: ((event: { data: TcpEvent }) => void) | null = null;
  onerror: (() => void) | null = null;
  isTerminated = false;
  private readonly channel = new MessageChannel();
  /** Events held back while the page is busy; null when it isn't. */
  private held: TcpEvent[] | null = null;

  constructor() {
    TcpWorker.last = this;
    const { port1: page, port2: worker } = this.channel;
    const line = new TcpConnection(clock, (event) => worker.postMessage(event));
    worker.on('message', (order: TcpCommand) => line.handleCommand(order));
    // `push` returns the new length, at least 1, so a held event never falls through to
    // `onmessage`. With `held` null, the left side is undefined and the event is delivered at
    // once.
    page.on('message', (data: TcpEvent) => this.held?.push(data) ?? this.onmessage?.({ data }));
  }

  postMessage(order: TcpCommand): void {
    this.channel.port1.postMessage(order);
  }

  terminate(): void {
    this.isTerminated = true;
    this.channel.port1.close();
  }

  /** Keeps the page busy until `work` is done: its events are held back. */
  async keepPageBusy(work: () => Promise<unknown>): Promise<void> {
    const held: TcpEvent[] = [];
    this.held = held;
    await work();
    // Cleared before the delivery, which has no `await` in it: events that arrive later go
    // straight to the page and can't overtake the held ones.
    this.held = null;
    for (const data of held) this.onmessage?.({ data });
  }
}

const service = createHttpServer(async (request, response) => {
  if (request.url === '/v1/public/config') {
    // The closed port is announced like the open one, so that connecting to it ends as `refused`.
    // Port 22 is not announced and ends as `denied`.
    const tcp = { ports: [portOf(realtime), closedPort] };
    const relay = { udpPorts: { voice: voice.address().port } };
    return response.end(JSON.stringify({ data: { tcp, relay } }));
  }
  if (request.url === '/silent') return;
  if (request.url === '/broken') {
    // Announces 100 bytes but sends 4. The delay lets the status and this part go out first, so
    // the reply breaks off in the middle.
    response.writeHead(200, { 'content-length': 100 }).write('half');
    return setTimeout(() => response.destroy(), 50);
  }
  const [body] = await once(request, 'data');
  response.writeHead(418, { 'content-type': 'text/plain' });
  response.end(`${request.method} ${request.headers.authorization} ${body}`);
});
const realtime = createServer();
const voice = createSocket('udp4');
let closedPort: number;
let gateway: Gateway;
let network: WebNetwork;

const portOf = (server: { address(): unknown }) => (server.address() as AddressInfo).port;

beforeAll(async () => {
  // Gets a free port from the system and gives it up again below, so that nothing should be
  // listening there when a test connects.
  const closed = createServer();
  for (const server of [service, realtime, closed]) {
    await once(server.listen(0, '127.0.0.1'), 'listening');
  }
  voice.bind(0, '127.0.0.1');
  await once(voice, 'listening');
  closedPort = portOf(closed);
  closed.close();
  const api = `http://127.0.0.1:${portOf(service)}`;
  gateway = await startGateway({ serviceUrl: api, appDirectory: import.meta.dirname });
  vi.stubGlobal('WebSocket', WebSocket);
  vi.stubGlobal('Worker', TcpWorker);
  vi.stubGlobal('location', new URL(gateway.url));
  const servers = { api, web: api, panel: api, realtimeHost: '127.0.0.1' };
  network = new WebNetwork(clock, servers);
});

afterAll(async () => {
  await gateway.close();
  service.closeAllConnections();
  service.close();
  realtime.close();
  voice.close();
});

const seen: string[] = [];
const listener = {
  onData: (bytes: Uint8Array) => seen.push(new TextDecoder().decode(bytes)),
  onEnd: () => seen.push('(end)'),
  onError: ({ kind }: { kind: string }) => seen.push(`(${kind})`),
};
const bytes = (text: string) => new TextEncoder().encode(text);

beforeEach(() => {
  seen.length = 0;
});

async function connect() {
  // Listens before connecting, since the server can accept the connection before `connectTcp`
  // resolves, and the event would be missed.
  const accepted = once(realtime, 'connection') as Promise<[Socket]>;
  const socket = await network.connectTcp('127.0.0.1', portOf(realtime), 2_000, listener);
  return { socket, server: (await accepted)[0] };
}

test('a connection transfers bytes in both directions, and then reports its end', async () => {
  const { socket, server } = await connect();
  socket.write(bytes('question'));
  expect(String((await once(server, 'data'))[0])).toBe('question');
  server.end('answer');
  await vi.waitFor(() => expect(seen).toEqual(['answer', '(end)']));
});

test('closing a connection first sends everything that was written', async () => {
  const { socket, server } = await connect();
  const size = 5_000_000;
  let received = 0;
  server.on('data', (chunk) => {
    received += chunk.length;
  });
  socket.write(new Uint8Array(size));
  await Promise.all([once(server, 'end'), socket.close()]);
  expect(received).toBe(size);
  expect(seen).toEqual([]);
  await vi.waitFor(() => expect(TcpWorker.last.isTerminated).toBe(true));
});

test('a page that was busy receives all pending data at once, and then the end of the connection', async () => {
  const { server } = await connect();
  await TcpWorker.last.keepPageBusy(async () => {
    for (const piece of 'abcde') {
      server.write(piece);
      // The pauses keep the five letters from merging on the way, so joining them is left to the
      // code under test. Unjoined, they would make six entries with the end, not three.
      await sleep(clock, 20);
    }
    await once(server.end().resume(), 'close');
    await sleep(clock, 100);
  });
  await vi.waitFor(() => expect(seen.join('')).toBe('abcde(end)'));
  // The page received the first bytes before it became busy.
  expect(seen).toHaveLength(3);
  expect(TcpWorker.last.isTerminated).toBe(true);
});

test('closes a connection that floods a busy page, before it fills the memory', async () => {
  const { server } = await connect();
  // Node throws an `error` event that has no listener, and being cut off in the middle of the
  // write can cause one.
  server.on('error', () => {});
  await TcpWorker.last.keepPageBusy(() => {
    server.resume().write(Buffer.alloc(40_000_000, 'x'));
    // Not `once` from `node:events`, which would reject if an `error` came before the `close`. The
    // page stays busy until then, so the connection has to be closed without its help.
    return new Promise((resolve) => server.once('close', resolve));
  });
  await vi.waitFor(() => expect(seen.at(-1)).toBe('(reset)'));
  expect(seen.join('').length).toBeLessThan(1_000_000);
});

test('connecting fails if the worker does not start', async () => {
  const attempt = network.connectTcp('127.0.0.1', closedPort, 2_000, listener);
  // Fails the worker before any of its messages can arrive, as those need a turn of the event
  // loop. Otherwise the closed port would lead to `refused`.
  TcpWorker.last.onerror?.();
  await expect(attempt).rejects.toMatchObject({ kind: 'other' });
});

test('reports a broken connection once', async () => {
  const { server } = await connect();
  server.resetAndDestroy();
  await vi.waitFor(() => expect(seen).toEqual(['(reset)']));
});

test('reports why a connection failed', async () => {
  const attempt = (port: number) => network.connectTcp('127.0.0.1', port, 2_000, listener);
  await expect(attempt(closedPort)).rejects.toMatchObject({ kind: 'refused' });
  await expect(attempt(22)).rejects.toMatchObject({ kind: 'denied' });
  expect(seen).toEqual([]);
});

test.each([
  ['the current', 0.1, (url: URL) => url],
  // An older gateway ignores the request to pack datagrams.
  ['an older', 1, ({ origin, pathname }: URL) => new URL(`${pathname}?host=127.0.0.1`, origin)],
])(
  'datagrams arrive with the same port and content through %s gateway',
  async (_, share, understood) => {
    let bytesAway = 0;
    class Line extends WebSocket {
      constructor(url: URL) {
        // For the older gateway, the URL is rebuilt with `host` as its only parameter, so anything
        // else that the page asks for is lost.
        super(understood(url));
      }
      override send(data: Uint8Array): void {
        bytesAway += data.length;
        super.send(data);
      }
    }
    vi.stubGlobal('WebSocket', Line);
    const socket = await openUdp(clock, '127.0.0.1');
    vi.stubGlobal('WebSocket', WebSocket);
    const received: [string, number][] = [];
    socket.onDatagram = (datagram, port) => received.push([`${datagram}`, port]);
    const { port } = voice.address();
    // The first 33 bytes are 0, 7, 14 and so on up to 224, and the other 960 are zero: a long run
    // that packing can shrink.
    const speech = new Uint8Array(993).map((_, i) => (i < 33 ? 7 * i : 0));
    for (const datagram of [bytes('me'), speech]) {
      const heard = once(voice, 'message');
      socket.send(datagram, port);
      const [message, from] = await heard;
      expect(from.port).toBe(socket.localPort);
      expect([...message]).toEqual([...datagram]);
      voice.send(message, from.port, from.address);
      await vi.waitFor(() => expect(received.pop()).toEqual([`${datagram}`, port]));
    }
    // Counts only what the page sent, for both datagrams together. One decimal allows a difference
    // below 0.05, so 50 to 148 bytes pass for a share of 0.1, and 944 to 1042 for a share of 1.
    expect(bytesAway / speech.length).toBeCloseTo(share, 1);
    socket.close();
  },
);

test('an HTTP request resolves with any status, and rejects only if there is no complete reply', async () => {
  // A path such as `/silent` is resolved against the API server, while a full address replaces
  // that base and so can name a foreign host.
  const ask = (url: string, timeoutMs = 2_000) =>
    network.http({
      method: 'POST',
      url: new URL(url, network.servers.api).href,
      headers: { Authorization: 'Bearer 1' },
      body: 'سلام',
      timeoutMs,
    });
  const reply = await ask('/');
  expect(reply).toMatchObject({ status: 418, contentType: 'text/plain' });
  expect(new TextDecoder().decode(reply.body)).toBe('POST Bearer 1 سلام');
  await expect(ask('/silent', 100)).rejects.toMatchObject({ kind: 'timeout' });
  await expect(ask('/broken')).rejects.toMatchObject({ kind: 'reset' });
  await expect(ask('https://elsewhere.test/')).rejects.toMatchObject({ kind: 'denied' });
});
