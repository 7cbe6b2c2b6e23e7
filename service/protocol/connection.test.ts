/*
 * Runs clients against one started service and checks that a misbehaving connection harms nobody
 * but itself. Invalid payloads and requests get an error reply, while broken frame lengths, unread
 * data and floods end the connection. The tests share one room, so its clients must be gone by the
 * end of a test: a leftover member would break the exact member counts that are expected.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startCrowd } from '../example/crowd';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

const ROOM = '2001';
let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('replies to invalid input with an error, and sends nothing to other clients', async () => {
  const observer = await TestClient.enter(service, 'Witness', ROOM);
  const sender = await TestClient.enter(service, 'Clumsy', ROOM);
  // Both arrivals must have reached the observer before its messages are cleared, or a late
  // presence push would break the empty list expected at the end.
  await observer.nextPush('PRESENCE_STATE', ({ members }) => members.length === 2);
  observer.messages.length = 0;

  for (const payload of ['{"op":', '[1]', 'null', '"text"']) {
    sender.send(payload);
    expect((await sender.nextPush('ERR')).data.code, payload).toBe('BAD_MESSAGE');
  }
  const requests = [
    ['FLY', {}, 'UNKNOWN_OPERATION'],
    ['constructor', {}, 'UNKNOWN_OPERATION'],
    ['CHAT_SEND', undefined, 'BAD_REQUEST'],
    ['CHAT_SEND', { text: { a: 1 } }, 'BAD_REQUEST'],
    ['CHAT_SEND', { text: 'x'.repeat(5000) }, 'BAD_REQUEST'],
    ['CHAT_SEND', { text: 'hi', roomNo: '1001' }, 'NOT_IN_ROOM'],
    ['CHAT_SEND', { text: 'hi', roomNo: { toString: 1 } }, 'BAD_REQUEST'],
    ['CHAT_SEND', { text: '', mediaUrl: 'javascript:alert(1)' }, 'MEDIA_URL_INVALID'],
    ['CHAT_SEND', { text: '', mediaUrl: '/a.png', legacyType: 'Image' }, 'MEDIA_NOT_ALLOWED'],
    ['CHAT_SEND', { text: 'I am the server', messageType: 'public_notice' }, 'BAD_REQUEST'],
    ['DM_SEND', { toNameId: 'x', text: 'hi' }, 'BAD_REQUEST'],
    ['DM_ACK', { ids: [{}] }, 'BAD_REQUEST'],
    ['ROOM_SETTINGS_UPDATE', { kind: 'voice', patch: [] }, 'BAD_REQUEST'],
  ] as const;
  for (const [op, data, code] of requests) {
    const reply = await sender.request(op, data);
    expect([reply.op, reply.data.code], `${op} ${JSON.stringify(data)}`).toEqual(['ERR', code]);
  }

  // `Connection` accepts lengths from 1 to 262,144, so these are the nearest values outside. It
  // checks the length before it waits for the payload, so the larger one closes the connection
  // although just two bytes follow.
  for (const length of [0, 262_145]) {
    const broken = await TestClient.connect(service);
    broken.send('{}', length);
    expect(await broken.waitForClose(), `length ${length}`).toBe(true);
  }
  // The reply uses the same connection as pushes, so a push sent to the observer earlier would
  // have arrived by now.
  expect((await observer.request('PING')).op).toBe('PING_OK');
  expect(observer.messages).toEqual([]);
  await Promise.all([observer.disconnect(), sender.disconnect()]);
});

test('disconnects a client that stops reading, but no other clients', async () => {
  const stalled = await TestClient.enter(service, 'Stuck', ROOM);
  stalled.socket.pause();
  const reader = await TestClient.enter(service, 'Reader', ROOM);
  const room = service.state.room(ROOM);
  const writer = room.find(reader.nameId);
  // 20,000 texts of 4000 characters are about 80 MB, far above the 4 MiB that may wait unsent. The
  // cap ends the loop if the stalled client is not removed.
  for (let count = 0; room.members.has(stalled.nameId) && count < 20_000; count += 1) {
    room.push('CHAT_MSG', { from: writer, text: 'x'.repeat(4000) });
    // Gives the event loop a turn to write to the sockets and to handle closed ones. Without it,
    // the reader's data would pile up too, and the reader would also be disconnected.
    if (count % 50 === 0) await new Promise((resolve) => setImmediate(resolve));
  }
  expect([...room.members.keys()]).toEqual([reader.nameId]);
  await Promise.all([stalled.disconnect(), reader.disconnect()]);
});

test('disconnects a client that floods the service, without delaying others', async () => {
  const flooder = await TestClient.enter(service, 'Flood', ROOM);
  const other = await TestClient.enter(service, 'Patient', ROOM);
  for (let count = 0; count < 50_000; count += 1) flooder.send('{"op":"PING","rid":"x"}');
  expect((await other.request('PING')).op).toBe('PING_OK');
  await other.nextPush(
    'ROOM_EVENT',
    ({ type, nickname }) => type === 'leave' && nickname === 'Flood',
  );
  await other.disconnect();
});

test('a thousand members can chat, enter and leave in one room', async () => {
  const listener = await TestClient.enter(service, 'Listener', ROOM);
  const members = startCrowd(service, {
    roomNo: ROOM,
    members: 1000,
    chatPerSecond: 200,
    joinLeavePerSecond: 50,
  });
  for (let received = 0; received < 40; received += 1) await listener.nextPush('CHAT_MSG');
  await listener.nextPush('ROOM_EVENT', ({ type }) => type === 'leave');
  const full = await listener.nextPush('PRESENCE_STATE', (data) => data.members.length > 900);
  // The limit for clients that couldn't load the configuration, which specifies a larger one.
  expect(Buffer.byteLength(JSON.stringify(full))).toBeLessThan(262_144);
  members.stop();
  // Nothing is awaited after `stop`, so it must have removed the simulated members by the time it
  // returns.
  expect(service.state.room(ROOM).members.size).toBe(1);
  await listener.disconnect();
});
