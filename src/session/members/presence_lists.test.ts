/*
 * Sends member lists and join or leave events to a simulated room, and checks how they change the
 * members, the chat lines, the entrance effects and the user's own rights. A list decides who is
 * present. An event only announces a change, which gets its chat line once a list confirms it or a
 * sentence from the server reports it. Hence many tests call `event` first and `list` second,
 * while a list alone changes the members without a chat line. Time limits are reached by moving
 * the clock of the test device. The last tests count the requests for new lists that events cause.
 */
import { autorun } from 'mobx';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { model } from '../../model/model';
import type { JsonObject } from '../../text/lenient_json';
import { readPerson } from '../member_reader';
import { TestRoom } from '../testing';
import { markAsKnown } from './alert_rate_limit';
import { shownEntrance } from './entrances';
import { newcomers } from './presence_lists';

/**
 * Nour is the user of the device, so her entry follows special rules in several tests. Ids from
 * 1_900_000_001 stand for guests.
 */
const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 6, nickname: 'Sara' };
const OMAR = { nameId: 7, nickname: 'Omar' };

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

afterEach(() => room.disconnect());

const names = () => model.room.members.all.map((member) => member.nickname);
/**
 * The header holds fields beside the members, such as `seq`, which orders lists and events among
 * each other.
 */
const list = (members: readonly JsonObject[], header: JsonObject = {}) =>
  room.receive('PRESENCE_STATE', { members, ...header });
const event = (type: string, member: JsonObject, header: JsonObject = {}) =>
  room.receive('ROOM_EVENT', { type, member, ...header });

test('members who are in the first member list are not announced as arrivals', async () => {
  await event('join', SARA);
  await list([NOUR, SARA]);
  // Omar appears without a join event, so he is added but gets no chat line either.
  await list([NOUR, SARA, OMAR]);
  expect(names()).toEqual(['Nour', 'Sara', 'Omar']);
  expect(room.texts).toEqual([]);
});

test('observers of the member list are notified once when a new list arrives', async () => {
  const drawn: number[] = [];
  // `autorun` runs once immediately, which accounts for the 0. Two members arriving in one list
  // must then cause a single run with 2, not one run with 1 and another with 2.
  const stop = autorun(() => drawn.push(model.room.members.size));
  await list([NOUR, SARA]);
  await room.device.clock.advance(60);
  stop();
  expect(drawn).toEqual([0, 2]);
});

test('a user with full authority keeps all rights if a member list leaves out the authority', async () => {
  await room.receive('ROOM_AUTHORITY', { authority: { rank: 10, sla7yat: '1010' } });
  // This list has no authority, so its shorter `sla7yat` must not reduce the user's rights.
  await list([{ ...NOUR, sla7yat: '00' }]);
  await room.receive('PROFILE_UPDATED', { member: { ...NOUR, sla7yat: '1010' } });
  // With rank 10, the four given digits are followed by ones up to a length of 16. With rank 3, as
  // in the next list, they are followed by zeros.
  expect(model.room.ownRights).toBe('1010111111111111');
  await list([{ ...NOUR, legacyAuthority: { rank: 3 }, sla7yat: '1010' }]);
  expect(model.room.ownRights).toBe('1010000000000000');
});

test('repeated arrivals are announced each time, even after the clock was set back', async () => {
  await list([NOUR]);
  for (const texts of [1, 2]) {
    await event('join', SARA);
    await list([NOUR, SARA]);
    expect(room.texts.filter((text) => text === 'Sara: arrival')).toHaveLength(texts);
    await room.device.clock.advance(1000);
    const { sounds } = room.device.phone;
    // Remembers the number of sounds so far, so that the next check sees only those caused by the
    // change of the microphone holder.
    const heard = sounds.length;
    await room.receive('MIC_STATE', { holders: [NOUR] });
    expect(sounds.slice(heard)).toMatchObject([{ asset: 'waves/add.wav' }]);
    await room.receive('MIC_STATE', { holders: [] });
    await event('leave', SARA);
    await list([NOUR]);
    // Sets the clock back by an hour. Times remembered in the first round are now in the future,
    // and must not make the second arrival look like a repetition.
    room.device.clock.spend(-3_600_000);
  }
});

