import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

const ROOM = '2001';
let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('two members see each other enter, chat, write privately and leave', async () => {
  const amal = await TestClient.enter(service, 'أمل', ROOM);
  const omar = await TestClient.enter(service, 'Omar', ROOM);

  const join = await amal.nextPush('ROOM_EVENT', ({ type }) => type === 'join');
  expect(join.data).toMatchObject({ roomNo: ROOM, nameId: omar.nameId, member: { rank: 0 } });
  const presence = await amal.nextPush('PRESENCE_STATE', ({ members }) => members.length === 2);
  expect(presence.data.members.map((member: { nickname: string }) => member.nickname)).toEqual([
    'أمل',
    'Omar',
  ]);
  expect(presence.data.seq).toBeGreaterThanOrEqual(join.data.seq);

  const extra = { style: { color: '#AA0000', bold: true } };
  await omar.request('CHAT_SEND', { roomNo: ROOM, text: 'مرحبا <b>', extra });
  const line = { from: { nickname: 'Omar', nameId: omar.nameId }, text: 'مرحبا <b>', extra };
  expect((await amal.nextPush('CHAT_MSG')).data).toMatchObject(line);
  expect((await omar.nextPush('CHAT_MSG')).data).toMatchObject(line);

  await omar.request('TYPING', { scope: 'dm', toNameId: amal.nameId });
  expect((await amal.nextPush('TYPING')).data).toMatchObject({
    fromNameId: omar.nameId,
    scope: 'dm',
  });

  await omar.request('DM_SEND', { toNameId: amal.nameId, text: 'سر', clientMsgId: 'dm-1' });
  const received = (await amal.nextPush('DM_MSG')).data;
  expect(received).toMatchObject({ text: 'سر', from: { nickname: 'Omar' }, clientMsgId: 'dm-1' });
  expect((await omar.nextPush('DM_MSG')).data.id).toBe(received.id);
  await amal.request('DM_ACK', { ids: [received.id] });
  expect((await omar.nextPush('DM_CONTROL_EVENT')).data).toMatchObject({
    action: 'delivered',
    ids: [received.id],
  });

  await omar.disconnect();
  await amal.nextPush(
    'ROOM_EVENT',
    ({ type, nameId }) => type === 'leave' && nameId === omar.nameId,
  );
  const { data } = await amal.request('PRESENCE_GET', { roomNo: ROOM });
  expect(data.members).toHaveLength(1);
  await amal.disconnect();
});

test('long private messages are stored for an offline member, and delivered in batches that a client accepts', async () => {
  const reader = await TestClient.enter(service, 'Reader', ROOM);
  const writer = await TestClient.enter(service, 'Writer', ROOM);
  await reader.disconnect();
  const text = 'س'.repeat(4000);
  for (let count = 0; count < 50; count += 1) {
    await writer.request('DM_SEND', { toNameId: reader.nameId, text });
  }

  const back = await TestClient.enter(service, 'Reader', ROOM);
  const ids = new Set<number>();
  for (let pull = 0; pull < 3; pull += 1) {
    const reply = await back.request('DM_PULL', { limit: 50 });
    expect(Buffer.byteLength(JSON.stringify(reply))).toBeLessThan(262_144);
    const pulled = reply.data.messages.map(({ id }: { id: number }) => id);
    for (const id of pulled) ids.add(id);
    await back.request('DM_ACK', { ids: pulled });
  }
  expect(ids.size).toBe(50);
  await Promise.all([back.disconnect(), writer.disconnect()]);
});

test('a repeated private message gets the same reply, but is delivered only once', async () => {
  const reader = await TestClient.enter(service, 'Reader', ROOM);
  const other = await TestClient.enter(service, 'Other', ROOM);
  const first = await TestClient.enter(service, 'Writer', ROOM);
  const message = { toNameId: reader.nameId, text: 'once', clientMsgId: 'dm-7' };
  const { id } = (await first.request('DM_SEND', message)).data;
  await first.disconnect();

  const writer = await TestClient.enter(service, 'Writer', ROOM);
  const again = await writer.request('DM_SEND', message);
  expect(again).toMatchObject({ op: 'DM_SEND_OK', data: { ok: true, id } });
  // A message only counts as repeated if both its author and its id are the same.
  await other.request('DM_SEND', { ...message, text: 'twice' });
  await writer.request('DM_SEND', { ...message, text: 'thrice', clientMsgId: 'dm-8' });

  const { messages } = (await reader.request('DM_PULL')).data;
  expect(messages.map(({ text }: { text: string }) => text)).toEqual(['once', 'twice', 'thrice']);
  const pushed = reader.messages.filter(({ op }) => op === 'DM_MSG');
  expect(pushed.map(({ data }) => data.text)).toEqual(['once', 'twice', 'thrice']);
  await Promise.all([reader.disconnect(), other.disconnect(), writer.disconnect()]);
});

