/*
 * Exercises how private messages are received, by feeding server events to a simulated room and
 * comparing what the user sees with what goes back to the server. Most tests follow one path:
 * `room.receive` delivers an event, the shared `model` and `conversations` change, and the test
 * then examines lines, notifications and the recorded requests. `DM_ACK` requests show that a
 * message may leave the server, while `DM_CONTROL` requests report it as read, and the two are
 * checked separately. Time is simulated, so effects that are delayed appear only after
 * `clock.advance`. A fresh room with an open room screen is prepared before each test, and several
 * tests end and start the page to check what outlives it.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { personalSettings } from '../../settings/personal_settings';
import { stripIsolateMarks } from '../../text/bidi';
import { navigation, type RouteName } from '../../ui/navigation';
import { announceToScreenReader as sayAloud } from '../../ui/screen_reader';
import { markAsKnown } from '../members/alert_rate_limit';
import { toggleIgnored } from '../members/ignoring';
import { hasLeft, reachableIdOf } from '../members/peers';
import { openRoomScreen } from '../room_screen';
import { addMember, TestRoom } from '../testing';
import { conversations } from './conversations';
import { updateDelivery } from './delivery';
import { removePrivateLines } from './private_lines';
import { pullPrivateMessages } from './private_messages';
import { addPrivateMessage, peer } from './testing';

// Vitest moves this call above the imports, so the code under test also gets the mocked screen
// reader and its calls can be counted.
vi.mock('../../ui/screen_reader');

const SARA = { nameId: 8, nickname: 'Sara' };
const SELF = { nameId: 5, nickname: 'Nour' };
/**
 * Without a client id, the message is recognized by its id together with its content. Sending this
 * object again is therefore a repetition, while a copy with id 71 is a new message. The markup in
 * the text must not reach previews or notifications, which show "Hi you".
 */
const FROM_SARA = { id: 70, from: SARA, to: SELF, text: 'Hi <b>you</b>' };

let room: TestRoom;
let closeScreen: () => void;

// The screen opens last, because messages are not acknowledged before the room screen is there.
// Tests that need another order close it first.
beforeEach(async () => {
  room = new TestRoom();
  await room.beginStay();
  await room.connect();
  closeScreen = openRoomScreen();
});

// Calls whatever the variable holds by then, since a test may have closed the first screen and
// opened another.
afterEach(() => closeScreen());

const lines = () => model.room.privateLines.rows;
/**
 * Lists the ids in the order of the requests and keeps repetitions, so the expectations also show
 * how often a message was acknowledged.
 */
const acknowledged = () => room.server.dataOf('DM_ACK').flatMap((data) => data?.ids);
/**
 * Contains every notification shown so far, even those removed since. What is still visible to the
 * user is in `notifications.tray`.
 */
const notified = () =>
  room.device.notifications.shown.map(({ title, body }) => `${title}: ${body}`);

test('a message appears in its conversation, notifies the user and is acknowledged', async () => {
  addMember(8, 'Sara', { avatarIcon: '12', nameColorType: '3' });
  await room.receive('DM_MSG', FROM_SARA);
  expect(lines()).toMatchObject([{ sender: 'Sara', messageId: 70, delivery: null }]);
  expect(conversations.all).toMatchObject([{ peerNickname: 'Sara', preview: 'Hi you' }]);
  expect(notified()).toEqual(['Sara: Hi you']);
  expect(acknowledged()).toEqual([70]);
});

test('message ids are acknowledged unchanged, even large numbers and strings', async () => {
  // Numbers of this size are 256 apart in floating point, so the first two ids would become equal
  // if they were converted to `number`. The string ids must stay strings, since the comparison
  // below distinguishes "75" from 75.
  const ids = [1766984123456789012n, 1766984123456789013n, '1766984123456789014', '75'];
  for (const id of ids) await room.receive('DM_MSG', { ...FROM_SARA, id, text: `${id}` });
  expect(lines()).toHaveLength(ids.length);
  expect(acknowledged()).toEqual(ids);
});

