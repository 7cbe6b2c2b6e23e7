/*
 * Runs the cached ICE server lookup against a fake network and a fake clock. Each test loads a new
 * copy of the module, because the cache lives in module variables. A test sets the HTTP reply,
 * calls `iceServers`, moves the clock, and tells from the servers or the request count whether the
 * cache was used.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';

let device: ReturnType<typeof fakePlatform>;
let iceServers: typeof import('./ice_servers').iceServers;

beforeEach(async () => {
  vi.resetModules();
  device = fakePlatform();
  // Like browsers, fails if a single server is invalid.
  device.liveMedia.connect = ({ iceServers = [] } = {}) => {
    if (!iceServers.every(({ urls }) => /^(stun|turn):a$/.test(String(urls)))) throw new Error();
    return { close() {} } as RTCPeerConnection;
  };
  // After the reset, this import yields the same new module instance that `ice_servers` loads
  // next, so the fake reaches it.
  (await import('../platform/platform')).setPlatform(device);
  ({ iceServers } = await import('./ice_servers'));
});

const configReply = (...iceServers: object[]) => reply({ data: { realtime: { iceServers } } });
const turnServer = (seconds: number) => ({
  urls: 'turn:a',
  username: 'u',
  credential: 'c',
  expiresAt: device.clock.now() / 1000 + seconds,
});
const serverUrls = async () => (await iceServers()).map(({ urls }) => [urls].flat()[0]);

test('requests the ICE servers once for simultaneous callers, and again before the first server expires', async () => {
  let requests = 0;
  device.network.onHttp = () => {
    requests += 1;
    const unusable = [{}, { urls: ' ' }, { urls: [] }, { urls: 'stun:a?transport=udp' }];
    return configReply(
      turnServer(600),
      ...unusable,
      { urls: ['stun:a', 'turn:b'] },
      turnServer(300),
    );
  };
  const all = await Promise.all([iceServers(), iceServers()]);
  expect(all[0]).toEqual(all[1]);
  const { expiresAt: _, ...server } = turnServer(0);
  // URLs are tested one by one: `turn:b` is dropped, but `stun:a` from the same entry stays.
  // `toEqual` ignores its undefined credentials.
  expect(all[0]).toEqual([server, { urls: 'stun:a' }, server]);
  await iceServers();
  expect(requests).toBe(1);
  // The earliest expiry, 300 s, minus the 150 s margin keeps the cache for 150 s, so 200 s is past
  // its end.
  await device.clock.advance(200_000);
  await iceServers();
  expect(requests).toBe(2);
});

test('keeps using the known ICE servers after a failed request', async () => {
  device.network.onHttp = () => reply({}, 503);
  expect(await serverUrls()).toContainEqual(expect.stringContaining('stun:'));
  device.network.onHttp = () => configReply(turnServer(600));
  // The failure put off the next request by 60 s, so the new reply isn't fetched yet.
  expect(await serverUrls()).not.toContain('turn:a');
  await device.clock.advance(61_000);
  expect(await serverUrls()).toEqual(['turn:a']);
  device.network.onHttp = () => reply('nonsense');
  // The cache ended after 600 - 150 = 450 s. This reply throws before the known servers are
  // replaced.
  await device.clock.advance(600_000);
  expect(await serverUrls()).toEqual(['turn:a']);
});

test('requests the ICE servers again after the clock was set back', async () => {
  device.network.onHttp = () => configReply(turnServer(600));
  await iceServers();
  // Now 510 s remain until the cache ends, more than its whole 450 s lifetime, which reveals the
  // clock change.
  device.clock.spend(-60_000);
  await iceServers();
  expect(device.network.requests).toHaveLength(2);
  await iceServers();
  expect(device.network.requests).toHaveLength(2);
});
