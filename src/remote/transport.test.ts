/*
 * Runs a real `Transport` against a fake network, clock and realtime server, so that timeouts and
 * lost connections can be tested without waiting for them. `server.answers` decides what an
 * operation gets back: a function returns the reply's op and data, or null to send nothing, and an
 * operation set to undefined stays unanswered. Tests can also send envelopes or raw bytes
 * themselves. Timeouts fire when `device.clock` is advanced, so a promise that depends on one has
 * to be awaited together with the advance. `Transport` keeps its entry timeout and last failure in
 * static fields, and `serverConfig` is shared as well, so their state carries over from test to
 * test.
 */
import { beforeEach, expect, test } from 'vitest';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { NetworkFailure } from '../platform/network';
import { setPlatform } from '../platform/platform';
import type { JsonObject } from '../text/lenient_json';
import { Envelope } from './envelope';
import { describeError, isRefusal } from './failures';
import { FakeRealtimeServer } from './fake_realtime_server';
import { encodeFrame } from './frames';
import { serverConfig } from './server_config';
import { Transport } from './transport';

let device: FakePlatform;
let server: FakeRealtimeServer;

/**
 * The padded key and values, the blank and null entries and the empty `hardDisk` are deliberate:
 * the first test checks that AUTH carries them trimmed or not at all.
 */
const client = {
  meta: { ' platform ': 'android', blank: ' ', none: null },
  cpu: 'trust',
  deviceKey: ' key ',
  hardDisk: '',
  icon: '3',
};
const guest = { nameId: 0, nickname: ' Sami ', roomNumber: '7' };
const ROOM = { roomNo: '7' };

beforeEach(() => {
  // The platform has to be set before a test connects, and the server has to be attached to this
  // device's network. Both are new for each test, so changed answers and recorded requests don't
  // leak into the next one.
  device = fakePlatform();
  device.network.onHttp = () => reply({ data: {} });
  setPlatform(device);
  server = new FakeRealtimeServer(device.network);
});

async function connected(): Promise<Transport> {
  return Transport.connectAs(client, guest);
}

/** Advances the clock and returns how the promise settled. */
async function outcome(promise: Promise<unknown>, milliseconds = 0): Promise<unknown> {
  // Both run together because the promise may settle only once the clock has moved. The handlers
  // are attached before the advance, so a rejection during it is already handled. A promise that
  // is still pending afterwards makes the test hang.
  const [result] = await Promise.all([
    promise.then(
      () => 'done',
      (error) => describeError(error),
    ),
    device.clock.advance(milliseconds),
  ]);
  return result;
}

test('a guest sends HELLO, authenticates, and then sends the session id with each request', async () => {
  server.answers.PRESENCE_GET = () => ['PRESENCE_STATE'];
  const transport = await connected();
  await transport.presenceGet('7');
  expect(server.requests.map(({ op, sid }) => [op, sid])).toEqual([
    ['HELLO', null],
    ['AUTH', null],
    ['PRESENCE_GET', 'session'],
  ]);
  // Comparing the JSON text also checks the order of the keys and that blank fields are absent;
  // `toEqual` would overlook both the order and undefined fields.
  expect(JSON.stringify(server.dataOf('AUTH')[0])).toBe(
    JSON.stringify({
      platform: 'android',
      nickname: 'Sami',
      guest: true,
      deviceKey: 'key',
      cpu: 'trust',
      appVersion: '1',
      icon: '3',
    }),
  );
  // The guest connected with the id 0, so this number can only come from the server's reply.
  expect(transport.nameId).toBe(1_900_000_001);
});

// The first two rows are the two sides of the limit: 1,899,999,999 is still a registered name, and
// 1,900,000,000 already enters as a guest.
test.each([
  [1_899_999_999, { nameId: 1_899_999_999, directName: true }],
  [1_900_000_000, { guest: true }],
  [-5, { guest: true }],
  [0, { guest: true }],
])(
  'users authenticate by their id only if the name is registered: the name id %s results in %o',
  async (nameId, expected) => {
    // Connecting has to work even while HTTP requests are answered with an error.
    device.network.onHttp = () => reply({ ok: false }, 401);
    await Transport.connectAs(client, { ...guest, nameId });
    expect(server.dataOf('AUTH')).toEqual([expect.objectContaining(expected)]);
  },
);

test('after a rejected name token, the same connection authenticates with the name id', async () => {
  // The first AUTH carries the token and gets AUTH_ERR. The socket is still open at that point, so
  // `connectWithName` goes on to a second AUTH with the id 55.
  server.answers.AUTH = ({ data }) => (data?.nameToken ? ['AUTH_ERR'] : ['AUTH_OK']);
  await Transport.connectAs(client, { ...guest, nameId: 55, nameToken: 'T' });
  expect(server.dataOf('AUTH')).toMatchObject([{ nameToken: 'T' }, { nameId: 55 }]);
  expect(device.network.connections).toHaveLength(1);
});