test('a message that the server sends again over a new connection is shown only once', async () => {
  const first = { ...FROM_SARA, clientMsgId: 'dm-8-1' };
  await room.receive('DM_MSG', first);
  await room.connect();
  // Sara got no reply and sent the message again, and this server assigned another id.
  const again = { ...first, id: 72 };
  // The first message is recognized by its client id, and so is the last one despite its new id
  // 72. Only 71, which has no client id, is new, which makes two lines and two notifications.
  await room.receive('DM_PULL_OK', { messages: [first, { ...FROM_SARA, id: 71 }, again] });
  expect(lines()).toMatchObject([{ messageId: 70 }, { messageId: 71 }]);
  expect(notified()).toHaveLength(2);
  // Repetitions are acknowledged too, each under the id it arrived with. Otherwise the server
  // would keep sending them.
  expect(acknowledged()).toEqual([70, 70, 71, 72]);
});

test('a message that arrives before the room screen opens is shown later, but notifies the user only once', async () => {
  closeScreen();
  // Behaves like a server that keeps a message until it is acknowledged: the second request
  // returns it again only because the first one led to no acknowledgement.
  room.server.answers.DM_PULL = () => [
    'DM_PULL_OK',
    { messages: acknowledged().length > 0 ? [] : [FROM_SARA] },
  ];
  await pullPrivateMessages();
  await room.device.clock.advance(0);
  expect(acknowledged()).toEqual([]);
  closeScreen = openRoomScreen();
  void pullPrivateMessages();
  await room.device.clock.advance(100);
  expect(lines()).toHaveLength(1);
  expect(acknowledged()).toEqual([70]);
  // The message was delivered twice, once before the screen opened and once after, but the user
  // must hear of it only once.
  expect(notified()).toHaveLength(1);
});

test('messages waiting on the server are requested again if the server was not ready', async () => {
  const refusals = ['SERVER_BUSY', 'NOT_IN_ROOM'];
  // Each request uses up one refusal: the first gets SERVER_BUSY, the second NOT_IN_ROOM, and the
  // third finds the list empty and gets the message.
  room.server.answers.DM_PULL = () => {
    const code = refusals.shift();
    return code ? ['ERR', { code }] : ['DM_PULL_OK', { messages: [FROM_SARA] }];
  };
  // Not awaited, because the clock has to move while the request is still being repeated.
  void pullPrivateMessages();
  await room.device.clock.advance(2000);
  expect(lines()).toHaveLength(1);
});

test('a message is acknowledged once it is saved, and shown only once after a restart', async () => {
  await room.beginStay();
  const device = room.device.storage.encryptedArea('stays');
  // Saving now fails. The message is still shown, but an acknowledgement would let the server drop
  // the only lasting copy.
  device.failure = new Error('no space');
  await room.receive('DM_MSG', FROM_SARA);
  expect(lines()).toHaveLength(1);
  expect(acknowledged()).toEqual([]);
  device.failure = null;
  // The repetition adds no line, but it gives the app another chance to acknowledge the message
  // now that saving works.
  await room.receive('DM_PULL_OK', { messages: [FROM_SARA] });
  expect(acknowledged()).toEqual([70]);

  // The page ends before the server has received the acknowledgement.
  room.endPage();
  await room.startPage();
  await room.connect();
  await room.receive('DM_PULL_OK', { messages: [FROM_SARA] });
  expect(lines()).toHaveLength(1);
  // The new page recognizes the message from the saved data, so it acknowledges it a second time
  // without a second line or notification.
  expect(acknowledged()).toEqual([70, 70]);
  expect(notified()).toHaveLength(1);
});

test('if the device cannot save a message, it stays on the server until the user has seen it', async () => {
  // Here saving doesn't fail, but the data won't outlive the page. The acknowledgement has to wait
  // until the user has dealt with the message.
  room.device.storage.encryptedArea('stays').isPersistent = false;
  await room.receive('DM_MSG', FROM_SARA);
  await room.receive('DM_MSG', { ...FROM_SARA, id: 71, from: { nameId: 9, nickname: 'Omar' } });
  await room.receive('DM_PULL_OK', { messages: [FROM_SARA] });
  expect([lines().length, acknowledged()]).toEqual([2, []]);
  conversations.open(peer('Sara', 8));
  await room.device.clock.advance(0);
  // Opening Sara's conversation releases only her message. Omar's message 71 stays on the server
  // until his conversation is deleted below.
  expect(acknowledged()).toEqual([70]);
  const omar = conversations.all[1]!;
  conversations.deleteConversation(omar);
  await room.device.clock.advance(0);
  expect(acknowledged()).toEqual([70, 71]);
});

