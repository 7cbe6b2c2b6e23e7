import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer as createHttpServer, type ServerResponse } from 'node:http';
import { type AddressInfo, createServer } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  emptyDirectory,
  endAll,
  listen,
  openGateway,
  openTunnel,
  startHttp,
  startTestGateway,
} from './testing';

afterEach(endAll);

const log: string[] = [];

beforeEach(() => {
  log.length = 0;
  for (const method of ['log', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation((text) => void log.push(text));
  }
});

/** A service whose answer can be changed, or taken away with null. */
async function startService(data: unknown) {
  const service = { data, url: '' };
  service.url = await startHttp((request, response) => {
    if (service.data === null) request.destroy();
    else response.end(JSON.stringify({ data: service.data }));
  });
  return service;
}

async function kindOf(gateway: string, port: number): Promise<unknown> {
  const tunnel = openTunnel(gateway, `/tunnel/tcp?host=127.0.0.1&port=${port}`);
  await vi.waitFor(() => expect(tunnel.received).not.toEqual([]));
  tunnel.socket.close();
  const [event] = tunnel.received as { type: string; kind?: string }[];
  return event!.kind ?? event!.type;
}

test('a gateway that is started while the service is away still knows its servers', async () => {
  const realtime = await listen(createServer((socket) => socket.on('error', () => {})));
  const relay = createSocket('udp4');
  relay.bind(0, '127.0.0.1');
  await once(relay, 'listening');
  const { port: voice } = relay.address();
  const service = await startService({
    tcp: { v2: { port: realtime } },
    relay: { udpPorts: { voice } },
  });
  const pictureDirectory = await emptyDirectory();
  const start = () => openGateway({ serviceUrl: service.url, pictureDirectory });
  expect(await kindOf(await start(), realtime)).toBe('open');

  // A service that is being started knows nothing yet.
  const nothing = [null, {}, { tcp: {}, relay: null }, { tcp: { ports: [], v2: { port: 0 } } }];
  for (const data of nothing) {
    service.data = data;
    const gateway = await start();
    expect(await kindOf(gateway, realtime)).toBe('open');
    expect(await kindOf(gateway, 1)).toBe('denied');
    const { socket, received } = openTunnel(gateway, '/tunnel/udp?host=127.0.0.1');
    await vi.waitFor(() => expect(received).toHaveLength(1));
    const heard = once(relay, 'message');
    socket.send(Buffer.from([voice >> 8, voice, 1]));
    await heard;
  }
  relay.close();

  service.data = { tcp: { v2: { port: 1 } } };
  const gateway = await start();
  expect(await kindOf(gateway, 1)).toBe('refused');
  expect(await kindOf(gateway, realtime)).toBe('denied');
});

test('the log names each server that is lost, and found again, once', async () => {
  const api = createHttpServer((_request, response) => response.end('{}'));
  let isOverloaded = false;
  const realtime = createServer((socket) => {
    socket.on('error', () => {});
    if (isOverloaded) socket.resetAndDestroy();
    else socket.write('Welcome');
  });
  const ports = [await listen(api), await listen(realtime)] as const;
  const names = ports.map((port) => `127.0.0.1:${port}`);
  const config = await startService({ tcp: { v2: { port: ports[1] } } });
  const gateway = await openGateway({ serviceUrl: config.url, webUrl: `http://${names[0]}` });
  const visit = async () => {
    await fetch(`${gateway}/tunnel/http?url=http://${names[0]}/`);
    await kindOf(gateway, ports[1]);
  };
  await visit();
  expect(log).toEqual([]);

  for (const server of [api, realtime]) {
    server.close();
    await once(server, 'close');
  }
  await visit();
  await visit();
  expect(log).toEqual(names.map((name) => expect.stringContaining(`${name} cannot be reached`)));

  for (const [place, server] of [api, realtime].entries()) {
    await once(server.listen(ports[place], '127.0.0.1'), 'listening');
    expect((server.address() as AddressInfo).port).toBe(ports[place]);
  }
  isOverloaded = true;
  await visit();
  expect(log.slice(2)).toEqual([`${names[0]} is there again.`]);
  isOverloaded = false;
  await vi.waitFor(async () => {
    await visit();
    expect(log.slice(2)).toEqual(names.map((name) => `${name} is there again.`));
  });
});

test('a proxy before a server that is stopped is not the server', async () => {
  const replies = [
    [503, 'application/json'],
    [502, 'text/html'],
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
  const told: number[] = [];
  for (const [status] of replies) {
    expect((await fetch(`${gateway}/tunnel/http?url=${api}/`)).status).toBe(status);
    told.push(log.length);
  }
  expect(told).toEqual([0, 1, 1, 2]);
  expect(log).toEqual([`${host} cannot be reached: HTTP 502`, `${host} is there again.`]);
});

test('a gateway that is to end takes nothing new, and brings the answers that are under way', async () => {
  const asked = new Map<string | undefined, ServerResponse>();
  const api = await startHttp(({ url }, response) => void asked.set(url, response));
  const gateway = await startTestGateway({ serviceUrl: api });
  const ask = (path: string) =>
    fetch(`${gateway.url}/tunnel/http?url=${api}${path}`).then((reply) => reply.text());
  const answered = ask('/soon');
  const cut = expect(ask('/never')).rejects.toThrow();
  await vi.waitFor(() => expect(asked.size).toBe(2));
  const closed = gateway.close(1000);
  await vi.waitFor(() => expect(ask('/new')).rejects.toThrow());
  asked.get('/soon')!.end('done');
  expect(await answered).toBe('done');
  await closed;
  await cut;
});