test('an arrival or departure is announced once both an event and a member list have reported it', async () => {
  await list([NOUR, SARA]);
  // The event alone does not add Omar. Its effect has to be kept until the list arrives, because
  // the list doesn't contain it.
  await event('join', { ...OMAR, entryFx: 'fire' });
  expect(names()).toEqual(['Nour', 'Sara']);
  await list([NOUR, SARA, OMAR]);
  expect(room.texts).toEqual(['Omar: arrival']);
  expect(model.room.members.find(7)).toMatchObject({
    recentlyJoined: true,
    entranceEffect: 'fire',
  });

  await event('leave', SARA);
  await list([NOUR, OMAR]);
  expect(names()).toEqual(['Nour', 'Omar']);
  expect(room.texts[1]).toBe('Sara: departure');

  // The mark of a recent arrival expires by itself, without another message from the server.
  await room.device.clock.advance(5200);
  expect(model.room.members.find(7)).toMatchObject({ recentlyJoined: false });
});

test('members from before a lost connection are not announced again, even guests with new ids', async () => {
  const [mona, cy] = [{ nickname: 'Mona' }, { nickname: 'Cy' }];
  // After the reconnect the ids are shifted: Mona gets the id that Cy had, and Cy is first listed
  // under Mona's old one. Comparing ids alone would confuse the two guests.
  const [one, two, three] = [1_900_000_001, 1_900_000_002, 1_900_000_003];
  await list([NOUR, SARA, { ...mona, nameId: one }, { ...cy, nameId: two }]);
  await room.connect();
  // The server assigns new ids to its guests, and still lists the old connection of one of them.
  await list([NOUR, { ...cy, nameId: one }]);
  // One minute after the reconnect, people still count as returning. A later test shows that five
  // minutes are too long.
  await room.device.clock.advance(60_000);
  await event('join', { ...SARA, entryFxUrl: 'fire.gif' });
  await event('join', { ...mona, nameId: two });
  await event('leave', { ...cy, nameId: one });
  await event('join', { ...cy, nameId: three });
  await event('join', OMAR);
  const back = [NOUR, SARA, { ...mona, nameId: two }, { ...cy, nameId: three }];
  await list([...back, OMAR]);
  expect(room.texts).toEqual(['Omar: arrival']);
  expect(shownEntrance()).toBeNull();
  expect(model.room.members.find(6)).toMatchObject({ recentlyJoined: false });

  // Sara's return has used up the exception for the reconnect, so her next departure and arrival
  // are announced as usual.
  await event('leave', SARA);
  await list([NOUR]);
  await event('join', SARA);
  await list([NOUR, SARA]);
  expect(room.texts.slice(1)).toEqual(['Sara: departure', 'Sara: arrival']);
});

test('when a crowd comes and goes, arrivals and departures are merged into a few chat lines', async () => {
  const crowd = Array.from({ length: 14 }, (_, i) => ({ nameId: 100 + i, nickname: `Guest ${i}` }));
  await list([NOUR]);
  for (const guest of crowd) await event('join', guest);
  await list([NOUR, ...crowd]);
  for (const guest of crowd) await event('leave', guest);
  await list([NOUR]);
  const lines = () => model.room.publicLines.rows;
  // Ten lines for arrivals and ten for departures. Guests 0 to 8 have their own lines, and the
  // tenth line covers guests 9 to 13: one actor and 4 others.
  expect(lines()).toHaveLength(20);
  expect([lines()[9], lines()[19]]).toMatchObject([
    { kind: 'arrival', actor: 'Guest 13', others: 4 },
    { kind: 'departure', actor: 'Guest 13', others: 4 },
  ]);

  // Guests who enter now are counted at the end of the chat, including those who return.
  const [first, last] = [crowd[0]!, crowd[13]!];
  // Guest 0 had a separate line before, and now joins the merged one, which moves below the
  // departures. That raises `others` from 4 to 5. Guest 13 is already counted there, so the number
  // stays at 5 when he returns.
  await event('join', first);
  await list([NOUR, first]);
  await event('join', last);
  await list([NOUR, first, last]);
  expect(lines()).toHaveLength(20);
  expect(lines().slice(-2)).toMatchObject([
    { kind: 'departure', actor: 'Guest 13', others: 4 },
    { kind: 'arrival', actor: 'Guest 13', others: 5 },
  ]);
});