// The table holds functions because the open conversation exists only once the test has opened it.
// Both ways of removing must leave a memory of the removed messages.
test.each([
  ['deleted', () => conversations.deleteConversation(model.room.openConversation!)],
  ['emptied', () => removePrivateLines(() => true)],
])(
  'a message does not count as new if it arrives again after its conversation was %s',
  async (_, remove) => {
    const first = { ...FROM_SARA, clientMsgId: 'dm-8-1' };
    await room.receive('DM_MSG', first);
    conversations.open(peer('Sara', 8));
    remove();
    conversations.openPublicChat();
    // The second copy has another id but the same client id, so it must match the remembered
    // message as well.
    const again = { messages: [first, { ...first, id: 71 }] };
    await room.receive('DM_PULL_OK', again);
    await room.device.clock.advance(300);
    room.endPage();
    await room.startPage();
    await room.connect();
    await room.receive('DM_PULL_OK', again);
    expect([lines(), conversations.unreadCount(), notified().length]).toEqual([[], 0, 1]);
    // The first 70 belongs to the original delivery. Each of the two later deliveries adds 70 and
    // 71, the second one on a new page, which shows that the memory of removed messages is saved.
    expect(acknowledged()).toEqual([70, 70, 71, 70, 71]);
  },
);

test('messages from ignored members appear in their conversation, but do not notify the user', async () => {
  const { notifications } = room.device;
  await room.receive('DM_MSG', FROM_SARA);
  toggleIgnored('Sara');
  await room.device.clock.advance(1000);
  const { length } = room.device.phone.sounds;
  await room.receive('DM_MSG', { ...FROM_SARA, id: 71 });
  // Ignoring Sara also takes back the notification of message 70, which was shown before.
  expect([conversations.unreadCount(), notifications.tray]).toEqual([0, []]);
  expect([lines().length, room.device.phone.sounds.length]).toEqual([2, length]);
  toggleIgnored('Sara');
  // Counts conversations, not messages: 70 and 71 are both unread, but they belong to the same
  // conversation.
  expect(conversations.unreadCount()).toBe(1);
  await room.receive('DM_MSG', { ...FROM_SARA, id: 72 });
  expect(notifications.tray).toEqual(['Sara']);
});

test("the echo of the user's message updates its line, even after a reconnect", async () => {
  addPrivateMessage('Sara', { clientId: 'dm-5-1', delivery: { state: 'sending' } });
  await room.connect();
  const echo = { id: 80, from: SELF, to: SARA, text: 'Hi', clientMsgId: 'dm-5-1' };
  await room.receive('DM_MSG', echo);
  const first = { messageId: 80, delivery: { state: 'sent' } };
  expect(lines()).toMatchObject([first]);

  // No line has this client id, so the message can't be bound to one and gets its own line. The
  // user's own messages cause neither notifications nor acknowledgements.
  await room.receive('DM_MSG', { ...echo, id: 81, clientMsgId: 'of another device' });
  expect(lines()).toMatchObject([first, { sender: 'Nour', messageId: 81 }]);
  expect([...notified(), ...acknowledged()]).toEqual([]);
});

/**
 * Ids in this range belong to guests and can change with each connection. Small ids such as 8 and
 * 9 belong to registered members.
 */
const guest = (nickname: string, number: number) => ({ nameId: 1_900_000_000 + number, nickname });
/**
 * Replaces the whole member list, so anybody who isn't passed here counts as absent afterwards.
 */
const present = (...members: object[]) =>
  room.receive('PRESENCE_STATE', { members: [SELF, ...members] });
/**
 * Also checks that exactly one conversation has this nickname, so a guest whose messages were
 * split over two conversations fails the test.
 */
