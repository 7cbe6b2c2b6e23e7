/*
 * Drives the entry rules through real client connections to one running service: protected names,
 * lookalike nicknames, room locks, doors and reconnecting. The tests share that service and some
 * of its rooms, so a name or lock left over from one test can affect the next. That is why many of
 * them leave, disconnect or reset the room explicitly. Where an outcome depends on the service
 * having noticed something, they wait for a push or poll its state.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { type Message, TestClient } from '../test_client';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
  // Each ROOM_JOIN is charged to the entry limit, and knocking to another. The many quick entries
  // here would otherwise risk being refused for their number.
  service.state.rateLimits.isEnforced = false;
});
afterAll(() => service.close());

test('a protected name requires its password once on each device', async () => {
  const room = '4002';
  const join = (namePassword?: string, device = 'my phone') =>
    TestClient.enter(service, 'youssef', room, namePassword ? { namePassword } : {}, device);

  await expect(join()).rejects.toThrow('NAME_PASSWORD_REQUIRED');
  // The two spaces between the words don't make this a different name: it still counts as
  // protected.
  await expect(TestClient.enter(service, 'المدير  العام', room)).rejects.toThrow(
    'NAME_PASSWORD_REQUIRED',
  );
  await expect(join('guess')).rejects.toThrow('NAME_PASSWORD_INVALID');
  // A correct password adds the device to the name's known devices. This is what lets the later
  // join from the same phone succeed without one.
  const first = await join('member');
  expect(first.nameId).toBe(105);
  // The password is right, so the name check passes. The refusal comes from the comparison of
  // devices: the name is in use on another phone, and only the same device may replace its
  // session.
  await expect(join('member', 'other phone')).rejects.toThrow('NAME_ACTIVE_ELSEWHERE');
  // The device reconnects before the service has noticed that its old connection is lost, and replaces that.
  const second = await join();
  // The missing rid shows that the error was pushed, and doesn't answer a request of the old
  // client.
  const { rid, data } = await first.next(({ op }) => op === 'ERR');
  expect([rid, data.code]).toEqual([undefined, 'SESSION_REPLACED']);
  expect(await first.waitForClose()).toBe(true);
  // The old member is taken out of the room before the new one joins, so the name isn't listed
  // twice.
  expect((await second.request('PRESENCE_GET')).data.members).toHaveLength(1);
});

// The first four hide an invisible character: a zero-width space, a right-to-left isolate, a
// variation selector and a Hangul filler. The last starts with a full-width K. The second also
// shows that case is ignored.
test.each(['Kar\u200bim', '\u2067KARIM', 'Karim\ufe0f', 'Ka\u3164rim', '\uff2barim'])(
  '%j counts as the protected name that it looks like, and requires the password',
  async (nickname) => {
    await expect(TestClient.enter(service, nickname, '4002')).rejects.toThrow(
      'NAME_PASSWORD_REQUIRED',
    );
  },
);

test("rejects a nickname that is invisible or looks like another member's", async () => {
  const unnamed = await TestClient.connect(service);
  // Nothing visible is left of this nickname, so it counts as empty and is refused at AUTH, before
  // a room is involved.
  const { data } = await unnamed.request('AUTH', { nickname: '\u200b\u3164' });
  expect(data.code).toBe('NICKNAME_REQUIRED');
  const falcon = await TestClient.enter(service, 'Falcon', '4003');
  await expect(TestClient.enter(service, 'Fal\u2060con', '4003')).rejects.toThrow(
    'NAME_ACTIVE_ELSEWHERE',
  );
  await Promise.all([falcon.disconnect(), unnamed.disconnect()]);
});

// The twins use a Farsi yeh for the Arabic one, a keheh for the kaf plus a tatweel that only
// stretches the word, and a Cyrillic o for the Latin one.
test.each([
  ['مريم', 'مر\u06ccم'],
  ['كريم', '\u06a9ر\u06ccـم'],
  ['Mona', 'M\u043ena'],
])(
  'while %s is in the room, nobody can enter under the lookalike name %s',
  async (nickname, twin) => {
    const first = await TestClient.enter(service, nickname, '4003');
    await expect(TestClient.enter(service, twin, '4003', {}, 'another phone')).rejects.toThrow(
      'NAME_ACTIVE_ELSEWHERE',
    );
    // Leaving before the disconnect gives up the nickname. A disconnect alone would keep it
    // reserved in this room, which later tests use too.
    await first.request('ROOM_LEAVE');
    await first.disconnect();
  },
);

test("a guest's nickname is reserved for their device after a disconnect, and released on leaving", async () => {
  const enter = (device: string) => TestClient.enter(service, 'Guest', '4003', {}, device);
  await (await enter('own phone')).disconnect();
  await expect(enter('another phone')).rejects.toThrow('NAME_ACTIVE_ELSEWHERE');
  const back = await enter('own phone');
  await back.request('ROOM_LEAVE');
  // The connection of back is still open at this point, so it is the leaving that released the
  // nickname, not a disconnect.
  await (await enter('another phone')).disconnect();
  await back.disconnect();
});

test('a locked room can be entered only with its password', async () => {
  const visitor = await TestClient.enter(service, 'Visitor', '2001');
  const join = async (roomPassword?: string) =>
    (await visitor.request('ROOM_JOIN', { roomNo: '2002', roomPassword })).data;
  // Without a password, the refusal carries the room's own lock message. With a wrong one, it
  // carries the text about the password instead, though the code is the same.
  const { lockMessage } = service.state.room('2002').settings;
  expect(await join()).toMatchObject({ code: 'ROOM_LOCKED', message: lockMessage });
  const words = 'The room password is incorrect';
  expect(await join('wrong')).toMatchObject({ code: 'ROOM_LOCKED', message: words });
  // The password gives rank 1, which is enough to pass a closed lock.
  expect((await join('jasmine')).selfAuthority).toMatchObject({ rank: 1, source: 'member' });
});

// A guest gets past the closed lock if two things hold: their name is still in the room or held
// for a reconnect, and it was inside when the room was closed. The tests replay sequences of steps
// that keep or break one of these.
describe('a guest who returns to a closed room', () => {
  const ROOM = '2002';
  const enter = (passwords = {}, device = 'own phone') =>
    TestClient.enter(service, 'Pupil', ROOM, passwords, device);
  let teacher: TestClient;
  let pupil: TestClient;

  const change = (patch: object) =>
    teacher.request('ROOM_SETTINGS_UPDATE', { kind: 'advanced', patch });
  // The pupil is read when a step runs, so the action targets the latest client that the steps
  // have assigned.
  const moderate = (action: string) =>
    teacher.request('ROOM_MOD', { action, targetNameId: pupil.nameId, targetNickname: 'Pupil' });

  // The keys serve as the words in the test titles and as the Step type, so a misspelt step
  // doesn't compile.
  const STEPS = {
    'room closed': () => change({ room_look_set: '1' }),
    'room opened': () => change({ room_look_set: '0' }),
    'lock saved again': () => change({ room_look_set: '1', room_look_msg: 'Lesson' }),
    async disconnected() {
      await pupil.disconnect();
      const { members } = service.state.room(ROOM);
      // Waits until the service has removed the member. Otherwise a following 'room closed' could
      // find the pupil still inside, which is the opposite of the case to be tested.
      await expect.poll(() => members.has(pupil.nameId)).toBe(false);
    },
    async reconnected() {
      // Without a preceding 'disconnected', this replaces a connection that is still open. The new
      // client is stored so that the cleanup closes it.
      pupil = await enter();
    },
    left: () => pupil.request('ROOM_LEAVE'),
    async 'entered with a password'() {
      pupil = await enter({ roomPassword: 'jasmine' });
    },
    kicked: () => moderate('kick'),
    banned: () => moderate('ban'),
    unbanned: () => moderate('unban'),
    async 'banned through the log'() {
      // Takes one entry from the first page of the log as the pupil's visit. The ban then works
      // from its name, address and device, so the pupil needn't be present.
      const list = { kind: 'logs', page: 1, pageSize: 1 };
      const [visit] = (await teacher.request('ROOM_ADMIN_DATA_GET', list)).data.items;
      const { name, ip, device } = visit;
      await teacher.request('ROOM_ADMIN_LOG_ACTION', { action: 'block_pc', name, ip, device });
    },
    'unbanned through the log': () => moderate('unblock_pc'),
  };
  type Step = keyof typeof STEPS;

  beforeEach(async () => {
    teacher = await TestClient.enterAs('owner', service, ROOM);
    // The order matters: only the teacher can open the room, and while it is closed, the pupil
    // would be refused.
    await STEPS['room opened']();
    pupil = await enter();
  });
  afterEach(() => Promise.all([teacher.disconnect(), pupil.disconnect()]));

  // Saving the lock again doesn't clear who was inside at the closing, and the right to return
  // survives being used once.
  test.each<[Step[]]>([
    [['room closed', 'disconnected']],
    [['room closed', 'disconnected', 'lock saved again']],
    [['room closed', 'disconnected', 'reconnected', 'disconnected']],
    // The service hasn't noticed yet that the connection is lost.
    [['room closed', 'reconnected']],
  ])('is admitted after: %j', async (steps) => {
    for (const step of steps) await STEPS[step]();
    // The stranger has the same nickname but another device, and is refused. A refusal forgets the
    // name id that was refused, so the pupil's entry below also shows that the stranger didn't use
    // up their right.
    await expect(enter({}, 'phone of a stranger')).rejects.toThrow('ROOM_LOCKED');
    pupil = await enter();
  });

  // Here the pupil was away when the room was last closed, or their stay was ended by leaving, a
  // kick or a ban. Lifting the ban doesn't restore the stay, and neither does an entry with the
  // password after the closing: the next one needs the password again.
  test.each<[Step[]]>([
    [['disconnected', 'room closed']],
    [['room closed', 'disconnected', 'room opened', 'room closed']],
    [['room closed', 'left']],
    [['room closed', 'left', 'entered with a password', 'disconnected']],
    [['room closed', 'kicked']],
    [['room closed', 'banned', 'unbanned']],
    [['room closed', 'disconnected', 'banned through the log', 'unbanned through the log']],
  ])('is rejected after: %j', async (steps) => {
    for (const step of steps) await STEPS[step]();
    await expect(enter()).rejects.toThrow('ROOM_LOCKED');
  });
});

test('a moderator decides who may enter a room with a door', async () => {
  const room = '3001';
  const knock = (nickname: string) => TestClient.enter(service, nickname, room);
  const applicant = await knock('Patient');
  // Entering succeeds for the client although it only waits at the door, so this request is needed
  // to tell the two apart.
  expect((await applicant.request('PRESENCE_GET')).data.code).toBe('NOT_IN_ROOM');

  // The applicant knocked before the moderator entered. The request is still pending.
  const admin = await TestClient.enterAs('admin', service, room);
  // The client is told by a push that there is now one moderator who can decide.
  expect((await applicant.nextPush('ROOM_GATE_WAIT')).data.approverCount).toBe(1);
  const request = await admin.nextPush('ROOM_GATE_REQUEST');
  expect(request.data.requester.nickname).toBe('Patient');
  const { requestId } = request.data;
  await admin.request('ROOM_GATE_DECIDE', { requestId, action: 'accept' });
  expect((await applicant.nextPush('ROOM_GATE_EVENT')).data.status).toBe('accepted');
  // Accepting runs the delayed entry, which pushes the room's state. The two members are the
  // moderator and the applicant.
  expect((await applicant.nextPush('ROOM_STATE')).data.members).toHaveLength(2);
  const outcome = await admin.nextPush('ROOM_GATE_EVENT');
  expect(outcome.data).toMatchObject({ requestId, status: 'accepted' });

  const refused = await knock('Refused');
  const second = (await admin.nextPush('ROOM_GATE_REQUEST')).data.requestId;
  await admin.request('ROOM_GATE_DECIDE', { requestId: second, action: 'reject' });
  expect((await refused.nextPush('ROOM_GATE_EVENT')).data.status).toBe('rejected');

  const canceller = await knock('Impatient');
  await admin.nextPush('ROOM_GATE_REQUEST');
  await canceller.disconnect();
  // The condition passes over events with another status, such as the outcome of an earlier
  // request.
  await admin.nextPush('ROOM_GATE_EVENT', ({ status }) => status === 'cancelled');
});

test('a moderator can ban somebody who knocked, even if they are no longer waiting at the door', async () => {
  const room = '3001';
  const address = '198.51.100.77';
  // All knocks come from one address, which the block by address below relies on.
  const knock = (name: string) => TestClient.enter(service, name, room, {}, undefined, address);
  const owner = await TestClient.enterAs('owner', service, room);
  // The name id comes from the request that the owner received, so it remains usable after the
  // requester has gone. The op is returned because a refusal would have a different one.
  const ban = async (action: string, { data }: Message) =>
    (await owner.request('ROOM_MOD', { action, targetNameId: data.requester.nameId })).op;

  const waiting = await knock('Pest');
  expect(await ban('ban', await owner.nextPush('ROOM_GATE_REQUEST'))).toBe('ROOM_MOD_OK');
  expect((await waiting.nextPush('ROOM_GATE_EVENT')).data.status).toBe('rejected');
  await expect(knock('Pest')).rejects.toThrow('BANNED');

  // The knocks are awaited one after the other, so the request of gone reaches the owner first.
  const [gone, other] = [await knock('Pest again'), await knock('Pest for ever')];
  await gone.disconnect();
  await owner.nextPush('ROOM_GATE_EVENT', ({ status }) => status === 'cancelled');
  // This reads the earlier request, whose sender has already disconnected. Blocking their address
  // also rejects the other guest, who still waits and shares it.
  expect(await ban('block_ip', await owner.nextPush('ROOM_GATE_REQUEST'))).toBe('ROOM_MOD_OK');
  expect((await other.nextPush('ROOM_GATE_EVENT')).data.status).toBe('rejected');
  await expect(knock('Pest, the last')).rejects.toThrow('BANNED');
  await Promise.all([waiting.disconnect(), other.disconnect(), owner.disconnect()]);
});

test('a member who was admitted may reconnect, but has to knock again after leaving', async () => {
  const room = '3001';
  const admin = await TestClient.enterAs('admin', service, room);
  const enter = () => TestClient.enter(service, 'Nomad', room);
  const isInside = async (client: TestClient) =>
    (await client.request('PRESENCE_GET')).op === 'PRESENCE_STATE';
  const lost = await enter();
  const { requestId } = (await admin.nextPush('ROOM_GATE_REQUEST')).data;
  await admin.request('ROOM_GATE_DECIDE', { requestId, action: 'accept' });
  await lost.nextPush('ROOM_STATE');

  // The service may not have noticed yet that the old connection is lost.
  const early = await enter();
  expect(await isInside(early)).toBe(true);
  await early.disconnect();
  await admin.nextPush(
    'ROOM_EVENT',
    ({ type, nickname }) => type === 'leave' && nickname === 'Nomad',
  );
  const back = await enter();
  expect(await isInside(back)).toBe(true);

  // An explicit leave ends the stay. A lost connection doesn't, which is why the two entries above
  // needed no new decision.
  await back.request('ROOM_LEAVE');
  await back.disconnect();
  const again = await enter();
  expect(await isInside(again)).toBe(false);
  await Promise.all([admin.disconnect(), again.disconnect()]);
});

test('a guest who reconnects at a door replaces their own request, but not that of a guest with the same nickname', async () => {
  const room = '3001';
  const lost = await TestClient.enter(service, 'Traveller', room);
  // The nickname and device are the same, so this knock replaces the first. The namesake below has
  // another device and gets a separate request.
  const back = await TestClient.enter(service, 'Traveller', room);
  expect((await lost.nextPush('ERR')).data.code).toBe('SESSION_REPLACED');
  expect(await lost.waitForClose()).toBe(true);
  const namesake = await TestClient.enter(service, 'Traveller', room, {}, 'another phone');

  const admin = await TestClient.enterAs('admin', service, room);
  // The requests arrive in the order of the knocks that are still pending: first that of back,
  // then that of the namesake.
  const requests = [
    await admin.nextPush('ROOM_GATE_REQUEST'),
    await admin.nextPush('ROOM_GATE_REQUEST'),
  ];
  const [first, second] = requests.map(({ data }) => ({
    requestId: data.requestId,
    action: 'accept',
  }));
  expect((await admin.request('ROOM_GATE_DECIDE', first)).op).toBe('ROOM_GATE_DECIDE_OK');
  await back.nextPush('ROOM_STATE');
  // A nickname can only be used once in a room, so the second request is rejected.
  const taken = await admin.request('ROOM_GATE_DECIDE', second);
  // The nickname was free when the namesake knocked. It is checked again when the request is
  // accepted, and by then back is inside.
  expect(taken.data.code).toBe('NAME_ACTIVE_ELSEWHERE');
  expect((await namesake.nextPush('ROOM_GATE_EVENT')).data.status).toBe('rejected');
  await Promise.all([admin.disconnect(), back.disconnect(), namesake.disconnect()]);
});

test('a new connection replaces an older one with the same name, whether that is in a room or at a door', async () => {
  const [room, roomWithDoor] = ['2003', '3001'];
  const atDoor = await TestClient.enter(service, 'Twice', roomWithDoor);
  const inRoom = await TestClient.enter(service, 'Twice', room);
  // Entering a room directly also cancels the name's requests at every door.
  expect((await atDoor.nextPush('ERR')).data.code).toBe('SESSION_REPLACED');

  const admin = await TestClient.enterAs('admin', service, roomWithDoor);
  const newest = await TestClient.enter(service, 'Twice', roomWithDoor);
  const { requestId } = (await admin.nextPush('ROOM_GATE_REQUEST')).data;
  await admin.request('ROOM_GATE_DECIDE', { requestId, action: 'accept' });
  await newest.nextPush('ROOM_STATE');
  // Knocking alone leaves the older session in its room. It is replaced only when the request is
  // accepted and the entry takes place.
  expect((await inRoom.nextPush('ERR')).data.code).toBe('SESSION_REPLACED');
  expect(service.state.room(room).members.size).toBe(0);
  await Promise.all([admin.disconnect(), newest.disconnect()]);
});
