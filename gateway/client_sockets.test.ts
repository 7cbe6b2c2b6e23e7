/*
 * Tests the gateway's socket limits and request timeout over raw TCP sockets, since an ordinary
 * HTTP client hides when a connection is closed. The service behind the gateway reads requests but
 * never answers, so an accepted upload keeps its socket open. Opened sockets collect in a shared
 * list, which is emptied after each test before the servers are cleaned up.
 */
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { text } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import type { GatewayOptions } from './server';
import { cleanUp, openGateway, startHttp } from './testing';

const sockets: Socket[] = [];

afterEach(async () => {
  for (const socket of sockets.splice(0)) socket.destroy();
  await cleanUp();
});

async function open(options: Partial<GatewayOptions>) {
  const serviceUrl = await startHttp((request) => request.resume());
  const gateway = new URL(await openGateway({ serviceUrl, ...options }));
  const address = { host: gateway.hostname, port: Number(gateway.port) };
  return {
    tunnel: `/tunnel/http?url=${encodeURIComponent(serviceUrl)}`,
    async connect(): Promise<Socket> {
      // The gateway may reset this socket, and an `error` event without a listener would be
      // thrown.
      const socket = connect(address).on('error', () => {});
      sockets.push(socket);
      await once(socket, 'connect');
      return socket;
    },
  };
}

/** Starts a request whose body is never completed. */
function beginUpload(socket: Socket, path: string, client = '192.0.2.1') {
  const headers = ['host: localhost', `x-forwarded-for: ${client}`, 'content-length: 1000'];
  socket.write([`POST ${path} HTTP/1.1`, ...headers, '', ''].join('\r\n'));
}

test('closes the socket of a request that arrives too slowly', async () => {
  const gateway = await open({ requestTimeoutMs: 500 });
  for (const path of [gateway.tunnel, '/']) {
    const socket = await gateway.connect();
    beginUpload(socket, path);
    // A byte every 50 ms keeps the socket from being idle, but after 500 ms only about 10 of the
    // 1000 bytes have arrived.
    const interval = setInterval(() => socket.write('x'), 50);
    socket.resume();
    await once(socket, 'close');
    clearInterval(interval);
  }
});

test('limits how many sockets a client can have open at the same time', async () => {
  const gateway = await open({ maxOpen: 2 });
  const [first] = [await gateway.connect(), await gateway.connect()];
  expect(await text(await gateway.connect())).toBe('');

  first.destroy();
  // The gateway learns of the closed socket with a delay, so this retries until the place is free.
  await vi.waitFor(async () => {
    const next = await gateway.connect();
    // Connecting succeeds even if the gateway then destroys the socket, so a refusal takes a
    // moment to show.
    await pause(50);
    expect(next.destroyed).toBe(false);
  });
});

test('counts the sockets of each client separately, even behind a reverse proxy', async () => {
  const gateway = await open({ maxOpen: 2, publicOrigins: ['https://chat.example'] });
  const upload = async (client: string) => {
    const socket = await gateway.connect();
    beginUpload(socket, gateway.tunnel, client);
    await pause(50);
    return socket;
  };
  // These sockets share one remote address, but each moves to its forwarded client once its
  // headers arrive.
  for (const client of ['192.0.2.1', '192.0.2.1', '192.0.2.2']) {
    expect((await upload(client)).destroyed).toBe(false);
  }
  expect(await text(await upload('192.0.2.1'))).toContain('"kind":"limit"');
});