test('in a crowd, staff and people whom the user knows get separate lines, but not others with the same names', async () => {
  const ann = { nameId: 50, nickname: 'Ann', rank: 2 };
  const cy = { nickname: 'Cy', nameId: 1_900_000_001 };
  const namesake = { ...cy, nameId: 1_900_000_002 };
  const crowd = Array.from({ length: 12 }, (_, i) => ({ nameId: 100 + i, nickname: `Guest ${i}` }));
  await list([NOUR, cy]);
  // Only the first Cy is known to the user. The one who arrives later has the same name but
  // another guest id, so he is treated as a stranger.
  for (const friend of [SARA, cy]) markAsKnown(readPerson(friend));
  const present: JsonObject[] = [NOUR];
  for (const member of [...crowd, ann, SARA, namesake]) {
    present.push(member);
    await event('join', member);
    await list(present);
  }
  // The first nine guests fill rows 0 to 8. Guests 9 to 11 and the second Cy share the merged
  // line, hence 3 others. It comes last because Cy was added to it after Ann and Sara had arrived.
  expect(model.room.publicLines.rows.slice(9)).toMatchObject([
    { kind: 'arrival', actor: 'Ann', others: 0 },
    { kind: 'arrival', actor: 'Sara', others: 0 },
    { kind: 'arrival', actor: 'Cy', others: 3 },
  ]);
});

test('a moderator in a crowd gets a separate line, even if their arrival is announced before the member list', async () => {
  const present: JsonObject[] = [NOUR];
  await list(present);
  const come = async (member: JsonObject) => {
    present.push(member);
    await event('join', member);
    // The sentence says that the person has joined the room, but contains only the name. Since no
    // list has the person yet, the rank has to come from the join event before it.
    await room.receive('CHAT_MSG', { kind: 'system', text: `${member.nickname} انضم للغرفة` });
    await list(present);
  };
  for (let i = 0; i < 12; i++) await come({ nameId: 100 + i, nickname: `Guest ${i}` });
  await come({ ...SARA, rank: 2 });
  await come(OMAR);
  expect(model.room.publicLines.rows.slice(-2)).toMatchObject([
    { kind: 'arrival', actor: 'Sara', others: 0 },
    { kind: 'arrival', actor: 'Omar', others: 3 },
  ]);
});

// A moderator's lines form a group of their own, while a guest shares the group of all arrivals.
// The number of lines has to stay small in both cases.
test.each([
  ['a moderator', { ...SARA, rank: 2 }],
  ['a guest', { ...SARA, nameId: 1_900_000_001 }],
])('%s who comes and goes every second gets only a few chat lines', async (_, sara) => {
  await list([NOUR]);
  for (let i = 0; i < 20; i++) {
    await event('join', sara);
    await list([NOUR, sara]);
    await event('leave', sara);
    await list([NOUR]);
    await room.device.clock.advance(1000);
  }
  await event('join', sara);
  await list([NOUR, sara]);
  // The 20 rounds and the final arrival are 41 reported changes, of which six lines remain. The
  // last one must still say that Sara is present.
  expect(room.texts).toHaveLength(6);
  expect(room.texts.at(-1)).toBe('Sara: arrival');
});

// The names differ in case, HTML tags or the space before a smile, yet have to be recognized as
// the same person.
test.each([
  ['Sara', 'Sara'],
  ['Sara', '<b>SARA</b>'],
  ['<font color="red">Sara</font>', 'Sara'],
  ['Sara :7.', 'Sara:7.'],
  ['Sara:7.', 'Sara:7.'],
])(
  "an arrival gets only one line if the member list contains the name %j and the server's sentence %j",
  async (nickname, written) => {
    const say = (sentence: string) =>
      room.receive('CHAT_MSG', { kind: 'system', text: `${written} ${sentence}` });
    await list([NOUR]);
    await event('join', { ...SARA, nickname });
    await say('انضم للغرفة');
    // 11 seconds is near both limits: the list still confirms the event, and the line from the
    // sentence is less than 15 seconds old, so no second one is added.
    await room.device.clock.advance(11_000);
    await list([NOUR, { ...SARA, nickname }]);
    await event('leave', { ...SARA, nickname });
    await list([NOUR]);
    await room.device.clock.advance(11_000);
    // For the departure the order is reversed: the list has already added the line, and the
    // server's sentence follows 11 seconds later.
    await say('غادر الغرفة');
    expect(model.room.publicLines.rows).toMatchObject([{ kind: 'arrival' }, { kind: 'departure' }]);
  },
);

