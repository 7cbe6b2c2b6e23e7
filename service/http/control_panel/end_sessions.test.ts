/*
 * Starts the real service and checks what becomes of realtime connections, name tokens and
 * remembered devices when sessions of an account end. A device signs in over HTTP, exchanges its
 * session for a name token, and authenticates a TestClient with that token, which ties the
 * connection to the session. The tests share one service, one account and one room, so each has to
 * leave the room empty for the next: the last one counts the members.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../../service';
import { MAX_SESSIONS } from '../../state/account_sessions';
import { TestClient } from '../../test_client';
import { askPanel, signIn } from '../../test_panel';

const PASSWORD = 'sultan-1234';
/** Names of the account. Only the second one has to knock at a door. */
const [SULTAN, NOURA] = [101, 104];
const [ROOM, ROOM_WITH_DOOR] = ['2003', '3001'];

let service: RunningService;

beforeAll(async () => {
  service = await startService();
  // The tests sign in many times in quick succession, which enforced limits could refuse.
  service.state.rateLimits.isEnforced = false;
});
afterAll(() => service.close());

const signInDevice = () => signIn(service, 'sultan@example.com', PASSWORD);
const post = (path: string, session: string, body = {}) =>
  askPanel(service, 'POST', path, body, session);
const nameTokenOf = async (session: string, nameId: number): Promise<string> =>
  (await post(`/names/${nameId}/token`, session)).token;

/**
 * Turns a refused AUTH into an exception that carries the error code, so that a test can expect it
 * with `rejects.toThrow`.
 */
async function connectWith(nameToken: string, installId = ''): Promise<TestClient> {
  const client = await TestClient.connect(service);
  const { op, data } = await client.request('AUTH', { nameToken, installId });
  if (op === 'ERR') throw new Error(data.code);
  return client;
}

/**
 * Returns the error code if the room refuses the client, and otherwise the type of the reply, so
 * that one string comparison covers both outcomes.
 */
const join = async (client: TestClient, roomNo = ROOM) => {
  const { op, data } = await client.request('ROOM_JOIN', { roomNo });
  return data.code ?? op;
};

// Each row ends the session `lost` while `kept` stays signed in. Only plain signing out is
// requested by the lost device itself; the other rows act from the kept one.
test.each<[string, (lost: string, kept: string) => Promise<unknown>]>([
  ['signing out', (lost) => post('/auth/logout', lost)],
  ['signing out other devices', (_, kept) => post('/auth/logout-others', kept)],
  [
    'signing out one device',
    async (lost, kept) => {
      // The list is requested with the lost session, so the entry marked as current is the lost
      // device. Its id is then revoked from the kept one.
      const { items } = (await askPanel(service, 'GET', '/auth/sessions', undefined, lost)).data;
      const { sessionId } = items.find(({ current }: { current: boolean }) => current);
      await post('/auth/sessions/revoke', kept, { sessionId });
    },
  ],
  [
    'changing the password',
    (_, kept) =>
      post('/auth/password/change', kept, { currentPassword: PASSWORD, newPassword: PASSWORD }),
  ],
])("%s closes the device's connections, and frees its name immediately", async (_, end) => {
  const [lost, kept] = [await signInDevice(), await signInDevice()];
  // The lost device gets a connection in each state: in a room, waiting at a door, and
  // authenticated but in no room. Closing only the members of rooms would miss the last two.
  const inRoom = await connectWith(await nameTokenOf(lost, SULTAN), 'lost phone');
  expect(await join(inRoom)).toBe('ROOM_STATE');
  const atDoor = await connectWith(await nameTokenOf(lost, NOURA), 'lost phone');
  expect(await join(atDoor, ROOM_WITH_DOOR)).toBe('ROOM_GATE_WAIT');
  const outside = await connectWith(await nameTokenOf(lost, NOURA), 'lost phone');
  // Stays unused until the session has ended, to show that tokens already handed out stop working
  // too.
  const unusedToken = await nameTokenOf(lost, SULTAN);
  const newPhone = await connectWith(await nameTokenOf(kept, SULTAN), 'new phone');
  // Proves that the lost phone still occupies the name, so the successful join below must result
  // from ending the session.
  expect(await join(newPhone)).toBe('NAME_ACTIVE_ELSEWHERE');

  await end(lost, kept);
  // Joins before waiting for the old connections to close, because the name has to be free as soon
  // as the request returns.
  expect(await join(newPhone)).toBe('ROOM_STATE');
  for (const client of [inRoom, atDoor, outside]) {
    await expect.poll(() => client.closed).toBe(true);
    // After an error code, the app might not reconnect.
    expect(client.messages.filter(({ op }) => op === 'ERR')).toEqual([]);
  }
  await expect(connectWith(unusedToken)).rejects.toThrow('NAME_TOKEN_INVALID');
  await newPhone.disconnect();
});

test('a user who has entered the name password stays connected, but has to enter it again the next time', async () => {
  const current = await signInDevice();
  const enter = (typed: object) => TestClient.enter(service, 'نورة', ROOM, typed, 'phone');
  // This connection is authenticated with the name's password and so has no account session, which
  // is why signing out other devices doesn't close it.
  const client = await enter({ namePassword: 'member' });
  await post('/auth/logout-others', current);
  expect((await client.request('PING')).op).toBe('PING_OK');
  await client.disconnect();
  // Uses the same install id without a password. It is refused because ending sessions also clears
  // the remembered devices of the account's names.
  await expect(enter({})).rejects.toThrow('NAME_PASSWORD_REQUIRED');
});

test('a session that is evicted by newer ones keeps its connections and name tokens, until the user signs out other devices', async () => {
  const evicted = await signInDevice();
  const client = await connectWith(await nameTokenOf(evicted, SULTAN), 'old phone');
  await join(client);
  const unusedToken = await nameTokenOf(evicted, SULTAN);
  let newest = '';
  // Signs in as many times as there can be sessions, which pushes out the oldest one.
  for (let device = 0; device < MAX_SESSIONS; device++) newest = await signInDevice();
  expect((await post(`/names/${SULTAN}/token`, evicted)).error).toBe('NOT_AUTHENTICATED');

  const reconnected = await connectWith(unusedToken, 'old phone');
  // The second connection has only authenticated, so the one member is the old connection, still
  // in its room.
  expect((await client.request('PRESENCE_GET')).data.members).toHaveLength(1);
  // The evicted session is no longer in the account's list, but its connections and tokens still
  // refer to it, and are matched through that.
  await post('/auth/logout-others', newest);
  for (const one of [client, reconnected]) await expect.poll(() => one.closed).toBe(true);
});
