/*
 * Checks which addresses a host may lead to, depending on who named it, first by calling
 * `findAddresses` directly and then through the tunnels. A mocked `lookup` answers for the host
 * names in a table and leaves the others to the real one. The tunnel tests use real local servers,
 * so what arrives there shows which address the gateway connected to.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { networkInterfaces } from 'node:os';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { findAddresses, type HostSource } from './dns_lookup';
import { cleanUp, listen, openGateway, openTunnel, startHttp, startServiceWith } from './testing';

const names: Record<string, string[]> = {
  'far.test': ['198.51.100.1'],
  'near.test': ['10.99.0.1'],
  'local.test': ['127.0.0.1'],
  'metadata.test': ['169.254.169.254'],
  'mixed.test': ['::1', '198.51.100.1'],
  'own.test': Object.values(networkInterfaces())
    .flatMap((all) => all ?? [])
    .filter(({ internal, family }) => !internal && family === 'IPv4')
    .map(({ address }) => address),
  // The gateway treats these two as IP addresses, but only the mocked lookup below can resolve them.
  '127.0.0.1.0': ['127.0.0.1'],
  '127.0.0.1.1': ['::1', '127.0.0.1'],
};

// Vitest moves this call above the imports, so `names` may only be read when a lookup runs, not
// while the mock is being created.
vi.mock(import('node:dns/promises'), async (importOriginal) => {
  const actual = await importOriginal();
  const lookup = async (host: string, options: object) =>
    names[host]?.map((address) => ({ address, family: address.includes(':') ? 6 : 4 })) ??
    actual.lookup(host, options);
  // The real `Resolver` stays in place, because the tested module creates one while it loads.
  return { ...actual, lookup } as typeof actual;
});

afterEach(cleanUp);

test("a host on this machine must be in the gateway's settings, a loopback address in IP notation", async () => {
  const cases: [host: string, service: string[], settings: string[]][] = [
    ['far.test', ['198.51.100.1'], ['198.51.100.1']],
    ['near.test', ['10.99.0.1'], ['10.99.0.1']],
    ['mixed.test', ['198.51.100.1'], ['198.51.100.1']],
    ['local.test', [], []],
    ['metadata.test', [], []],
    ['own.test', [], names['own.test']!],
    ['127.0.0.1', [], ['127.0.0.1']],
    ['127.1', [], ['127.0.0.1']],
    ['0', [], ['0.0.0.0']],
    ['0x7f000001', [], []],
    ['::ffff:127.0.0.1', [], ['::ffff:127.0.0.1']],
    ['::', [], ['::']],
  ];
  // Only a denial becomes an empty list. Any other failure returns its kind, so a broken lookup
  // can't pass for a denial.
  const find = (host: string, hostSource: HostSource) =>
    findAddresses(host, hostSource).then(
      (found) => found.map(({ address }) => address),
      ({ kind }) => (kind === 'denied' ? [] : kind),
    );
  for (const [host, service, settings] of cases) {
    expect([await find(host, 'service'), await find(host, 'settings')], host).toEqual([
      service,
      settings,
    ]);
  }
});

test('a host from which a chat message loads a picture must be on the public internet', async () => {
  const find = (host: string) =>
    findAddresses(host, 'anybody').then(
      () => 'found',
      ({ kind }) => kind,
    );
  const publicHosts = ['8.8.8.8', '172.15.0.1', '100.128.0.1', '2606:4700::1111', '2a00::1'];
  for (const host of publicHosts) expect(await find(host), host).toBe('found');
  const privateHosts = [
    ...['0.0.0.0', '10.1.1.1', '100.64.0.1', '127.0.0.1', '169.254.169.254', '172.31.0.1'],
    ...['192.0.0.8', '192.168.1.1', '198.19.0.1', '224.0.0.1', '255.255.255.255'],
    ...['::', '::1', '::7f00:1', '::ffff:10.0.0.1', '::ffff:8.8.8.8', '64:ff9b::a00:1'],
    ...['2001::1', '2002:a00:1::', 'fc00::1', 'fe80::1', 'fec0::1', 'ff02::1'],
    ...names['own.test']!,
  ];
  for (const host of privateHosts) expect(await find(host), host).toBe('denied');
});

test('TCP, UDP and HTTP tunnels reject host names that resolve to this machine', async () => {
  // A server really listens on this port, so a missing check would lead to a connection and fail
  // the test, not just to a refused one.
  const port = await listen(createServer(() => expect.unreachable()));
  const data = { tcp: { host: '127.1', ports: [port] }, relay: { host: 'local.test' } };
  const gateway = await openGateway({
    serviceUrl: await startHttp((_request, response) => response.end(JSON.stringify({ data }))),
    webUrl: `https://local.test:${port}`,
  });
  const paths = [`tcp?host=127.1&port=${port}`, `tcp?host=local.test&port=${port}`];
  for (const path of [...paths, 'udp?host=127.1', 'udp?host=local.test']) {
    const { closed, received } = openTunnel(gateway, `/tunnel/${path}`);
    await closed;
    expect(received, path).toEqual([expect.objectContaining({ kind: 'denied' })]);
  }
  // `webUrl` comes from the settings, and only for those does the error include this advice.
  const reply = await fetch(`${gateway}/tunnel/http?url=https://local.test:${port}`);
  expect(await reply.json()).toMatchObject({
    kind: 'denied',
    message: expect.stringContaining('to its network address instead of 127.0.0.1'),
  });
});

test('connects to the address that was checked, without a second DNS lookup', async () => {
  const port = await listen(createServer((socket) => socket.end('here')));
  // Made of digits and dots, this name counts as an IP address, so the settings may lead it to
  // loopback. A socket that looked it up again would bypass the mock and not find it.
  const realtimeHost = '127.0.0.1.0';
  const serviceUrl = await startServiceWith(port);
  const gateway = await openGateway({ serviceUrl, realtimeHost, realtimeTls: false });
  const tunnel = openTunnel(gateway, `/tunnel/tcp?host=${realtimeHost}&port=${port}`);
  await tunnel.closed;
  expect(tunnel.received).toEqual([{ type: 'open' }, 'here', { type: 'end' }]);
});

test('prefers the IPv4 address of a relay with several addresses', async () => {
  const relay = createSocket('udp4').bind(0, '127.0.0.1');
  onTestFinished(() => void relay.close());
  await once(relay, 'listening');
  // This name resolves to `::1` first, where the relay doesn't listen, so taking the first address
  // would lose the datagram.
  const realtimeHost = '127.0.0.1.1';
  const { port } = relay.address();
  const gateway = await openGateway({ serviceUrl: await startServiceWith(1, port), realtimeHost });
  const { socket } = openTunnel(gateway, `/tunnel/udp?host=${realtimeHost}`);
  await once(socket, 'message');
  // The first two bytes hold the relay's port, high byte first: 50000 would be 195, 80. The relay
  // receives only the rest.
  socket.send(Buffer.from([port >> 8, port & 0xff, 7]));
  const [datagram] = await once(relay, 'message');
  expect(datagram).toEqual(Buffer.from([7]));
});