test('the arrival of a member is announced even if another name looks the same because of its HTML', async () => {
  // The tags are part of this guest's name. Because they are escaped before the names are
  // compared, the key contains them and differs from the one for "Sara".
  const twin = { nameId: 1_900_000_001, nickname: '<b>Sara</b>' };
  await list([NOUR]);
  await event('join', twin);
  await list([NOUR, twin]);
  await event('join', SARA);
  await list([NOUR, twin, SARA]);
  expect(room.texts).toEqual(['<b>Sara</b>: arrival', 'Sara: arrival']);
});

test('the last chat line about a member is correct, however fast the member comes and goes', async () => {
  await list([NOUR]);
  // The clock stands still here, so the second arrival falls within the 15 seconds for
  // repetitions. It gets a line only because the departure in between made the room forget the
  // first arrival.
  for (const [type, members] of [
    ['join', [NOUR, SARA]],
    ['leave', [NOUR]],
    ['join', [NOUR, SARA]],
  ] as const) {
    await event(type, SARA);
    await list(members);
  }
  expect(room.texts).toEqual(['Sara: arrival', 'Sara: departure', 'Sara: arrival']);
});

test('a member who keeps leaving and returning triggers an entrance effect only if it is another one', async () => {
  const fire = { entryFxUrl: 'fire.gif' };
  const crown = { entryFxId: '7', entryFxUrl: 'crown.gif' };
  // A visit lasts 10 seconds, so a pause of 10 seconds means 20 seconds between two arrivals.
  // Visits without a third value expect no entrance effect.
  const visits: readonly [pauseMs: number, effect: JsonObject, shown?: string][] = [
    [0, fire, 'fire.gif'],
    [10_000, fire],
    [10_000, fire],
    [5 * 60_000, fire, 'fire.gif'],
    [10_000, crown, 'crown.gif'],
    [10_000, { profile: { effect_url: 'crown.gif' } }],
    [10_000, {}],
    [10_000, fire, 'fire.gif'],
    [10_000, { ...crown, entryFxUrl: 'queen.gif' }, 'queen.gif'],
    // Only three other effects are shown within five minutes.
    [10_000, crown],
    [5 * 60_000, {}],
    [10_000, crown, 'crown.gif'],
  ];
  const greeted: string[] = [];
  newcomers.listen((nickname) => greeted.push(nickname));
  await list([NOUR]);
  for (const [visit, [pauseMs, effect, shown]] of visits.entries()) {
    await room.device.clock.advance(pauseMs);
    await event('join', { ...SARA, ...effect });
    await list([NOUR, { ...SARA, ...effect }]);
    // Without an entrance, `shownEntrance()` is null and the expression becomes undefined, which
    // matches a missing `shown`.
    expect(shownEntrance()?.address, `visit ${visit}`).toBe(shown);
    await room.device.clock.advance(10_000);
    await event('leave', SARA);
    await list([NOUR]);
  }
  // Twelve visits give three greetings, as many as there are visits that are the first or follow a
  // five-minute pause: 0, 3 and 10.
  expect(greeted).toEqual(['Sara', 'Sara', 'Sara']);
});

test("a member who returns minutes after the user's reconnect is announced as an arrival", async () => {
  await list([NOUR, SARA]);
  await room.connect();
  await list([NOUR]);
  await room.device.clock.advance(5 * 60_000);
  await event('join', SARA);
  await list([NOUR, SARA]);
  expect(room.texts).toEqual(['Sara: arrival']);
});

test('an arrival is not announced if a member list confirms it too late', async () => {
  await list([NOUR]);
  await event('join', SARA);
  // Just over 12 seconds. The late list still adds Sara, but without a chat line.
  await room.device.clock.advance(12_001);
  await list([NOUR, SARA]);
  expect(names()).toEqual(['Nour', 'Sara']);
  expect(room.texts).toEqual([]);
});

test('outdated member lists and events are ignored', async () => {
  await list([NOUR, SARA], { seq: 7 });
  await list([NOUR, OMAR], { seq: 5 });
  // Number 6 is older than the list with number 7. If this event were remembered, list 8 would
  // confirm it and Omar's arrival would be announced.
  await event('join', OMAR, { seq: 6 });
  expect(names()).toEqual(['Nour', 'Sara']);
  await list([NOUR, OMAR], { seq: 8 });
  expect(names()).toEqual(['Nour', 'Omar']);
  expect(room.texts).toEqual([]);
});