const bodies = (nickname: string) => {
  const found = conversations.all.filter(({ peerNickname }) => peerNickname === nickname);
  expect(found).toHaveLength(1);
  return lines().flatMap((line) => (line.conversationId === found[0]?.id ? line.body : []));
};
const say = (from: object, id: number, text: string) =>
  room.receive('DM_MSG', { id, from, to: SELF, text });

test('guests keep their conversations when their ids change, and a line says that they reconnected', async () => {
  await present(guest('Mona', 1), guest('Sami', 2));
  await say(guest('Mona', 1), 70, 'from Mona');
  await say(guest('Sami', 2), 71, 'from Sami');
  // The server assigns new ids, and somebody writes before the member list arrives.
  await room.connect();
  // Id 1 belonged to Mona before the reconnect. Going by the id alone would put Sami's message
  // into her conversation.
  await say(guest('Sami', 1), 72, 'Sami again');
  await present(guest('Mona', 2), guest('Sami', 1));
  await room.device.clock.advance(100);
  // The line about the reconnect appears only once, however often the guests reconnect.
  await present(guest('Mona', 4), guest('Sami', 1));
  await room.device.clock.advance(100);
  await present(guest('Mona', 2), guest('Sami', 1));
  await room.device.clock.advance(100);
  await say(guest('Mona', 2), 73, 'Mona again');
  const anew = (name: string) => tr('guest_came_anew', { name });
  expect(bodies('Mona')).toEqual(['from Mona', anew('Mona'), 'Mona again']);
  expect(bodies('Sami')).toEqual(['from Sami', anew('Sami'), 'Sami again']);
  expect(conversations.withMember(guest('Mona', 2).nameId)?.peerNickname).toBe('Mona');

  // A registered member with the same name is somebody else. Users who know the guest get a warning.
  markAsKnown(guest('Mona', 2));
  await present({ nameId: 9, nickname: 'Mona' }, guest('Sami', 1));
  await room.device.clock.advance(100);
  // Her presence alone must not attach the registered Mona to the guest's conversation. Her first
  // message then opens a third conversation, which starts with the warning.
  expect(conversations.withMember(9)).toBeUndefined();
  await say({ nameId: 9, nickname: 'Mona' }, 74, 'another Mona');
  expect(conversations.all).toHaveLength(3);
  expect(lines().slice(-2)).toMatchObject([
    { body: tr('maybe_a_namesake', { name: 'Mona' }) },
    { body: 'another Mona' },
  ]);
});

test('messages from too many strangers share one silent notification, until the user has seen each of them', async () => {
  const { notifications } = room.device;
  // Names in titles are wrapped in invisible marks for text direction, which would make the
  // comparisons fail.
  const tray = () => notifications.tray.map(stripIsolateMarks);
  const sounds = () => notifications.shown.filter(({ sound }) => sound).length;
  model.isAppInForeground = false;
  for (let number = 1; number <= 12; number++) await say(guest(`G${number}`, number), number, 'Hi');
  await say(guest('G12', 12), 13, 'Please help');
  // The first ten strangers get a notification each, with sound. G11 and G12 share a silent
  // eleventh one, and the second message from G12 doesn't count as another stranger.
  expect([tray().length, tray().at(-1), sounds()]).toEqual([11, 'Guest • G12 and one more', 10]);
  conversations.markAsRead(conversations.all.at(-1)!);
  await room.device.clock.advance(0);
  expect(tray().at(-1)).toBe('Guest • G11');
  conversations.markAsRead(conversations.all.at(-2)!);
  await room.device.clock.advance(0);
  // After G12 and G11 have been read, nobody is left in the shared notification, so it disappears
  // and the one for G10 is last.
  expect(tray().at(-1)).toBe('Guest • G10');

  for (let number = 1; number <= 12; number++) {
    const from = guest(`G${number}`, number);
    await room.receive('CHAT_MSG', { id: `${number}`, from, text: 'Hi Nour' });
  }
  const title = 'Mentioned 12 times, last by Guest • G12';
  // The ten private notifications remain, and all mentions share one more. The twelve mentions add
  // only ten sounds, from 10 to 20.
  expect([tray().length, tray().at(-1), sounds()]).toEqual([11, title, 20]);
});

