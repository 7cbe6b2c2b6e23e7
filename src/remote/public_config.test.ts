import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { usePlatform } from '../platform/platform';
import { RuntimeDiscovery } from './runtime_discovery_service';
import { SupportContactsCache } from './support_contacts_service';

let device: FakePlatform;

beforeEach(() => {
  device = fakePlatform();
  usePlatform(device);
});

const publish = (data: unknown) => {
  device.network.onHttp = () => reply({ data });
};

test.each([
  [{}, { socketHost: 'realtime.test', relayHost: 'realtime.test', tcpV2Port: 41_000 }],
  [
    { tcp: { host: '0.0.0.0' }, relay: { host: '' }, baseUrl: 'https://h.test:8443/x' },
    { socketHost: 'h.test', relayHost: 'h.test' },
  ],
  [
    { tcp: { host: ' 10.0.0.1 ' }, relay: { host: 'http://localhost' } },
    { socketHost: '10.0.0.1', relayHost: '10.0.0.1' },
  ],
  [{ tcp: { ports: ['5001', 5002] } }, { tcpPort: 5001, tcpV2Port: 5002 }],
  [{ tcp: { v2: { port: 'x' }, v2Port: 7 } }, { tcpV2Port: 41_000 }],
  [
    { tcp: { legacyPort: 65_536, v2: { port: 0, maxFrameBytes: 0, heartbeatMs: 30_000 } } },
    { tcpPort: 41_000, tcpV2Port: 41_000, tcpV2MaxFrameBytes: 262_144, tcpV2HeartbeatMs: 30_000 },
  ],
  [
    { relay: { udpPorts: { voice: 1, video: '2', call: 70_000 } } },
    { voiceRelayPort: 1, videoRelayPort: 2, callRelayPort: 43_200 },
  ],
])('the configuration %o is understood', async (data, expected) => {
  publish(data);
  const discovery = new RuntimeDiscovery();
  await discovery.ensureConfig();
  expect(discovery).toMatchObject(expected);
});

test('the configuration is asked for again after 300 seconds, or at once after a failure', async () => {
  const discovery = new RuntimeDiscovery();
  await discovery.ensureConfig();
  publish({ tcp: { v2Port: 5 } });
  await discovery.ensureConfig();
  await device.clock.advance(299_999);
  await discovery.ensureConfig();
  expect(device.network.requests).toHaveLength(2);

  publish(null);
  await device.clock.advance(1);
  await discovery.ensureConfig();
  await discovery.ensureConfig();
  expect(device.network.requests).toHaveLength(4);
  expect(discovery.tcpV2Port).toBe(5);
});

test('support contacts come from the first place that names them and outlive a failed load', async () => {
  const service = new SupportContactsCache();
  expect((await service.load()).email).toBe('');
  publish({
    support: { email: ' ', whatsapp: 'NULL' },
    socials: { supportTelegram: 't' },
    email: 'e',
  });
  await device.clock.advance(300_000);
  const contacts = { email: 'e', whatsapp: '', telegram: 't', facebook: '', instagram: '' };
  expect(await service.load()).toEqual(contacts);
  device.network.onHttp = () => reply('', 500);
  await device.clock.advance(300_000);
  expect(await service.load()).toEqual(contacts);
  expect(await service.load()).toEqual(contacts);
  expect(device.network.requests).toHaveLength(3);
});