test('a flood of chat messages is rejected, even over new connections and under new names', async () => {
  const reader = await TestClient.enter(service, 'Reader', ROOM);
  /** Sends a hundred lines, and returns how many are rejected. */
  const flood = async (name = 'Chatterbox') => {
    const writer = await TestClient.enter(service, name, ROOM, {}, undefined, '198.51.100.9');
    const lines = Array.from({ length: 100 }, () => writer.request('CHAT_SEND', { text: 'Buy!' }));
    const codes = (await Promise.all(lines)).map(({ data }) => data.code);
    await writer.disconnect();
    return codes.filter((code) => code === 'RATE_LIMIT').length;
  };
  expect(await flood()).toBeGreaterThan(50);
  expect(await flood()).toBeGreaterThan(80);
  expect(await flood('Somebody new')).toBeGreaterThan(80);
  // Other members can still write.
  expect((await reader.request('CHAT_SEND', { text: 'Quiet!' })).op).toBe('CHAT_SEND_OK');
  await reader.disconnect();
});

test('a repeated private message is confirmed even if its author has reached the rate limit', async () => {
  const reader = await TestClient.enter(service, 'Reader', ROOM);
  const writer = await TestClient.enter(service, 'Busy', ROOM, {}, undefined, '198.51.100.8');
  const write = (clientMsgId: string) =>
    writer.request('DM_SEND', { toNameId: reader.nameId, text: 'Hi', clientMsgId });
  const { id } = (await write('dm-0')).data;
  const others = await Promise.all(Array.from({ length: 150 }, (_, n) => write(`dm-${n + 1}`)));
  expect(others.at(-1)?.data.code).toBe('RATE_LIMIT');
  expect((await write('dm-0')).data).toMatchObject({ ok: true, id });
  await Promise.all([reader.disconnect(), writer.disconnect()]);
});

test('a message can still be deleted for everybody after thousands of newer ones', async () => {
  const writer = await TestClient.enter(service, 'Writer', ROOM);
  const other = await TestClient.enter(service, 'Other', ROOM);
  await writer.request('CHAT_SEND', { text: 'Oops' });
  const { data } = await writer.nextPush('CHAT_MSG', ({ text }) => text === 'Oops');
  const room = service.state.room(ROOM);
  for (let line = 0; line < 10_000; line += 1) {
    room.chat.say(room.members.get(other.nameId)!, { text: '' });
  }
  const remove = async (client: TestClient) =>
    (await client.request('CHAT_CONTROL', { action: 'delete_public', messageId: data.id })).data;
  expect((await remove(other)).code).toBe('FORBIDDEN');
  expect((await remove(writer)).ok).toBe(true);
  await Promise.all([writer.disconnect(), other.disconnect()]);
});

test('a member who accepts no private messages gets none, even while offline', async () => {
  const reader = await TestClient.enter(service, 'Reader', ROOM);
  const writer = await TestClient.enter(service, 'Writer', ROOM);
  const message = { toNameId: reader.nameId, text: 'Hi' };
  await reader.request('ROOM_SELF_STATE', { action: 'private_policy', value: 'none' });
  expect((await writer.request('DM_SEND', message)).data.code).toBe('PRIVATE_REFUSED');
  await reader.disconnect();
  await writer.nextPush('ROOM_EVENT', ({ type }) => type === 'leave');
  expect((await writer.request('DM_SEND', message)).data.code).toBe('PRIVATE_REFUSED');
  await writer.disconnect();
});

test('if guests may not write private messages, they can still reply to a member who writes first', async () => {
  const room = '1001';
  const owner = await TestClient.enterAs('owner', service, room);
  const guest = await TestClient.enter(service, 'Guest', room);
  const answer = async () =>
    (await guest.request('DM_SEND', { toNameId: owner.nameId, text: 'Hi' })).data;
  const allow = (private_set: string) =>
    owner.request('ROOM_SETTINGS_UPDATE', { kind: 'private', patch: { private_set } });
  await allow('1');
  expect((await answer()).code).toBe('PRIVATE_NOT_ALLOWED');
  await owner.request('DM_SEND', { toNameId: guest.nameId, text: 'Do you need help?' });
  expect((await answer()).ok).toBe(true);
  await allow('3');
  expect((await answer()).code).toBe('PRIVATE_NOT_ALLOWED');
  await Promise.all([owner.disconnect(), guest.disconnect()]);
});

test('a dozen guests behind one address can all start a conversation with the same person', async () => {
  const reader = await TestClient.enter(service, 'Lamis', ROOM);
  const say = async (writer: TestClient, to: TestClient) =>
    (await writer.request('DM_SEND', { toNameId: to.nameId, text: 'Hi' })).data.code;
  const guests: TestClient[] = [];
  for (let i = 0; i < 12; i++) {
    guests.push(await TestClient.enter(service, `Guest ${i}`, ROOM, {}, `d${i}`, '198.51.100.7'));
  }
  const codes = [];
  for (const guest of guests) codes.push(await say(guest, reader));
  expect(codes).toEqual(Array(12).fill(undefined));
  expect(await say(reader, guests[0]!)).toBeUndefined();
  await Promise.all([reader, ...guests].map((client) => client.disconnect()));
});