test('a rejected authentication closes the connection and stores the reason', async () => {
  server.answers.AUTH = () => ['ERR', { code: 'UPDATE_REQUIRED', message: 'Too old' }];
  expect(await outcome(connected())).toBe('Kestro V2 AUTH failed: UPDATE_REQUIRED - Too old');
  // The reason is stored on the class because a failed `connectAs` leaves the caller without a
  // transport to ask.
  expect(Transport.lastAuthFailure).toMatchObject({ code: 'UPDATE_REQUIRED' });
  expect(server.connection.closed).toBe(true);
  // No timer may remain: the timeouts of both requests are cleared, and the heartbeat starts only
  // after an accepted AUTH.
  expect(device.clock.pending).toBe(0);
});

test('after an outage, the app finds the servers at their new addresses', async () => {
  const moved = (port: number, voice: number) => () =>
    reply({ data: { tcp: { v2: { port } }, relay: { udpPorts: { voice } } } });
  device.network.onHttp = moved(41_001, 1);
  // The configuration may still be cached from an earlier test. Without this, the first connection
  // could miss port 41,001.
  serverConfig.expire();
  await connected();
  // The new address is already published, but the next attempt still uses the cached 41,001. Only
  // its failure makes `openTransport` expire the configuration, so the third attempt is the first
  // to reach 41,002.
  device.network.onHttp = moved(41_002, 2);
  const { onConnect } = device.network;
  device.network.onConnect = () => Promise.reject(new NetworkFailure('refused', 'Nobody there'));
  await connected().catch(() => {});
  device.network.onConnect = onConnect;
  await connected();
  expect(device.network.connections.map(({ port }) => port)).toEqual([41_001, 41_001, 41_002]);

  // Losing an established connection must also lead to a new look at the configuration. Advancing
  // by 0 lets the transport notice the end before the next attempt starts.
  server.connection.end();
  device.network.onHttp = moved(41_002, 3);
  await device.clock.advance(0);
  await connected();
  expect(serverConfig.voiceRelayPort).toBe(3);

  // If the other servers are known, an unresponsive API server doesn't hold up the connection.
  server.connection.end();
  device.network.onHttp = () => new Promise(() => {});
  await device.clock.advance(0);
  expect(await outcome(connected(), 3000)).toBe('done');
});

test('HELLO times out after 12 seconds, but the next attempt waits longer', async () => {
  const leaveAfter12Seconds = async () => {
    server.answers.HELLO = undefined;
    // The default timeout applies here. Failing with a `RequestTimeout` raises the limit for the
    // next attempt to 24 seconds.
    expect(await outcome(connected(), 12_000)).toBe(
      'RequestTimeout: Kestro V2 request timeout: HELLO',
    );
    expect(server.connection.closed).toBe(true);
  };
  await leaveAfter12Seconds();
  server.answers.HELLO = ({ rid }) => {
    // A reply after 13 seconds is too late for the default of 12 but within 24. It has to repeat
    // the `rid`, which links it to the waiting request.
    device.clock.after(13_000, () => server.send(new Envelope('HELLO_OK', { rid })));
    return null;
  };
  expect(await outcome(connected(), 13_000)).toBe('done');
  // The success in between has reset the limit, so 12 seconds are enough to fail again. This
  // failure leaves the static limit at 24 seconds until a later test connects.
  await leaveAfter12Seconds();
});

test('each request resolves before the message listeners receive its reply', async () => {
  const transport = await connected();
  const seen: string[] = [];
  transport.messages.listen({ onMessage: ({ op }) => seen.push(`heard ${op}`) });

  // Wraps the request in up to 39 more async calls, so that its result takes many microtasks to
  // reach the caller. A transport that yielded only briefly before notifying the listeners would
  // pass with few layers and fail with many.
  const throughLayers = async (layers: number, room: string): Promise<string> =>
    layers === 0
      ? (await transport.presenceGet(room)).op
      : await throughLayers(layers - 1, room).finally(() => {});
  const expected: string[] = [];
  const replies: Envelope[] = [];
  for (let i = 0; i < 200; i++) {
    void throughLayers(i % 40, String(i)).then((op) => seen.push(`caller ${op}`));
    // Works because the calls run synchronously down to the request, which is therefore already
    // the latest one on the server.
    const { rid } = server.requests.at(-1)!;
    replies.push(new Envelope(`R${i}`, { rid }), new Envelope(`M${i}`));
    expected.push(`caller R${i}`, `heard R${i}`, `heard M${i}`);
  }
  // The split falls between a reply and the message after it: the first batch ends with R125, at
  // index 250, and the second starts with M125. The order has to hold across batches too.
  server.send(...replies.slice(0, 251));
  server.send(...replies.slice(251));
  while (seen.length < expected.length) {
    await device.clock.advance(0);
  }
  expect(seen).toEqual(expected);
});

