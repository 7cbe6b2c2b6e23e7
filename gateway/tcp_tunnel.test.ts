import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import { readProxyLine } from '../service/protocol/client_address';
import { cleanUp, listen, openGateway, openTunnel, startHttp, startServiceWith } from './testing';

afterEach(cleanUp);

const MANY_BYTES = 64 * 1024 * 1024;
const CHUNK = Buffer.alloc(64 * 1024);
const UNCOMPRESSED = { perMessageDeflate: false };

async function openTo(serve: (socket: Socket) => void) {
  const port = await listen(
    createServer((socket) => {
      socket.on('error', () => {});
      serve(socket);
    }),
  );
  const gateway = await openGateway({ serviceUrl: await startServiceWith(port) });
  return { gateway, port, path: `/tunnel/tcp?host=127.0.0.1&port=${port}` };
}

/** Waits until a count no longer changes, and returns it. */
async function settled(count: () => number): Promise<number> {
  for (let last = -1; ; last = count()) {
    await pause(200);
    if (count() === last) return last;
  }
}

test('forwards all bytes in both directions before it reports the end of the connection', async () => {
  const { gateway, path } = await openTo((socket) => {
    socket.write('hello ');
    socket.on('data', (question) => socket.end(`${question}!`));
  });
  const tunnel = openTunnel(gateway, path);
  // Sent while the gateway is still looking up the target.
  tunnel.socket.on('open', () => tunnel.socket.send(Buffer.from('who')));
  await tunnel.closed;
  expect(tunnel.received).toEqual([{ type: 'open' }, 'hello who!', { type: 'end' }]);
});

test('delivers everything that the page sent before closing', async () => {
  let received = 0;
  const ended = vi.fn();
  const { gateway, path } = await openTo((socket) => {
    socket.on('data', (bytes) => {
      received += bytes.length;
    });
    socket.on('end', ended);
  });
  const { socket } = openTunnel(gateway, path);
  socket.on('open', () => {
    for (let i = 0; i < 100; i++) socket.send(Buffer.alloc(10_000));
    socket.close();
  });
  await vi.waitFor(() => expect(ended).toHaveBeenCalled(), 5_000);
  expect(received).toBe(1_000_000);
});

test('applies backpressure from a slow page to a fast server, without losing data', async () => {
  let server!: Socket;
  const { gateway, path } = await openTo((socket) => {
    server = socket;
    const send = () => {
      while (socket.bytesWritten < MANY_BYTES) {
        if (!socket.write(CHUNK)) return socket.once('drain', send);
      }
      return socket.end();
    };
    send();
  });
  const { socket, closed } = openTunnel(gateway, path, UNCOMPRESSED);
  let received = 0;
  socket.on('message', (data: Buffer, isBinary) => {
    if (isBinary) received += data.length;
    else if (data.includes('open')) socket.pause();
  });
  await vi.waitFor(() => expect(socket.isPaused).toBe(true), 10_000);
  expect(await settled(() => server.bytesWritten)).toBeLessThan(MANY_BYTES / 2);

  socket.resume();
  await closed;
  expect(received).toBe(server.bytesWritten);
}, 30_000);

test('applies backpressure from a slow server to a fast page', async () => {
  const { gateway, path } = await openTo((socket) => socket.pause());
  const { socket } = openTunnel(gateway, path, UNCOMPRESSED);
  socket.on('open', () => {
    for (let sent = 0; sent < MANY_BYTES; sent += CHUNK.length) socket.send(CHUNK);
  });
  await vi.waitFor(() => expect(socket.bufferedAmount).toBeGreaterThan(0), 10_000);
  expect(await settled(() => socket.bufferedAmount)).toBeGreaterThan(MANY_BYTES / 2);
}, 30_000);

test('ends a tunnel if its data exceeds the buffer limit after decompression', async () => {
  const { gateway, path } = await openTo((socket) => {
    socket.once('data', (first) => (first.length > 9 ? socket.pause() : socket.end(first)));
  });
  const line = connect(Number(new URL(gateway).port), '127.0.0.1');
  const { socket, received, closed } = openTunnel(gateway, path, { createConnection: () => line });
  await once(socket, 'open');
  line.cork();
  for (let sent = 0; sent < MANY_BYTES; sent += CHUNK.length) socket.send(CHUNK);
  await settled(() => socket.bufferedAmount);
  line.uncork();
  await closed;
  expect(received.at(-1)).toMatchObject({ type: 'error', kind: 'limit' });

  const next = openTunnel(gateway, path);
  next.socket.on('open', () => next.socket.send(Buffer.from('hello')));
  await next.closed;
  expect(next.received).toEqual([{ type: 'open' }, 'hello', { type: 'end' }]);
}, 30_000);

test('compresses data in the TCP tunnel, but not speech in the UDP tunnel', async () => {
  const { gateway, path } = await openTo(() => {});
  const [said, spoken] = [path, '/tunnel/udp?host=127.0.0.1'].map((to) => openTunnel(gateway, to));
  await Promise.all([said, spoken].map((tunnel) => once(tunnel!.socket, 'open')));
  expect(said!.socket.extensions).toContain('permessage-deflate');
  expect(spoken!.socket.extensions).toBe('');
});

