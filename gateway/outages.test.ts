import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { createServer, type Socket } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { logOutages } from './outages';
import {
  cleanUp,
  firstEventOf,
  listen,
  openGateway,
  openTunnel,
  startHttp,
  startServiceWith,
  startUntrustedHttps,
  type Tunnel,
} from './testing';

const REALTIME = 'The realtime server';
const RELAY = 'The voice relay';
const log: string[] = [];
/** Increases with each test, so that replies in earlier tests are old. */
let startTime = 0;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  for (const method of ['log', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation((text) => void log.push(text));
  }
  // Ends the outages of earlier tests.
  for (const server of [REALTIME, RELAY]) await logOutages(server, Promise.resolve());
  startTime += 120_000;
  vi.advanceTimersByTime(startTime);
  log.length = 0;
});

afterEach(async () => {
  vi.useRealTimers();
  await cleanUp();
});

test('logs each outage and each recovery of a server once', async () => {
  const api = createHttpServer((_request, response) => response.end('{}'));
  let isOverloaded = false;
  const realtime = createServer((socket) => {
    socket.on('error', () => {});
    if (isOverloaded) socket.resetAndDestroy();
    else socket.write('Welcome');
  });
  const ports = [await listen(api), await listen(realtime)] as const;
  const serverNames = [`127.0.0.1:${ports[0]}`, REALTIME];
  const data = { tcp: { v2: { port: ports[1] } } };
  const config = await startHttp((_request, response) => response.end(JSON.stringify({ data })));
  const gateway = await openGateway({ serviceUrl: config, webUrl: `http://${serverNames[0]}` });
  const connectToBoth = async () => {
    await fetch(`${gateway}/tunnel/http?url=http://${serverNames[0]}/`);
    await firstEventOf(gateway, ports[1]);
  };
  await connectToBoth();
  expect(log).toEqual([]);

  for (const server of [api, realtime]) {
    server.close();
    await once(server, 'close');
  }
  await connectToBoth();
  await connectToBoth();
  expect(log).toEqual(
    serverNames.map((name, index) =>
      expect.stringMatching(
        `^${name} cannot be reached: .*ECONNREFUSED 127.0.0.1:${ports[index]}$`,
      ),
    ),
  );

  for (const [index, server] of [api, realtime].entries()) {
    await once(server.listen(ports[index], '127.0.0.1'), 'listening');
  }
  isOverloaded = true;
  await connectToBoth();
  vi.advanceTimersByTime(30_000);
  expect(log.slice(2)).toEqual([`${serverNames[0]} is available again.`]);
  isOverloaded = false;
  await connectToBoth();
  await vi.waitFor(() => {
    vi.advanceTimersByTime(30_000);
    expect(log.slice(2)).toEqual(serverNames.map((name) => `${name} is available again.`));
  });
});

test('a server that fails intermittently counts as down until it has worked for 30 s', async () => {
  const replies = [
    [503, 'application/json'],
    [502, 'text/html'],
    [200, 'text/html'],
    [504, 'text/html'],
    [200, 'text/html'],
  ] as const;
  let visits = 0;
  const api = await startHttp((_request, response) => {
    const [status, type] = replies[visits++]!;
    response.writeHead(status, { 'content-type': type }).end('{}');
  });
  const gateway = await openGateway({ serviceUrl: api });
  const { host } = new URL(api);
  const logLengths: number[] = [];
  for (const [status] of replies) {
    expect((await fetch(`${gateway}/tunnel/http?url=${api}/`)).status).toBe(status);
    vi.advanceTimersByTime(20_000);
    logLengths.push(log.length);
  }
  expect(logLengths).toEqual([0, 1, 1, 1, 1]);
  vi.advanceTimersByTime(10_000);
  expect(log).toEqual([`${host} cannot be reached: HTTP 502`, `${host} is available again.`]);
});

/** Starts a realtime server, and returns a function that opens a tunnel to it and sends a request. */
async function startRealtime(serve: (socket: Socket) => void) {
  const server = createServer((socket) => {
    socket.on('error', () => {});
    serve(socket);
  });
  const port = await listen(server);
  const gateway = await openGateway({ serviceUrl: await startServiceWith(port) });
  return () => {
    const tunnel = openTunnel(gateway, `/tunnel/tcp?host=127.0.0.1&port=${port}`);
    tunnel.socket.on('open', () => tunnel.socket.send(Buffer.from('request')));
    return tunnel;
  };
}

test.each([
  ['closes', (socket: Socket) => socket.end()],
  ['resets', (socket: Socket) => socket.once('data', () => socket.resetAndDestroy())],
])('logs once if the realtime server %s connections without a reply', async (_, drop) => {
  const connect = await startRealtime(drop);
  await connect().closed;
  await connect().closed;
  expect(log).toEqual([`${REALTIME} cannot be reached: it closed a connection without a reply`]);
});