test('a reply that arrived before the connection broke still resolves its request', async () => {
  const transport = await connected();
  const lost: string[] = [];
  transport.messages.listen({ onMessage() {}, onLost: ({ message }) => lost.push(message) });
  server.answers.PRESENCE_GET = () => ['PRESENCE_STATE'];
  // Only the first of these two requests is answered. The connection ends before either caller has
  // run again, so the reply is still on its way to its caller.
  const answered = transport.presenceGet('7');
  const waiting = transport.roomSettingsGet('7');
  server.connection.end();
  expect(await Promise.all([outcome(answered), outcome(waiting)])).toEqual([
    'done',
    'V2 socket closed',
  ]);
  expect(lost).toEqual(['V2 socket closed']);
  expect(transport.socket).toBeNull();
});

type Ask = (to: Transport) => Promise<Envelope>;

/**
 * Answers the request made by `ask` with a success op whose data says `ok: false`, and returns
 * whether `isRefusal` takes that as a rejection. The op and `rid` come from the recorded request,
 * so it works for any operation that sends exactly one.
 */
async function isRefused(data: JsonObject, ask: Ask): Promise<boolean> {
  const transport = await connected();
  const answer = ask(transport);
  const { op, rid } = server.requests.at(-1)!;
  server.send(new Envelope(`${op}_OK`, { rid, data: { ok: false, ...data } }));
  return isRefusal(await answer);
}

// A code or message counts as a reason, but the statuses in the last three rows outweigh it:
// ON_MIC with the code SECOND is no rejection.
test.each<[JsonObject, boolean]>([
  [{ code: 'NOT_ALLOWED' }, true],
  [{ message: 'Not now' }, true],
  [{}, false],
  [{ status: 'queued', message: 'Soon' }, false],
  [{ status: 'ON_MIC', code: 'SECOND' }, false],
  [{ status: 'waiting', code: 'QUEUED' }, false],
])(
  'for mic, camera and door requests, "ok: false" is a rejection only with a reason: for %j this is %j',
  async (data, expected) => {
    for (const ask of [
      (to) => to.micRequest('7'),
      (to) => to.roomSelfState({ ...ROOM, action: 'camera_on', value: true }),
      (to) => to.cameraWatch({ ...ROOM, action: 'accept', requestId: 'w1' }),
      (to) => to.roomGateDecide({ ...ROOM, action: 'accept', requestId: 'r1' }),
    ] satisfies Ask[]) {
      expect(await isRefused(data, ask)).toBe(expected);
    }
  },
);

/**
 * Fields that several requests share. Many are blank because `isRefused` writes the reply itself,
 * whatever the request contains.
 */
const TARGET = { ...ROOM, targetNameId: 8 };
const PERSON = { ...ROOM, id: '', name: '', ip: '', device: '', cpu: '', country: '' };
const PASSWORD = { ...ROOM, oldPassword: 'a', newPassword: 'b', code: '' };
const ACCOUNT = { ...ROOM, roleCode: 2, name: 'Sami', password: '', perms: '', locked: false };
const GIFT = { ...ROOM, coins: 1, giftCode: '', receiverNameId: 8, receiverNickname: '' };
const LETTER = { ...ROOM, toNameId: 8, text: 'Hi' };

test.each<Ask>([
  (to) => to.roomSettingsUpdate({ ...ROOM, kind: 'voice', patch: {} }),
  (to) => to.roomMod({ ...TARGET, action: 'kick' }),
  (to) => to.userWarning({ ...TARGET, message: 'Hush' }),
  (to) => to.userReport({ ...TARGET, category: '1' }),
  (to) => to.roomPasswordChange({ ...PASSWORD, kind: 'admin' }),
  (to) => to.giftSend({ ...GIFT, scope: 'user', clientMsgId: 'm1' }),
  (to) => to.roomAdminManage({ ...ACCOUNT, action: 'add', adminId: '', masterColorCode: '' }),
  (to) => to.roomUnbanEntry({ ...PERSON, scope: 'room' }),
  (to) => to.roomAdminLogAction({ ...PERSON, action: 'block_pc' }),
  (to) => to.roomLogClear({ ...ROOM, type: 'logs' }),
  (to) => to.chatSend({ ...ROOM, text: 'Hi' }),
  (to) => to.chatControl({ ...ROOM, action: 'clear' }),
  (to) => to.dmSend(LETTER),
  (to) => to.gameGet('g1'),
  (to) => to.gameCreate({ ...ROOM, kind: 'ludo', config: {} }),
  (to) => to.gameJoin('g1'),
  (to) => to.gameAction('g1', {}),
  (to) => to.inviteCreate({ ...ROOM, gameId: 'g1', note: '' }),
  (to) => to.inviteSend('i1', 8),
  (to) => to.micSeatClaim({ ...ROOM, slot: 1 }),
  (to) => to.cameraWatch({ ...ROOM, action: 'request', targetNameId: 8 }),
  (to) => to.callInvite({ toNameId: 8, media: 'audio' }),
  (to) => to.callAccept('c1'),
])('a reply that contains only "ok: false" rejects the request %s', async (ask) => {
  expect(await isRefused({}, ask)).toBe(true);
});