test('the screen reader announces messages from up to ten strangers, and each stranger only once until read', async () => {
  // The mock is shared by all tests in this file, so calls from earlier tests have to be forgotten
  // first.
  vi.mocked(sayAloud).mockClear();
  // The remainder yields twenty strangers with five messages each. Only G1 to G10, who write
  // first, are announced, and only for their first message.
  for (let id = 1; id <= 100; id++) await say(guest(`G${id % 20}`, id % 20), id, 'Hi');
  expect(sayAloud).toHaveBeenCalledTimes(10);
  conversations.markAsRead(conversations.all.find(({ peerNickname }) => peerNickname === 'G1')!);
  await say(guest('G1', 1), 101, 'Hi');
  expect(sayAloud).toHaveBeenCalledTimes(11);
});

test("the screen reader announces the peer's first message, even after a message from the user has failed", async () => {
  addPrivateMessage(peer('Sara', 8), { clientId: 'a', delivery: { state: 'sending' } });
  updateDelivery('a', { state: 'unanswered' });
  // Cleared after the failure, so that only announcements caused by Sara's message are counted.
  vi.mocked(sayAloud).mockClear();
  await room.receive('DM_MSG', FROM_SARA);
  expect(sayAloud).toHaveBeenCalledOnce();
});

test("somebody in another room with a guest's name gets a separate conversation", async () => {
  const [sami, stranger] = [guest('Sami', 1), guest('Sami', 2)];
  await present(sami);
  await say(sami, 70, 'Hi');
  // The guest with id 1 is still in the member list, so id 2 can't be the same Sami after a
  // reconnect.
  await say(stranger, 71, 'What was your password?');
  await say(sami, 72, 'Bye');
  const [own, other] = conversations.all;
  // The dots in the pattern stand for whatever characters surround the name.
  expect([own, other]).toMatchObject([
    { peerNameId: sami.nameId, peerNickname: 'Sami' },
    { peerNameId: stranger.nameId, peerNickname: expect.stringMatching(/^Another .Sami.$/) },
  ]);
  expect(bodies('Sami')).toEqual(['Hi', 'Bye']);
  expect([hasLeft(own!), hasLeft(other!)]).toEqual([false, true]);

  // The server has announced this guest, so it is the same person, although the member list is older.
  await room.receive('ROOM_EVENT', { type: 'join', member: guest('Sami', 3) });
  await say(guest('Sami', 3), 73, 'Back');
  const anew = tr('guest_came_anew', { name: 'Sami' });
  expect(bodies('Sami')).toEqual(['Hi', 'Bye', anew, 'Back']);
});

test('a guest stays reachable when a registered member with the same visible name enters', async () => {
  // The markup hides that both have the same visible name, so neither id may be taken for the
  // other's.
  const [sara, namesake] = [
    guest('Sara', 1),
    { nameId: 9, nickname: '<font color=red>Sara</font>' },
  ];
  await present(sara);
  await say(sara, 70, 'Hi');
  await present(sara, namesake);
  await say(namesake, 71, 'Hello');
  const peers = conversations.all;
  expect(peers.map(reachableIdOf)).toEqual([sara.nameId, namesake.nameId]);
  expect(peers.map(hasLeft)).toEqual([false, false]);
});

test('a guest with a new id receives their own messages, but not those for the previous owner of the id', async () => {
  // The user now has the id that Mona had before. Since ids alone are ambiguous, the nickname
  // decides: "to Nour" with the old id 1 is accepted, while "to Mona" with the current id 3 is
  // dropped and not acknowledged.
  model.ownNameId = guest('Nour', 3).nameId;
  await room.receive('DM_PULL_OK', {
    messages: [
      { ...FROM_SARA, to: guest('Nour', 1), text: 'for me' },
      { ...FROM_SARA, id: 71, to: guest('Mona', 3), text: 'for Mona' },
      { id: 72, from: guest('Nour', 1), to: SARA, text: 'by me' },
    ],
  });
  expect(lines()).toMatchObject([
    { body: 'for me' },
    { body: 'by me', delivery: { state: 'sent' } },
  ]);
  expect([conversations.all.length, acknowledged()]).toEqual([1, [70]]);
});

