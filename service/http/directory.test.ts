/*
 * Checks the public directory over plain HTTP, without signing in. The tests share one service, so
 * a test that enters a room disconnects its client again to leave the member counts as they were.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const get = async (path: string) => (await fetch(service.url + path)).json();

test('the directory shows how many members each room has, and how to connect', async () => {
  const guest = await TestClient.enter(service, 'Guest', '2001');
  const networks = (await get('/v1/public/networks')).data;
  const rooms = (await get('/v1/public/rooms')).data;
  const find = (number: string) => rooms.find((room: { number: string }) => room.number === number);
  expect(find('2001')).toMatchObject({ count: 1, network_id: '3', prc: '0' });
  // The lock arrives as a digit: 2002 is closed and 3001 has its door locked. Sizes are strings
  // too.
  expect([find('2002').prc, find('3001').prc, find('1001').size]).toEqual(['1', '2', '150']);
  // The guest in room 2001 also counts for network 3, to which the room belongs.
  expect(networks.find(({ id }: { id: string }) => id === '3').user_count).toBe(1);

  const config = (await get('/v1/public/config')).data;
  expect(config.tcp.v2.port).toBe(service.tcpPort);
  expect(config.relay.udpPorts.voice).toBe(service.voicePort);
  await guest.disconnect();
});

test('an uploaded photo can be loaded from the path in the reply, and other files are rejected', async () => {
  const upload = async (bytes: Buffer) => {
    const body = new URLSearchParams({ filename: 'a.png', image: bytes.toString('base64') });
    const url = `${service.url}/users/uploadsRoom/upTmps.php`;
    return (await fetch(url, { method: 'POST', body })).text();
  };
  // The PNG signature followed by filler. In base64 this is about 1.2 million characters, more
  // than Fastify's default limit of 1 MiB for a body, so the test also covers the higher limit for
  // forms.
  const photo = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), Buffer.alloc(900_000, 7)]);
  const address = /^SFILE00(.+)SFILE01$/.exec(await upload(photo))?.[1];
  const stored = await fetch(`${service.url}/users/${address}`);
  expect(stored.headers.get('content-type')).toBe('image/png');
  expect(photo.equals(Buffer.from(await stored.arrayBuffer()))).toBe(true);
  expect(await upload(Buffer.from('<script>'))).toMatch(/^ERROR00/);
});

test('anybody can see which names an account has, but no private details', async () => {
  const account = service.state.accounts.findByEmail('sultan@example.com')!;
  const { data } = await get(`/v1/public/names?cp=${account.accountId}&limit=200`);
  expect(data.map(({ id }: { id: number }) => id)).toEqual([...account.names.keys()]);
  // Compares the keys of all entries, so any additional detail in the reply makes the test fail.
  expect(new Set(data.flatMap(Object.keys))).toEqual(new Set(['id', 'nickname']));
  expect((await get('/v1/public/names?cp=0')).data).toEqual([]);
});