test('reports why a connection failed', async () => {
  const { gateway, port } = await openTo((socket) => socket.resetAndDestroy());
  const kindFor = async (host: string, to: number) => {
    const tunnel = openTunnel(gateway, `/tunnel/tcp?host=${host}&port=${to}`);
    await tunnel.closed;
    return (tunnel.received.at(-1) as { kind: string }).kind;
  };
  expect(await kindFor('127.0.0.1', port)).toBe('reset');
  expect(await kindFor('127.0.0.1', port + 1)).toBe('denied');
  expect(await kindFor('example.com', port)).toBe('denied');

  const closedPort = await openGateway({ serviceUrl: await startServiceWith(1) });
  const refused = openTunnel(closedPort, '/tunnel/tcp?host=127.0.0.1&port=1');
  await refused.closed;
  expect(refused.received).toEqual([expect.objectContaining({ type: 'error', kind: 'refused' })]);
});

test('sends data to a server on another machine only over TLS', async () => {
  let first: Buffer | undefined;
  const port = await listen(
    createServer((socket) => {
      socket.on('error', () => {});
      socket.once('data', (bytes) => {
        first = bytes;
        socket.end('not TLS');
      });
    }),
  );
  // 127.1 is the loopback address, too, but the gateway treats it like a remote host.
  const serviceUrl = await startServiceWith(port);
  const gateway = await openGateway({ serviceUrl, realtimeHost: '127.1' });
  const tunnel = openTunnel(gateway, `/tunnel/tcp?host=127.1&port=${port}`);
  tunnel.socket.on('open', () => tunnel.socket.send(Buffer.from('secret')));
  await tunnel.closed;
  expect(tunnel.received).toEqual([expect.objectContaining({ type: 'error', kind: 'tls' })]);
  expect(first?.[0]).toBe(22);
  expect(first?.includes('secret')).toBe(false);
});

test("sends the client's address before any other data to a server that expects it", async () => {
  const received: Buffer[] = [];
  const port = await listen(
    createServer((socket) => {
      socket.on('error', () => {});
      socket.on('data', (bytes) => received.push(bytes));
    }),
  );
  const gateway = await openGateway({
    serviceUrl: await startServiceWith(port),
    proxyProtocol: true,
    publicOrigins: ['https://chat.example'],
  });
  const path = `/tunnel/tcp?host=127.0.0.1&port=${port}`;
  // The client forged the first address, and the proxy added the last one.
  const headers = { 'x-forwarded-for': '192.0.2.66, 10.0.0.7' };
  const { socket } = openTunnel(gateway, path, { headers });
  socket.on('open', () => socket.send(Buffer.from('PROXY TCP4 192.0.2.66 127.0.0.1 1 1\r\n')));
  await vi.waitFor(() => expect(String(Buffer.concat(received))).toContain('192.0.2.66'));
  const bytes = Buffer.concat(received);
  expect(readProxyLine(bytes)).toMatchObject({ address: '10.0.0.7' });
});

test("rejects a client's connections above the limit until another one is closed", async () => {
  const port = await listen(createServer((socket) => socket.on('error', () => {})));
  const serviceUrl = await startServiceWith(port);
  const gateway = await openGateway({ serviceUrl, maxOpen: 2 });
  const path = `/tunnel/tcp?host=127.0.0.1&port=${port}`;
  const first = openTunnel(gateway, path);
  await vi.waitFor(() => expect(first.received).toEqual([{ type: 'open' }]));

  const second = openTunnel(gateway, path);
  await second.closed;
  expect(second.received).toEqual([expect.objectContaining({ kind: 'limit' })]);

  first.socket.close();
  await first.closed;
  const third = openTunnel(gateway, path);
  await vi.waitFor(() => expect(third.received).toEqual([{ type: 'open' }]));
});

test.each([
  ['with a surrounding object', (rooms: unknown) => ({ data: rooms })],
  ['without a surrounding object', (rooms: unknown) => rooms],
])(
  'seat connections work without TLS, but only from the server to the page (room list %s)',
  async (_, list) => {
    const said: Buffer[] = [];
    const seat = createServer((socket) => {
      socket.on('data', (bytes) => said.push(bytes));
      socket.write('samples');
      socket.on('end', () => socket.end());
    });
    const port = await listen(seat);
    const rooms = [{ number: port - 15_000 }, { number: 'x' }];
    const serviceUrl = await startHttp(({ url }, response) =>
      response.end(JSON.stringify(url === '/v1/public/rooms' ? list(rooms) : { data: {} })),
    );
    // 127.1 is the loopback address, too, but the gateway treats it like a remote host.
    const realtimeHost = '127.1';
    const gateway = await openGateway({ serviceUrl, realtimeHost, proxyProtocol: true });
    const heard = openTunnel(gateway, `/tunnel/tcp?host=127.1&port=${port}`);
    heard.socket.on('open', () => heard.socket.send(Buffer.from('to the seat')));
    await vi.waitFor(() => expect(heard.received).toEqual([{ type: 'open' }, 'samples']));
    heard.socket.close();
    await heard.closed;
    expect(said).toEqual([]);

    const noSeat = openTunnel(gateway, `/tunnel/tcp?host=127.1&port=${port + 1}`);
    await noSeat.closed;
    expect(noSeat.received).toEqual([expect.objectContaining({ kind: 'denied' })]);
  },
);