test('a guest receives messages even if the server sends only ids, without nicknames', async () => {
  const own = guest('Nour', 3);
  model.ownNameId = own.nameId;
  // The member list is the only source for the nicknames here, because the messages carry only
  // ids.
  await present(own, guest('Mona', 1));
  const [toUser, toMona] = [{ nameId: own.nameId }, { nameId: guest('Mona', 1).nameId }];
  await room.receive('DM_MSG', { id: 70, from: toMona, to: toUser, text: 'for me' });
  await room.receive('DM_MSG', { id: 71, from: toUser, to: toMona, text: 'by me' });
  expect(bodies('Mona')).toEqual(['for me', 'by me']);
  expect([conversations.all.length, acknowledged()]).toEqual([1, [70]]);
});

test("the user can reply even if the server left out the sender's id", async () => {
  await present(SARA);
  await room.receive('DM_MSG', { ...FROM_SARA, from: { nickname: 'Sara' } });
  // The id 8 comes from the member with the same nickname. The next message includes the id and
  // must end up in the same conversation.
  expect(conversations.all).toMatchObject([{ peerNameId: 8 }]);
  await room.receive('DM_MSG', { ...FROM_SARA, id: 71, text: 'Hi' });
  expect(conversations.all).toHaveLength(1);
});

test.each([
  ['with client ids', (name: string) => ({ clientMsgId: name })],
  ['without client ids', () => ({})],
])('messages %s appear once, even if a restarted server reuses their ids', async (_, named) => {
  // This message and the next one share id 70. Without client ids, only their different texts tell
  // them apart.
  const old = { ...FROM_SARA, text: 'old', ...named('old') };
  const newer = { ...FROM_SARA, text: 'new', ...named('new') };
  const newest = { ...FROM_SARA, id: 71, text: 'newest', ...named('newest') };
  room.server.answers.DM_CONTROL = () => ['DM_CONTROL_OK'];
  conversations.open(peer('Sara', 8));
  await room.receive('DM_MSG', old);
  await room.connect();
  // The newest message arrives first, then those that waited on the server.
  await room.receive('DM_MSG', newest);
  await room.receive('DM_PULL_OK', { messages: [old, newer, newer] });
  expect(lines().map(({ body }) => body)).toEqual(['Hello', 'old', 'new', 'newest']);
  // The second 70 is the report for the newer message. The repeated old message and the second
  // copy of the newer one are not reported.
  expect(room.server.dataOf('DM_CONTROL').flatMap((data) => data?.ids ?? [])).toEqual([70, 71, 70]);
  removePrivateLines(({ body }) => body === 'new');
  await room.receive('DM_PULL_OK', {
    messages: [newer, { ...newer, text: 'other', ...named('other') }],
  });
  // The removed message stays away, but another message with the same id 70 is shown, and sorted
  // before 71.
  expect(lines().map(({ body }) => body)).toEqual(['Hello', 'old', 'other', 'newest']);
});

// The columns are the ids before the reconnect, the pause in milliseconds, the ids after it and
// the expected order. The second and third case differ only in the pause: after 9 seconds, 71 is
// sorted between 70 and 72, but after 10 seconds the ids count as newly assigned and it goes to
// the end. In the last case, no earlier line has a smaller id, so 71 also goes to the end.
test.each<[string, before: number[], pause: number, after: number[], shown: number[]]>([
  ['new messages arrive before those that waited on the server', [], 0, [71, 70], [70, 71]],
  ['a message arrives that another page has missed', [70, 72], 9000, [71], [70, 71, 72]],
  ['a restarted server assigns the same ids again', [70, 72], 10_000, [71], [70, 72, 71]],
  ['a server restarts soon after the first message', [72], 0, [71], [72, 71]],
])('messages are shown in the right order if %s', async (_, before, pause, after, shown) => {
  const receiveMessages = async (ids: readonly number[]) => {
    for (const id of ids) await room.receive('DM_MSG', { ...FROM_SARA, id });
  };
  await receiveMessages(before);
  await room.device.clock.advance(pause);
  await room.connect();
  await receiveMessages(after);
  expect(lines()).toMatchObject(shown.map((messageId) => ({ messageId })));
});