test.each([
  ['of a phone that has lost its network', () => vi.advanceTimersByTime(60_000)],
  [
    'of a single client, while others receive replies',
    async (connect: () => Tunnel, sockets: readonly Socket[]) => {
      const other = connect();
      await vi.waitFor(() => expect(sockets).toHaveLength(2));
      sockets[1]!.write('reply');
      await vi.waitFor(() => expect(other.received).toContain('reply'));
    },
  ],
])('does not log that the realtime server closes the connection %s', async (_, prepare) => {
  const sockets: Socket[] = [];
  const connect = await startRealtime((socket) => sockets.push(socket.resume()));
  const closing = connect();
  await vi.waitFor(() => expect(closing.received).toEqual([{ type: 'open' }]));
  await prepare(connect, sockets);
  sockets[0]!.end();
  await closing.closed;
  expect(log).toEqual([]);
});

test("logs which host name can't be resolved or isn't allowed", async () => {
  const data = { tcp: { host: 'nowhere.invalid' }, relay: { host: '127.1' } };
  const gateway = await openGateway({
    serviceUrl: await startHttp((_request, response) => response.end(JSON.stringify({ data }))),
  });
  expect(await firstEventOf(gateway, 41000, 'nowhere.invalid')).toBe('dns');
  await openTunnel(gateway, '/tunnel/udp?host=127.1').closed;
  expect(log).toEqual([
    expect.stringMatching(/^The realtime server cannot be reached: .* nowhere.invalid$/),
    expect.stringMatching(/^The voice relay cannot be reached: 127.1 leads to this machine/),
  ]);
  // A request for a host outside the service doesn't count as an outage.
  expect(await firstEventOf(gateway, 41000, 'elsewhere.invalid')).toBe('denied');
  expect(log).toHaveLength(2);
});

test.each([
  [false, ['REALTIME_TLS=off']],
  [true, ['REALTIME_PROXY_PROTOCOL=off', 'REALTIME_TLS=off']],
])(
  'if the TLS handshake with the realtime server fails, logs which settings to check (PROXY protocol: %s)',
  async (proxyProtocol, settings) => {
    const port = await listen(createServer((socket) => socket.end('not TLS')));
    // 127.1 is the loopback address, too, but the gateway treats it like a remote host.
    const gateway = await openGateway({
      serviceUrl: await startServiceWith(port),
      realtimeHost: '127.1',
      proxyProtocol,
    });
    expect(await firstEventOf(gateway, port, '127.1')).toBe('tls');
    expect(log).toEqual([expect.stringContaining(`127.1:${port}`)]);
    expect(log[0]!.match(/REALTIME_\S+=off/g)).toEqual(settings);
  },
);

test('does not suggest to turn off TLS if the certificate of the realtime server is invalid', async () => {
  const port = Number(new URL(await startUntrustedHttps(() => {})).port);
  const gateway = await openGateway({
    serviceUrl: await startServiceWith(port),
    realtimeHost: '127.1',
  });
  expect(await firstEventOf(gateway, port, '127.1')).toBe('tls');
  expect(log).toEqual([`${REALTIME} cannot be reached: self-signed certificate`]);
});

test('logs once that the reverse proxy must pass on WebSockets', async () => {
  const port = await listen(createServer((socket) => socket.on('error', () => {})));
  const gateway = await openGateway({ serviceUrl: await startServiceWith(port) });
  expect(await firstEventOf(gateway, port)).toBe('open');
  await fetch(`${gateway}/tunnel/tcp`);
  expect(log).toEqual([]);

  const headers = { 'sec-websocket-key': 'dGhlIHNhbXBsZSBub25jZQ==' };
  for (const _ of ['first', 'second']) {
    expect((await fetch(`${gateway}/tunnel/tcp`, { headers })).status).toBe(404);
  }
  expect(log).toEqual([expect.stringContaining('must pass on WebSockets')]);
});

test('ignores the path of a service URL, and logs that without its query string', async () => {
  const api = await startHttp((request, response) => response.end(request.url));
  const gateway = await openGateway({ serviceUrl: `${api}/v2?key=secret` });
  expect(await (await fetch(`${gateway}/tunnel/http?url=${api}/v1`)).text()).toBe('/v1');
  expect(log).toEqual([`The path in SERVICE_URL is ignored: the app uses ${api}.`]);
});

test('rejects a service URL without TLS, and mentions neither its password nor its query string', async () => {
  const start = openGateway({ serviceUrl: 'http://admin:secret@api.example/v1?key=secret' });
  await expect(start).rejects.toThrow(
    'SERVICE_URL must begin with https:// (it is "http://api.example").',
  );
});

test.each(['127.0.0.1:5000', 'tcp://127.0.0.1'])(
  'rejects %s as the realtime host',
  async (host) => {
    const start = openGateway({ serviceUrl: 'https://127.0.0.1', realtimeHost: host });
    await expect(start).rejects.toThrow('REALTIME_HOST must be a host alone');
  },
);