test('a member list that leaves out the user does not remove them', async () => {
  await list([{ ...NOUR, icon: '9' }, SARA]);
  // Two lists in a row lack the user. Her entry survives both with its icon, while Sara is removed
  // as soon as a list leaves her out.
  await list([SARA]);
  await list([OMAR]);
  expect(names()).toEqual(['Nour', 'Omar']);
  expect(model.room.members.find(5)).toMatchObject({ avatarIcon: '9' });
});

test("each nickname is listed only once, and the user's own entry takes precedence", async () => {
  // Case and outer spaces don't count. Of the two Saras the later entry with id 8 stays, but the
  // later "NOUR" cannot replace the user's own entry with id 5.
  await list([NOUR, SARA, { nameId: 8, nickname: ' sARA ' }, { nameId: 9, nickname: 'NOUR' }]);
  expect(model.room.members.all.map((member) => member.nameId)).toEqual([5, 8]);
});

test('invalid entries in a member list are ignored', async () => {
  // In turn: an id of 0, a blank nickname, and something that isn't an object. None of them may
  // prevent Nour from being added.
  await list([NOUR, { nameId: 0, nickname: 'A' }, { nameId: 4, nickname: ' ' }, 'x' as never]);
  expect(names()).toEqual(['Nour']);
});

test('the user keeps their rank if a list leaves it out, while other members lose their name color', async () => {
  await room.receive('ROOM_STATE', {
    selfAuthority: { rank: 8, colorTp: '3' },
    members: [NOUR, { ...SARA, colorTp: '2' }],
  });
  // For Sara, a missing field means the default, so her color goes from 2 back to 0. The user's
  // rank and color came from `selfAuthority` and are kept.
  await list([NOUR, SARA]);
  const { members } = model.room;
  expect(members.find(5)).toMatchObject({ rank: 8, nameColorType: '3' });
  expect(members.find(6)).toMatchObject({ rank: 0, nameColorType: '0' });
  expect(model.room.ownRank).toBe(8);
});

test('a profile update changes only the fields that it contains', async () => {
  await list([NOUR, { ...SARA, colorTp: '2', icon: '4' }]);
  // Unlike a member list, an update without a color or icon leaves the old values in place.
  await room.receive('PROFILE_UPDATED', { profile: { nameId: 6, imageUrl: 'x.png' } });
  await room.receive('PROFILE_UPDATED', { profile: { nameId: 5, state: 'Away' } });
  expect(model.room.members.find(6)).toMatchObject({
    avatarUrl: 'x.png',
    nameColorType: '2',
    avatarIcon: '4',
  });
  expect(model.room.members.find(5)?.statusText).toBe('Away');
});

test.each([
  [
    { state: '3', stateCode: '0' },
    { statusIcon: 3, statusText: '' },
  ],
  [{ status: 2 }, { statusIcon: 2, statusText: '' }],
  [
    { tx_state: '0', ic_state: '4' },
    { statusIcon: 4, statusText: '' },
  ],
  [
    { state: 'Away', stateCode: '5' },
    { statusIcon: 5, statusText: 'Away' },
  ],
])("a member's status can be in several fields: %j results in %j", async (fields, shown) => {
  await list([NOUR, SARA]);
  // Gives Sara a status beforehand, which the fields in the next list have to replace.
  await room.receive('ROOM_SELF_STATE_EVENT', { nameId: 6, action: 'state', value: '3' });
  await list([NOUR, { ...SARA, ...fields }]);
  expect(model.room.members.find(6)).toMatchObject(shown);
});

test('profile fields are also read from outside the profile object', async () => {
  await list([{ ...SARA, rank: 2, icon: '4' }]);
  // The outer `type` must not be read as a rank: Sara's rank stays 2 in both updates.
  const update = (data: JsonObject) =>
    room.receive('PROFILE_UPDATED', { nameId: 6, type: '9', ...data });
  await update({ icon: '1', storyCount: 3 });
  expect(model.room.members.find(6)).toMatchObject({ rank: 2, avatarIcon: '1', storyCount: 3 });
  // The profile object takes precedence, so the icon is 2 and not 5. The story count is missing
  // there and comes from outside, as does the id, which is null in the profile. The outer `status`
  // must not become Sara's status text.
  await update({
    icon: '5',
    storyCount: 4,
    status: 'saved',
    profile: { nameId: null, icon: '2' },
  });
  const expected = { rank: 2, avatarIcon: '2', storyCount: 4, statusText: '' };
  expect(model.room.members.find(6)).toMatchObject(expected);
});