// The data makes the difference for private messages: with an id the message counts as accepted,
// while the same request with a bare `ok: false` is rejected in the table above.
test.each<[string, JsonObject, Ask]>([
  ['a user at the door waits', { message: 'Soon' }, (to) => to.roomJoin(ROOM)],
  ['a private message is accepted', { id: 9 }, (to) => to.dmSend(LETTER)],
])('some requests succeed although the reply contains "ok: false": %s', async (_, data, ask) => {
  expect(await isRefused(data, ask)).toBe(false);
});

test('closing the connection rejects pending requests and stops the heartbeat, without notifying listeners', async () => {
  const transport = await connected();
  transport.messages.listen({
    onMessage: () => expect.unreachable(),
    onLost: () => expect.unreachable(),
  });
  const waiting = transport.roomSettingsGet('7');
  void transport.close();
  // A running heartbeat would have sent three pings in these 60 seconds.
  expect(await outcome(waiting, 60_000)).toBe('V2 transport closed');
  expect(server.dataOf('PING')).toEqual([]);
  expect(device.clock.pending).toBe(0);
});

test('the heartbeat keeps a responsive connection and drops an unresponsive one', async () => {
  const transport = await connected();
  const lost: string[] = [];
  transport.messages.listen({ onMessage() {}, onLost: ({ message }) => lost.push(message) });
  await device.clock.advance(60_000);
  // One ping every 20 seconds. The fourth, at 80 seconds, is the first without a reply.
  expect(server.dataOf('PING')).toHaveLength(3);

  server.answers.PING = undefined;
  await device.clock.advance(20_000);
  expect(server.dataOf('PING')).toHaveLength(4);
  // A probe that starts while the heartbeat waits for its reply has a shorter timeout, and fails first.
  const probe = transport.probeConnection(4000);
  await device.clock.advance(4000);
  expect(await probe).toBe(false);
  expect(lost).toEqual(['V2 health probe failed: RequestTimeout: Kestro V2 request timeout: PING']);
  expect(server.connection.closed).toBe(true);
});

test('a server that keeps sending counts as alive, even if its reply to a ping is late', async () => {
  const transport = await connected();
  server.answers.PING = undefined;
  const probe = transport.probeConnection(4000);
  await device.clock.advance(3000);
  server.push('TYPING', { fromNameId: 8 });
  // Completes the probe's 4000 ms. Its ping is still unanswered, so only the TYPING message at
  // 3000 ms can have made it succeed.
  await device.clock.advance(1000);
  expect(await probe).toBe(true);
  expect(server.connection.closed).toBe(false);
});

test('an unreadable frame is skipped, but an invalid length ends the connection', async () => {
  const transport = await connected();
  const seen: string[] = [];
  transport.messages.listen({
    onMessage: ({ op }) => seen.push(op),
    onLost: ({ message }) => seen.push(message),
  });
  // Puts a four-byte length, highest byte first, before the payload. Only the last byte is filled
  // in, so payloads must stay below 256 bytes.
  const frame = (...payload: number[]) => Uint8Array.of(0, 0, 0, payload.length, ...payload);
  server.connection.send(frame(0xff));
  server.connection.send(frame(0x7b));
  server.connection.send(frame(0x5b, 0x5d));
  // Valid JSON, but nested 60,000 levels deep, which can exhaust the stack of code that walks it
  // recursively. At 240,014 characters, the frame still has to fit within `maxFrameBytes`.
  const nested = '['.repeat(60_000) + ']'.repeat(60_000);
  server.connection.send(encodeFrame(`{"op":${nested},"rid":${nested}}`));
  server.push('AFTER');
  const tooLong = serverConfig.maxFrameBytes + 1;
  // Sends only the length, one above the maximum, so the connection has to end without waiting for
  // a payload. `Uint8Array.of` keeps the low eight bits of each number, which is why the shifted
  // values need no mask.
  server.connection.send(
    Uint8Array.of(tooLong >>> 24, tooLong >>> 16, tooLong >>> 8, tooLong & 255),
  );
  await device.clock.advance(0);
  expect(seen).toEqual(['', 'AFTER', `Invalid V2 frame length: ${tooLong}`]);
});