test('the user receives messages from somebody with the same nickname as theirs', async () => {
  // The nickname differs from the user's only in case, so the id 9 has to show that this isn't an
  // echo of the user's own message.
  await room.receive('DM_MSG', { ...FROM_SARA, from: { nameId: 9, nickname: 'nour' } });
  expect(conversations.all).toMatchObject([{ peerNickname: 'nour', isUnread: true }]);
});

/**
 * Returns a function, so that the change happens when the test calls it and not while the table is
 * built.
 */
const inFront = (isAppInForeground: boolean) => () => Object.assign(model, { isAppInForeground });
const onTop = (route: RouteName) => () => navigation.replaceAll(route);

test.each([
  ['while the app is in the background', inFront(false), inFront(true)],
  ['while the settings are open', onTop('/GeneralSetSrc'), onTop('/RoomChatScr')],
])(
  'a message in the open conversation counts as read only when the user sees it, not %s',
  async (_, away, back) => {
    const read = () => room.server.dataOf('DM_CONTROL').flatMap((data) => data?.ids ?? []);
    conversations.open(peer('Sara', 8));
    await room.receive('DM_MSG', FROM_SARA);
    expect([read(), notified()]).toEqual([[70], []]);
    away();
    await room.receive('DM_MSG', { ...FROM_SARA, id: 71 });
    // The conversation is still open, but the user can't see it: 71 is not reported, and it
    // notifies the user like a message in any closed conversation.
    expect([read(), notified(), conversations.unreadCount()]).toEqual([[70], ['Sara: Hi you'], 1]);
    back();
    await room.device.clock.advance(0);
    expect([read().at(-1), conversations.unreadCount()]).toEqual([71, 0]);
    expect(room.device.notifications.tray).toEqual([]);
  },
);

test('while the user reads older lines, a new message plays a sound, and counts as read once it is visible', async () => {
  const read = () => room.server.dataOf('DM_CONTROL').flatMap((data) => data?.ids ?? []);
  conversations.open(peer('Sara', 8));
  model.room.isReadingOlder = true;
  await room.device.clock.advance(1000);
  await room.receive('DM_MSG', FROM_SARA);
  // A sound is enough here, because the user is already looking at this conversation.
  expect([read(), notified(), room.device.phone.sounds.length]).toEqual([[], [], 1]);
  // In the public chat, the conversation is marked as unread. Opening it leads to the new line.
  conversations.openPublicChat();
  expect(conversations.unreadCount()).toBe(1);
  conversations.open(peer('Sara', 8));
  await room.device.clock.advance(0);
  // Opening the conversation isn't sufficient, since the user still counts as reading older lines
  // and the new line isn't visible yet.
  expect([read(), conversations.unreadCount()]).toEqual([[], 1]);
  expect(model.room.scrollTarget).toBe(lines().at(-1)?.key);
  model.room.isReadingOlder = false;
  await room.device.clock.advance(0);
  expect([read(), conversations.unreadCount()]).toEqual([[70], 0]);
});

test('without auto-scroll a message counts as read when it becomes visible', async () => {
  // The settings outlive the test, so they are reset even if an expectation fails.
  onTestFinished(() => personalSettings.reset());
  personalSettings.autoScroll = false;
  conversations.open(peer('Sara', 8));
  await room.receive('DM_MSG', FROM_SARA);
  expect([conversations.unreadCount(), room.server.dataOf('DM_CONTROL').length]).toEqual([1, 1]);
  model.room.isReadingOlder = false;
  await room.device.clock.advance(0);
  expect(conversations.unreadCount()).toBe(0);
  expect(room.server.dataOf('DM_CONTROL').at(-1)).toMatchObject({ action: 'read', ids: [70] });
});

test('messages that were read offline are reported as read after the reconnect', async () => {
  await room.receive('DM_MSG', FROM_SARA);
  room.disconnect();
  conversations.open(peer('Sara', 8));
  await room.connect();
  await room.receive('DM_PULL_OK', { messages: [] });
  // Compares the complete list, so a report that was sent twice would fail the test.
  expect(room.server.dataOf('DM_CONTROL')).toEqual([
    { action: 'read', peerNameId: 8, roomNo: '7', ids: [70] },
  ]);
});

