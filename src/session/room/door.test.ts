/*
 * Feeds server messages about the door to a connected test room and checks the results: chat
 * lines, the user's join state, requests sent to the server and screen reader announcements. A new
 * room is connected before each test. The tests that answer or ban a visitor let one knock first,
 * because they need the request object from model.room.doorRequests. Where time matters, they
 * advance the room's own clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { en } from '../../i18n/en';
import { model } from '../../model/model';
import { asNickname } from '../../model/nicknames';
import { stripIsolateMarks } from '../../text/bidi';
import { announceToScreenReader } from '../../ui/screen_reader';
import { conversations } from '../chat/conversations';
import { TestRoom } from '../testing';
import { answerDoorRequest, banVisitor } from './door';

vi.mock('../../ui/screen_reader');
// The mocked isTextFieldFocused returns nothing here, so the user counts as not typing, and
// isReadingOlder alone keeps the chat from announcing its lines.
vi.mock('../../ui/soft_keyboard');

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

const SARA = { requestId: 'r1', requester: { nickname: 'Sara', nameId: 8 } };

// In the second case the requester isn't an object, so the visitor has neither a name nor a
// request id. A pending status has no text in decisionLine, so the last case leaves no text in the
// chat.
test.each([
  ['ROOM_GATE_REQUEST', SARA, 'Sara wants to enter the room • r1'],
  ['ROOM_GATE_REQUEST', { requester: 'Sara' }, 'Someone wants to enter the room'],
  ['ROOM_GATE_EVENT', { ...SARA, status: 'accepted' }, 'Sara was let in'],
  ['ROOM_GATE_EVENT', { status: 'cancelled' }, 'Someone is no longer waiting to enter'],
  ['ROOM_GATE_EVENT', { ...SARA, status: 'pending' }, ''],
])('the message %s %j adds the chat line %j', async (op, event, line) => {
  await room.receive(op, event);
  expect(room.texts.join()).toBe(line);
});

test('somebody who knocks under many names causes only two chat lines, which list the names', async () => {
  const knock = (nickname: string) =>
    room.receive('ROOM_GATE_REQUEST', { requestId: nickname, nickname });
  await knock('Omar');
  await room.receive('CHAT_MSG', { id: 1, from: { nameId: 8, nickname: 'Sara' }, text: 'Hi' });
  for (const nickname of ['A', 'B', 'C']) {
    await knock(nickname);
    // Over a new connection, the server reports the waiting visitors again.
    await knock(nickname);
    await room.receive('ROOM_GATE_EVENT', { requestId: nickname, nickname, status: 'cancelled' });
  }
  // Omar's line stood above "Hi", but the next knock moves the shared line below it. The knock
  // line counts who still waits: A and B have gone when C knocks, which leaves only Omar. The
  // other line counts everybody who left, so C is added to A and B.
  expect(room.texts).toEqual([
    'Hi',
    'C and one more want to enter the room',
    'C and 2 others are no longer waiting to enter',
  ]);
  expect(model.room.publicLines.rows.slice(1)).toMatchObject([
    { groupedNicknames: ['Omar', 'C'] },
    { groupedNicknames: ['A', 'B', 'C'] },
  ]);
  // Clearing the chat doesn't empty the queue, so Omar still waits when D knocks. Five minutes
  // later, E's knock starts a new line instead of changing D's, and counts both Omar and D.
  model.room.publicLines.clear();
  await knock('D');
  await room.device.clock.advance(5 * 60_000);
  await knock('E');
  expect(room.texts).toEqual([
    'D and one more want to enter the room',
    'E and 2 others want to enter the room',
  ]);
});

test('a visitor can still be banned after leaving the door', async () => {
  const visitor = { nameId: 1_900_000_001, nickname: 'Pest', ip: '10.0.0.9', deviceKey: 'd' };
  await room.receive('ROOM_GATE_REQUEST', { requestId: 'r1', requester: visitor });
  // The request has to be taken from the list now, since the cancellation removes it.
  const [request] = model.room.doorRequests;
  await room.receive('ROOM_GATE_EVENT', { requestId: 'r1', status: 'cancelled' });
  void banVisitor(request!, { action: 'block_pc', reason: 'ban' });
  await room.device.clock.advance(0);
  expect(room.server.dataOf('ROOM_MOD')).toEqual([
    {
      roomNo: '7',
      action: 'block_pc',
      reason: 'ban',
      targetNameId: 1_900_000_001,
      targetNickname: 'Pest',
      targetIp: '10.0.0.9',
      targetHdd: 'd',
    },
  ]);
});

// The user is recognised by name id 5 or by the nickname Nour. The last event names nobody, which
// also counts as the user's own, and its status is compared in lower case.
test.each([
  { requester: { nameId: 5 }, status: 'rejected' },
  { nickname: 'Nour', status: 'rejected' },
  { requestId: 'r2', status: 'Rejected' },
])(
  'the event %j tells a waiting user that they were rejected, but a rejection of somebody else does not',
  async (own) => {
    await room.receive('ROOM_GATE_WAIT', { approverCount: '0' });
    await room.receive('ROOM_GATE_EVENT', { ...SARA, status: 'rejected' });
    expect(model.room.joinState.kind).toBe('at the door');
    expect(room.texts).toHaveLength(1);
    await room.receive('ROOM_GATE_EVENT', own);
    const message = 'Your room entry request was rejected';
    expect(model.room.joinState).toEqual({ kind: 'outside', reason: { why: 'refused', message } });
  },
);

test('the door shows the latest message from the server', async () => {
  await room.receive('ROOM_GATE_WAIT', { approverCount: 0 });
  expect(model.room.joinState).toMatchObject({ message: en.door_unattended });
  await room.receive('ROOM_GATE_WAIT', { approverCount: 1, message: 'In a moment' });
  expect(model.room.joinState).toMatchObject({ message: 'In a moment' });
});

test('reports a failure if the server rejects a decision about a visitor', async () => {
  await room.receive('ROOM_GATE_REQUEST', SARA);
  room.server.answers.ROOM_GATE_DECIDE = () => ['ERR', { code: 'DOOR_REQUEST_NOT_FOUND' }];
  expect(await answerDoorRequest(model.room.doorRequests[0]!, true)).toMatchObject({
    status: 'refused',
  });
});

test('the event that ends a door request confirms the decision, even if it has no request id', async () => {
  await room.receive('ROOM_GATE_REQUEST', SARA);
  // Not awaited yet, because the confirming event comes afterwards. That event matches r1 by name
  // id 8, and removing r1 from the list passes its id to doorDecisions, which settles the
  // decision.
  const decision = answerDoorRequest(model.room.doorRequests[0]!, true);
  await room.receive('ROOM_GATE_EVENT', { requester: { nameId: 8 }, status: 'accepted' });
  expect(await decision).toMatchObject({ status: 'done' });
});

test('the screen reader announces a limited number of knocks while their chat lines are not visible', async () => {
  const knock = (id: number) => {
    const requester = { nickname: `G${id}`, nameId: 1_900_000_000 + id };
    return room.receive('ROOM_GATE_REQUEST', { requestId: `r${id}`, requester });
  };
  await knock(1);
  expect(announceToScreenReader).not.toHaveBeenCalled();
  model.room.isReadingOlder = true;
  await knock(2);
  expect(announceToScreenReader).toHaveBeenCalledOnce();
  model.room.isReadingOlder = false;
  conversations.open({ peerNameId: 8, peerNickname: asNickname('Sara') });
  await knock(3);
  conversations.openPublicChat();
  conversations.openInbox();
  for (let id = 4; id <= 9; id++) await knock(id);
  // Knocks 2 and 3 have used two announcements, so only one of the six knocks from 4 to 9 gets
  // through, although each is by a different visitor.
  expect(announceToScreenReader).toHaveBeenCalledTimes(3);
});

test("the screen reader announces the result of the user's own decision at the door if the chat doesn't", async () => {
  room.server.answers.ROOM_GATE_DECIDE = () => ['ROOM_GATE_DECIDE_OK'];
  /** Returns what is announced after the visitor was rejected by the user or by another moderator. */
  const reject = async (visitor: string, isOwnDecision: boolean) => {
    const request = { requestId: visitor, nickname: visitor };
    await room.receive('ROOM_GATE_REQUEST', request);
    // While the user reads older lines, the knock itself is announced, and that must not be taken
    // for the result of the decision.
    vi.mocked(announceToScreenReader).mockClear();
    if (isOwnDecision) await answerDoorRequest(model.room.doorRequests.at(-1)!, false);
    await room.receive('ROOM_GATE_EVENT', { ...request, status: 'rejected' });
    return vi.mocked(announceToScreenReader).mock.calls.map(([text]) => stripIsolateMarks(text));
  };
  expect(await reject('Sara', true)).toEqual([]);
  model.room.isReadingOlder = true;
  expect(await reject('Omar', true)).toEqual(['Omar was not let in']);
  expect(await reject('Lina', false)).toEqual([]);
});
