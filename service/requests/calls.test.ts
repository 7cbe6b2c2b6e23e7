import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

const ROOM = '1003';
let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

const event = (client: TestClient, wanted: string) =>
  client.nextPush('CALL_EVENT', ({ type }) => type === wanted);

async function call(caller: TestClient, callee: TestClient): Promise<string> {
  const reply = await caller.request('CALL_INVITE', { toNameId: callee.nameId, media: 'video' });
  return reply.data.callId;
}

test('a call rings, is accepted, survives a lost connection, and ends for both members', async () => {
  const anna = await TestClient.enter(service, 'Anna', ROOM);
  const badr = await TestClient.enter(service, 'Badr', ROOM);
  const callId = await call(anna, badr);
  const from = { nameId: anna.nameId, nickname: 'Anna' };
  expect((await badr.nextPush('CALL_RING')).data).toMatchObject({ callId, from, media: 'video' });
  const parties = { callId, fromNameId: anna.nameId, toNameId: badr.nameId, media: 'video' };
  expect((await event(anna, 'ringing')).data).toMatchObject(parties);

  expect((await anna.request('CALL_ACCEPT', { callId })).op).toBe('ERR');
  await badr.request('CALL_ACCEPT', { callId });
  await Promise.all([event(anna, 'accepted'), event(badr, 'accepted')]);

  const waitUntilBadrLeft = () =>
    anna.nextPush('ROOM_EVENT', ({ type, nickname }) => type === 'leave' && nickname === 'Badr');
  await badr.disconnect();
  await waitUntilBadrLeft();
  service.state.tick(Date.now() + 20_000);
  const back = await TestClient.enter(service, 'Badr', ROOM);
  expect((await event(back, 'resumed')).data).toMatchObject(parties);
  await event(anna, 'peer_reconnected');
  await anna.request('CALL_END', { callId });
  await event(back, 'ended');

  const next = await call(anna, back);
  await back.request('CALL_ACCEPT', { callId: next });
  await back.disconnect();
  await waitUntilBadrLeft();
  service.state.tick(Date.now() + 31_000);
  await event(anna, 'disconnected');
  await anna.disconnect();
});

test('a call that is not accepted ends for both members, who can then be called again', async () => {
  const anna = await TestClient.enter(service, 'Anna', ROOM);
  const badr = await TestClient.enter(service, 'Badr', ROOM);
  const endings = [
    ['rejected', (callId: string) => badr.request('CALL_REJECT', { callId })],
    ['cancelled', (callId: string) => anna.request('CALL_CANCEL', { callId })],
    ['cancelled', async () => service.state.tick(Date.now() + 61_000)],
  ] as const;
  for (const [type, end] of endings) {
    await end(await call(anna, badr));
    await Promise.all([event(anna, type), event(badr, type)]);
  }
  await call(anna, badr);
  await badr.request('ROOM_LEAVE');
  service.state.tick(Date.now());
  await event(anna, 'ended');
  await Promise.all([anna, badr].map((client) => client.disconnect()));
});

test('a member can be called by several others at the same time, but talk to only one of them', async () => {
  const [anna, badr, hana] = await Promise.all(
    ['Anna', 'Badr', 'Hana'].map((name) => TestClient.enter(service, name, ROOM)),
  );
  const [pest, friend] = [await call(anna!, badr!), await call(hana!, badr!)];
  await badr!.nextPush('CALL_RING', ({ callId }) => callId === friend);
  await badr!.request('CALL_ACCEPT', { callId: friend });
  await event(hana!, 'accepted');
  expect((await badr!.request('CALL_ACCEPT', { callId: pest })).data.code).toBe('CALL_BUSY');
  await hana!.request('CALL_END', { callId: friend });
  await anna!.request('CALL_CANCEL', { callId: pest });
  await Promise.all([anna, badr, hana].map((client) => client!.disconnect()));
});

test('WebRTC signals reach only members of the same room, or the other person in a call', async () => {
  const anna = await TestClient.enter(service, 'Anna', ROOM);
  const badr = await TestClient.enter(service, 'Badr', ROOM);
  const hana = await TestClient.enter(service, 'Hana', ROOM);
  const outsider = await TestClient.enter(service, 'Far', '2001');
  const callId = await call(anna, badr);
  expect(
    (await hana.request('CALL_INVITE', { toNameId: anna.nameId, media: 'audio' })).data.code,
  ).toBe('CALL_BUSY');

  const signal = (from: TestClient, data: object) =>
    from.request('WEBRTC_SIGNAL', { kind: 'offer', media: 'video', sdp: 'v=0', ...data });
  const inCall = { scope: 'call', callId };
  expect((await signal(hana, { ...inCall, toNameId: anna.nameId })).op).toBe('ERR');
  expect((await signal(anna, { scope: 'room_camera', toNameId: outsider.nameId })).op).toBe('ERR');

  await signal(hana, { scope: 'room_camera', toNameId: anna.nameId, payload: { role: 'x' } });
  expect((await anna.nextPush('WEBRTC_SIGNAL_EVENT')).data).toMatchObject({
    scope: 'room_camera',
    kind: 'offer',
    sdp: 'v=0',
    payload: { role: 'x' },
    fromNameId: hana.nameId,
    fromNickname: 'Hana',
  });

  await signal(anna, { ...inCall, kind: 'bye' });
  await badr.nextPush('WEBRTC_SIGNAL_EVENT', ({ kind }) => kind === 'bye');
  await Promise.all([event(anna, 'ended'), event(badr, 'ended')]);
  const receivedByOthers = [...hana.messages, ...outsider.messages].filter(({ op }) =>
    /^(CALL|WEBRTC)/.test(op),
  );
  expect(receivedByOthers).toEqual([]);
  await Promise.all([anna, badr, hana, outsider].map((client) => client.disconnect()));
});

test("limits the rate of WebRTC signals, so that nobody can flood another member's connection", async () => {
  const anna = await TestClient.enter(service, 'Anna', ROOM);
  const stranger = await TestClient.enter(service, 'Stranger', ROOM);
  const offer = { scope: 'room_mic', kind: 'offer', media: 'audio', sdp: 'x'.repeat(100_000) };
  const sent = Array.from({ length: 60 }, () =>
    stranger.request('WEBRTC_SIGNAL', { ...offer, toNameId: anna.nameId }),
  );
  const accepted = (await Promise.all(sent)).filter(({ op }) => op !== 'ERR');
  expect(accepted.length).toBeLessThan(40);
  await Promise.all([anna, stranger].map((client) => client.disconnect()));
});

test('a call ends if a member reconnects from another device, so that no camera opens there', async () => {
  const anna = await TestClient.enter(service, 'Anna', ROOM);
  const dalia = await TestClient.enterAs('master', service, ROOM);
  const callId = await call(anna, dalia);
  await dalia.request('CALL_ACCEPT', { callId });
  await dalia.disconnect();
  await anna.nextPush(
    'ROOM_EVENT',
    ({ type, nickname }) => type === 'leave' && nickname === 'Dalia',
  );
  const passwords = { namePassword: 'master' };
  const otherDevice = await TestClient.enter(service, 'Dalia', ROOM, passwords, 'another phone');
  expect((await event(otherDevice, 'disconnected')).data.callId).toBe(callId);
  await event(anna, 'disconnected');
  await Promise.all([anna, otherDevice].map((client) => client.disconnect()));
});