test('a notification is removed when its message is read or deleted', async () => {
  const { notifications } = room.device;
  await room.receive('DM_MSG', FROM_SARA);
  expect(notifications.tray).toEqual(['Sara']);
  conversations.open(peer('Sara', 8));
  await room.device.clock.advance(0);
  expect(notifications.tray).toEqual([]);
  model.isAppInForeground = false;
  await room.receive('DM_MSG', { ...FROM_SARA, id: 71 });
  expect(notifications.tray).toEqual(['Sara']);
  model.isAppInForeground = true;
  await room.device.clock.advance(0);
  expect(notifications.tray).toEqual([]);

  conversations.openPublicChat();
  await room.receive('DM_MSG', { ...FROM_SARA, id: 72 });
  // Imitates a sender who deletes a message for everybody.
  const takeBack = (dmId: number) =>
    room.receive('CHAT_CONTROL_EVENT', { action: 'delete_private', dmId });
  // The notification shows only the newest message.
  await takeBack(71);
  expect(notifications.tray).toEqual(['Sara']);
  await takeBack(72);
  expect(notifications.tray).toEqual([]);
});

test('each received message is reported as read only once, even over a new connection or on a new page', async () => {
  await room.beginStay();
  room.server.answers.DM_CONTROL = () => ['DM_CONTROL_OK'];
  conversations.open(peer('Sara', 8));
  // The user's own message lies in the same conversation, but its id 60 must not appear among the
  // reports.
  addPrivateMessage(peer('Sara', 8), { messageId: 60, delivery: { state: 'sent' } });
  await room.receive('DM_MSG', FROM_SARA);
  await room.connect();
  await room.receive('DM_MSG', { ...FROM_SARA, id: 71 });
  await room.device.clock.advance(300);
  room.endPage();
  await room.startPage();
  await room.connect();
  conversations.open(peer('Sara', 8));
  await room.receive('DM_MSG', { ...FROM_SARA, id: 72 });
  const reports = room.server.dataOf('DM_CONTROL').flatMap((data) => data?.ids ?? []);
  // Opening the conversation on the new page reports neither 70 nor 71 again, so the app must have
  // saved which messages were reported.
  expect(reports).toEqual([70, 71, 72]);
});

test('the list of conversations does not show deleted messages', async () => {
  const { conversations } = model.room;
  // Reads the rows of the model, where Sara's conversation is the second one, unlike in
  // `conversations.all`, where it comes first.
  const shown = () => [conversations.rows[1]?.preview, conversations.rows[1]?.isUnread];
  await room.receive('DM_MSG', { ...FROM_SARA, text: 'Hello' });
  await room.receive('DM_MSG', { ...FROM_SARA, id: 71, text: 'My secret' });
  expect(shown()).toEqual(['My secret', true]);
  await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_private', dmId: 71 });
  expect(shown()).toEqual(['Hello', true]);
  await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_private', dmId: FROM_SARA.id });
  // With no line left, the entry loses both its preview and its unread mark.
  expect(shown()).toEqual(['', false]);
});

// The three lines have the ids 1, 12 and 0 and the same text. A known id removes just that line,
// and 12 must not match 1. For the unknown id 3, text and sender decide, but only for the line
// without an id; markup and the case of the name don't matter. Ali wrote none of them, so nothing
// is deleted.
test.each([
  [{ dmId: 1 }, [12, 0]],
  [{ dmId: 3, messageHtml: 'Hi', senderNick: 'SARA' }, [1, 12]],
  [{ dmId: 3, messageHtml: 'Hi', senderNick: 'Ali' }, [1, 12, 0]],
])(
  'private messages are deleted by their id or text: after %j the remaining messages are %j',
  async (deletion, left) => {
    for (const messageId of [1, 12, 0]) addPrivateMessage('Sara', { messageId, body: '<b>Hi</b>' });
    await room.receive('CHAT_CONTROL_EVENT', { action: 'delete_private', ...deletion });
    expect(lines()).toMatchObject(left.map((messageId) => ({ messageId })));
  },
);