test.each([
  ['PRESENCE_STATE', 'presenceHash'],
  ['ROOM_STATE', 'stateHash'],
])(
  'the member list in %s is skipped only if it has the same hash as the last list',
  async (op, key) => {
    const receiveMembers = (hash: string, members: readonly JsonObject[]) =>
      room.receive(op, { [key]: hash, members });
    await receiveMembers('a', [NOUR]);
    await receiveMembers('b', [NOUR, SARA]);
    // Omar is ignored because the hash is unchanged, which shows that the list isn't even read.
    await receiveMembers('b', [NOUR, SARA, OMAR]);
    expect(names()).toEqual(['Nour', 'Sara']);
    // Hash "a" was used before, but not by the last list, so this list is applied.
    await receiveMembers('a', [NOUR]);
    expect(names()).toEqual(['Nour']);
    // A list without a hash changes the members, so the hash before it no longer describes them.
    // Otherwise the next list with "a" would be skipped and Omar would stay.
    await room.receive('PRESENCE_STATE', { members: [NOUR, OMAR] });
    await receiveMembers('a', [NOUR]);
    expect(names()).toEqual(['Nour']);
  },
);

test('arrivals cause new requests for the member list, but only one request at a time', async () => {
  await list([NOUR]);
  await room.device.clock.advance(60);
  const asked = () => room.server.dataOf('PRESENCE_GET').length;
  await event('join', SARA);
  await event('join', OMAR);
  expect(asked()).toBe(1);
  // Set only after the first request was sent, so that one stays unanswered and blocks the next
  // until it times out after 10 seconds.
  room.server.answers.PRESENCE_GET = () => ['PRESENCE_STATE', { members: [NOUR, SARA, OMAR] }];
  await room.device.clock.advance(9999);
  expect(asked()).toBe(1);
  // The unanswered request times out, and the newest of those that waited is sent.
  await room.device.clock.advance(1);
  await room.device.clock.advance(0);
  expect(asked()).toBe(2);
  expect(names()).toEqual(['Nour', 'Sara', 'Omar']);
});

// The 80 arrivals take 3.2 seconds at the shorter interval and 15.2 seconds at the longer one.
test.each([40, 190])(
  'if 80 people return, one every %i ms, the member list is requested only a few times',
  async (pause) => {
    const present: JsonObject[] = [NOUR];
    const { server, device } = room;
    // Copies the array at the time of the answer, since `present` keeps growing while people
    // arrive.
    server.answers.PRESENCE_GET = () => ['PRESENCE_STATE', { members: [...present] }];
    await list(present);
    for (let i = 0; i < 80; i++) {
      const member = { nameId: 100 + i, nickname: `m${i}` };
      present.push(member);
      await event('join', member);
      await device.clock.advance(pause);
    }
    // Leaves time for the last requests, so that the people who came at the end are listed too.
    await device.clock.advance(10_000);
    expect(names()).toHaveLength(81);
    expect(server.dataOf('PRESENCE_GET').length).toBeLessThan(16);
  },
);

test('in a large room there is a longer pause between requests for the member list', async () => {
  const crowd = Array.from({ length: 1000 }, (_, i) => ({ nameId: 100 + i, nickname: `m${i}` }));
  const asked = () => room.server.dataOf('PRESENCE_GET').length;
  room.server.answers.PRESENCE_GET = () => ['PRESENCE_STATE', { members: [NOUR, ...crowd, SARA] }];
  await list([NOUR, ...crowd]);
  await event('join', SARA);
  await room.device.clock.advance(2000);
  // This list lacks Sara, so her arrival remains unconfirmed and a request is still needed. The
  // pause starts again here.
  await list([NOUR, ...crowd]);
  await room.device.clock.advance(4900);
  // 6.9 seconds after the join event, but only 4.9 seconds after the last list, nothing has been
  // requested. The request follows within the next 200 ms.
  expect(asked()).toBe(0);
  await room.device.clock.advance(200);
  expect(asked()).toBe(1);
  expect(room.texts).toEqual(['Sara: arrival']);
  await room.device.clock.advance(10_000);
  // The answer contained Sara, so nobody is waiting to be confirmed and no further request is
  // sent.
  expect(asked()).toBe(1);
});
