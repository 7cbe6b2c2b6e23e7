/*
 * Tests both ends of a gateway's life: starting without a usable service, and closing while
 * requests are pending. For the start, gateways run one after another on the same folder, where
 * the first leaves the service's configuration for the later ones. Real local TCP and UDP servers
 * show which ports a gateway lets through.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import type { ServerResponse } from 'node:http';
import { createServer } from 'node:net';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  cleanUp,
  createTempDirectory,
  firstEventOf,
  listen,
  openGateway,
  openTunnel,
  startHttp,
  startTestGateway,
} from './testing';

afterEach(cleanUp);

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

/** A service whose data can be changed. With null, it closes connections without a reply. */
async function startService(data: unknown) {
  const service = { data, url: '' };
  service.url = await startHttp((request, response) => {
    if (service.data === null) request.destroy();
    else response.end(JSON.stringify({ data: service.data }));
  });
  return service;
}

test('a gateway that starts while the service is down uses the server addresses from its last run', async () => {
  const realtime = await listen(createServer((socket) => socket.on('error', () => {})));
  const relay = createSocket('udp4');
  relay.bind(0, '127.0.0.1');
  await once(relay, 'listening');
  const { port: relayPort } = relay.address();
  const service = await startService({
    tcp: { v2: { port: realtime } },
    relay: { udpPorts: { voice: relayPort } },
  });
  const pictureDirectory = await createTempDirectory();
  const start = () => openGateway({ serviceUrl: service.url, pictureDirectory });
  // Must come first: this run, with the service up, saves the configuration that the later runs
  // rely on.
  expect(await firstEventOf(await start(), realtime)).toBe('open');

  // A service that is still starting has no configuration yet.
  const emptyConfigs = [
    null,
    {},
    { tcp: {}, relay: null },
    { tcp: { ports: [], v2: { port: 0 } } },
  ];
  for (const data of emptyConfigs) {
    service.data = data;
    const gateway = await start();
    expect(await firstEventOf(gateway, realtime)).toBe('open');
    // `denied` means that the gateway didn't try to connect, since port 1 isn't in the saved
    // configuration.
    expect(await firstEventOf(gateway, 1)).toBe('denied');
    const { socket, received } = openTunnel(gateway, '/tunnel/udp?host=127.0.0.1');
    await vi.waitFor(() => expect(received).toHaveLength(1));
    const datagramReceived = once(relay, 'message');
    // The port goes first, high byte before low. `Buffer.from` keeps the lowest 8 bits of each
    // number, so port 40000 becomes 156 and 64.
    socket.send(Buffer.from([relayPort >> 8, relayPort, 1]));
    await datagramReceived;
  }
  relay.close();

  service.data = { tcp: { v2: { port: 1 } } };
  const gateway = await start();
  // `refused` shows that port 1 is now allowed but nobody listens there. The new configuration
  // replaces the saved one, so the old port is denied.
  expect(await firstEventOf(gateway, 1)).toBe('refused');
  expect(await firstEventOf(gateway, realtime)).toBe('denied');
});

test('a gateway that is shutting down accepts no new requests, but finishes pending ones', async () => {
  const pendingReplies = new Map<string | undefined, ServerResponse>();
  const api = await startHttp(({ url }, response) => void pendingReplies.set(url, response));
  const gateway = await startTestGateway({ serviceUrl: api });
  const ask = (path: string) =>
    fetch(`${gateway.url}/tunnel/http?url=${api}${path}`).then((reply) => reply.text());
  const finishedReply = ask('/soon');
  // The expectation is attached now because the request fails while the test is waiting for
  // something else.
  const cutReply = expect(ask('/never')).rejects.toThrow();
  // Both requests must be pending at the service before closing starts, or they could be turned
  // away as new ones.
  await vi.waitFor(() => expect(pendingReplies.size).toBe(2));
  const closed = gateway.close(1000);
  await vi.waitFor(() => expect(ask('/new')).rejects.toThrow());
  pendingReplies.get('/soon')!.end('done');
  expect(await finishedReply).toBe('done');
  await closed;
  await cutReply;
});
