/*
 * Checks how the app loads, caches and falls back on the public configuration, which supplies both
 * the server addresses and the support contacts. Each test gets a fresh fake platform; publish
 * sets what the server answers from then on, and the fake clock makes cached values expire.
 * Counting the recorded requests shows whether a call was answered from the cache or by the
 * server.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import type { HttpReply } from '../platform/network';
import { setPlatform } from '../platform/platform';
import { ServerConfig } from './server_config';
import { SupportContactsCache } from './support_contacts';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  setPlatform(device);
});

const publish = (data: unknown) => {
  device.network.onHttp = () => reply({ data });
};

test.each([
  [{}, { socketHost: 'realtime.test', relayHost: 'realtime.test', socketPort: 41_000 }],
  [
    { tcp: { host: '0.0.0.0' }, relay: { host: '' }, baseUrl: 'https://h.test:8443/x' },
    { socketHost: 'h.test', relayHost: 'h.test' },
  ],
  [
    { tcp: { host: ' 10.0.0.1 ' }, relay: { host: 'http://localhost' } },
    { socketHost: '10.0.0.1', relayHost: '10.0.0.1' },
  ],
  [{ tcp: { ports: ['5001', 5002] } }, { socketPort: 5002 }],
  [{ tcp: { ports: ['5001'] } }, { socketPort: 5001 }],
  [{ tcp: { v2: { port: 'x' }, v2Port: 7 } }, { socketPort: 41_000 }],
  [
    { tcp: { legacyPort: 65_536, v2: { port: 0, maxFrameBytes: 0, heartbeatMs: 30_000 } } },
    { socketPort: 41_000, maxFrameBytes: 262_144, heartbeatMs: 30_000 },
  ],
  [{ relay: { udpPorts: { voice: '2' } } }, { voiceRelayPort: 2 }],
  [{ relay: { udpPorts: { voice: 70_000 } } }, { voiceRelayPort: 43_000 }],
])("reads the servers' addresses from the configuration %o", async (data, expected) => {
  publish(data);
  const config = new ServerConfig();
  await config.ensureConfig();
  expect(config).toMatchObject(expected);
});

test('the configuration is loaded again after 300 seconds, or immediately after a failure', async () => {
  const config = new ServerConfig();
  await config.ensureConfig();
  publish({ tcp: { v2Port: 5 } });
  await config.ensureConfig();
  await device.clock.advance(299_999);
  await config.ensureConfig();
  // The first load failed, so the second call asked again at once. The third came 1 ms before the
  // 300 seconds were over and sent nothing.
  expect(device.network.requests).toHaveLength(2);

  // A server that is just starting sends no values.
  publish({});
  config.expire();
  await config.ensureConfig();
  expect(config.socketPort).toBe(5);

  publish(null);
  await device.clock.advance(300_000);
  await config.ensureConfig();
  await config.ensureConfig();
  // The reload after expire was the third request. Data of null counts as a failure, so both of
  // the last calls sent one, and the port from the earlier load survives.
  expect(device.network.requests).toHaveLength(5);
  expect(config.socketPort).toBe(5);
});

// A new host in one section also replaces the old host of the other, since the saved relay address
// may be outdated too. If the socket host is unchanged, the saved relay host stays.
test.each([
  [{ tcp: { ports: [1, 6] } }, { socketHost: 'old.test', socketPort: 6 }],
  [{ tcp: { v2Port: 6 } }, { socketPort: 6 }],
  [{ relay: { host: 'new.test' } }, { socketHost: 'new.test', relayHost: 'new.test' }],
  [{ baseUrl: 'https://new.test' }, { socketHost: 'new.test', relayHost: 'new.test' }],
  [{ tcp: { host: 'new.test' } }, { socketHost: 'new.test', relayHost: 'new.test' }],
  [{ tcp: { host: 'old.test' } }, { socketHost: 'old.test', relayHost: 'relay.test' }],
  [
    { tcp: { host: '', ports: [], v2: { port: 0 } }, relay: { udpPorts: {} } },
    { socketHost: 'old.test', relayHost: 'relay.test', socketPort: 5, voiceRelayPort: 7 },
  ],
])(
  'finds servers that have moved, whichever fields contain the new address: %o',
  async (data, expected) => {
    const config = new ServerConfig();
    publish({
      tcp: { host: 'old.test', v2: { port: 5 } },
      relay: { host: 'relay.test', udpPorts: { voice: 7 } },
    });
    await config.ensureConfig();
    publish(data);
    config.expire();
    await config.ensureConfig();
    expect(config).toMatchObject(expected);
  },
);

test('until the API server sends a host, the app uses the one that is currently configured', async () => {
  const config = new ServerConfig();
  publish({ tcp: { v2Port: 5 } });
  await config.ensureConfig();
  // Nothing is loaded after this change, so the hosts must be looked up when they are read, not
  // copied during a load.
  device.network.servers = { ...device.network.servers, realtimeHost: 'new.test' };
  expect(config).toMatchObject({ socketHost: 'new.test', relayHost: 'new.test' });
});

test('an unresponsive API server hardly delays connections to known servers', async () => {
  const config = new ServerConfig();
  publish({ tcp: { v2Port: 5 } });
  await config.ensureConfig();
  config.expire();
  // Does nothing until a request arrives; then it holds that request's resolve function, so the
  // test decides when the server answers.
  let answer = (_: HttpReply) => {};
  device.network.onHttp = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  const onReady = vi.fn();
  void config.ensureConfig().then(onReady);
  // With a configuration from an earlier load at hand, a call waits at most 3 seconds for a new
  // one.
  await device.clock.advance(3000);
  expect(onReady).toHaveBeenCalled();
  // The next call doesn't wait again.
  void config.ensureConfig().then(onReady);
  await device.clock.advance(0);
  expect(onReady).toHaveBeenCalledTimes(2);
  // The late reply still counts: the request went on in the background, and its port replaces the
  // saved 5.
  answer(reply({ data: { tcp: { v2Port: 6 } } }));
  await device.clock.advance(0);
  expect(config.socketPort).toBe(6);
});

test('support contacts are read from the first section that contains them, and kept if a later load fails', async () => {
  const cache = new SupportContactsCache();
  expect(await cache.load()).toBeNull();
  // A blank text and the word NULL count as missing, so the search goes on: the email comes from
  // the top level, and WhatsApp ends up empty.
  publish({
    support: { email: ' ', whatsapp: 'NULL' },
    socials: { supportTelegram: 't' },
    email: 'e',
  });
  await device.clock.advance(300_000);
  const contacts = { email: 'e', whatsapp: '', telegram: 't', facebook: '', instagram: '' };
  expect(await cache.load()).toEqual(contacts);
  device.network.onHttp = () => reply('', 500);
  await device.clock.advance(300_000);
  expect(await cache.load()).toEqual(contacts);
  expect(await cache.load()).toEqual(contacts);
  // Four loads, three requests: unlike the server configuration, a failed load of the contacts
  // isn't repeated at once.
  expect(device.network.requests).toHaveLength(3);
});

test('support contacts are loaded again after the clock was set back', async () => {
  const cache = new SupportContactsCache();
  publish({ email: 'old' });
  await cache.load();
  publish({ email: 'new' });
  // The saved contacts now seem to be from an hour in the future. Their age is negative and thus
  // below any limit, so a check for the maximum age alone would keep them until the clock caught
  // up.
  device.clock.spend(-3_600_000);
  expect(await cache.load()).toMatchObject({ email: 'new' });
});
