/*
 * Measures how often people can make the phone sound, by sending calls, private messages and
 * mentions to a simulated room and looking at the notifications that result. `reaches` sends a
 * single contact and reports whether it was heard, and `heardOf` repeats this with a new guest
 * each time. The tests share `room`, which is rebuilt before each of them, and `count`, which is
 * never reset, so that ids and guest names don't recur.
 */
import { beforeEach, expect, test } from 'vitest';
import { INSIDE } from '../../model/join_state';
import { model } from '../../model/model';
import type { JsonObject } from '../../text/lenient_json';
import { TestRoom } from '../testing';
import { markAsKnown, mayBeNamesake } from './alert_rate_limit';

const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 8, nickname: 'Sara' };
const FIVE_MINUTES = 5 * 60_000;

let room: TestRoom;
let count = 0;

async function open(): Promise<void> {
  model.room.joinState = INSIDE;
  model.isAppInForeground = false;
  await room.connect();
}

beforeEach(async () => {
  room = new TestRoom();
  await room.beginStay();
  await open();
});

/** Ways in which somebody can alert the user. */
const WAYS = {
  call: (from: JsonObject, callId: string) => ['CALL_RING', { callId, from, media: 'audio' }],
  message: (from: JsonObject, id: string) => ['DM_MSG', { id, from, to: NOUR, text: 'Hi' }],
  mention: (from: JsonObject, id: string) => ['CHAT_MSG', { id, from, text: 'Hi Nour' }],
} as const;
type Way = keyof typeof WAYS;

/** Contacts the user in this way, and returns whether the phone has made a sound. */
async function reaches(way: Way, from: JsonObject): Promise<boolean> {
  const { shown } = room.device.notifications;
  const { length } = shown;
  count += 1;
  await room.receive(...(WAYS[way](from, `${count}`) as [string, JsonObject]));
  // Ends the call that was just sent, so that none is left ringing when the next one arrives.
  // After a message or a mention, no call has this id.
  await room.receive('CALL_EVENT', { callId: `${count}`, type: 'cancelled' });
  await room.device.clock.advance(0);
  // Looks only at notifications added since the start of this contact. One that is shown silently
  // doesn't count as reaching the user.
  return shown.slice(length).some(({ sound }) => sound);
}

/**
 * Uses up a number of its own before `reaches` takes the next one: from a count of 0, the guest
 * gets the id 1,900,000,001 and their message the id 2.
 */
const newGuest = () => {
  count += 1;
  return { nameId: 1_900_000_000 + count, nickname: `Guest ${count}` };
};
async function heardOf(way: Way, guests: number): Promise<number> {
  let heard = 0;
  for (let guest = 0; guest < guests; guest++) if (await reaches(way, newGuest())) heard += 1;
  return heard;
}

test.each<[Way, number]>([
  ['call', 3],
  ['message', 10],
  ['mention', 10],
])(
  'by %s, strangers can alert the user only %i times, even under new names',
  async (way, times) => {
    markAsKnown(SARA);
    expect([await heardOf(way, 12), await reaches(way, SARA)]).toEqual([times, true]);
    // An alert counts only while it is less than five minutes old, so at exactly five minutes the
    // whole limit is available again.
    await room.device.clock.advance(FIVE_MINUTES);
    expect(await heardOf(way, 12)).toBe(times);

    // The alert counts are lost with the page, but not the people whom the user knows.
    room.endPage();
    await room.startPage();
    await open();
    expect([await heardOf(way, 12), await reaches(way, SARA)]).toEqual([times, true]);
  },
);

test.each(Object.keys(WAYS) as Way[])(
  'with a %s, registered members can still alert the user after too many guests have done so',
  async (way) => {
    await heardOf(way, 12);
    // Nobody has marked Sara as known here. Her registered id alone keeps her out of the group in
    // which strangers share a limit.
    expect(await reaches(way, SARA)).toBe(true);
  },
);

test('a guest who uses a known name may be an impostor until the user accepts them', () => {
  const [huda, other] = [1, 2].map((id) => ({ nameId: 1_900_000_000 + id, nickname: 'Huda' }));
  expect(mayBeNamesake(huda!)).toBe(false);
  markAsKnown(huda!);
  markAsKnown(SARA);
  const owner = { ...huda!, nameId: 9 };
  const all = [huda!, other!, owner, SARA, { ...SARA, nameId: 9 }];
  // The second Huda and the registered owner have the known name but other ids. The second Sara
  // isn't suspected, because marking a registered member as known doesn't store their nickname.
  expect(all.map(mayBeNamesake)).toEqual([false, true, true, false, false]);
  for (const one of all) markAsKnown(one);
  expect(all.some(mayBeNamesake)).toBe(false);
});

test('each kind of alert has its own limit for strangers', async () => {
  for (const way of ['call', 'mention', 'message'] as const) {
    expect(await heardOf(way, 3)).toBe(3);
  }
  // The loop has used up the three calls but only three of ten mentions, so exactly seven more
  // mentions are heard. Messages are then still at three, which is why one more gets through
  // below.
  expect([await heardOf('call', 1), await heardOf('mention', 7)]).toEqual([0, 7]);
  expect([await heardOf('mention', 1), await heardOf('message', 1)]).toEqual([0, 1]);
});

test('a stranger who has alerted the user once can continue to do so, whatever other strangers send', async () => {
  const first = newGuest();
  expect(await reaches('message', first)).toBe(true);
  // The first stranger holds one of the ten places, which leaves nine for these eleven guests.
  expect(await heardOf('message', 11)).toBe(9);
  expect(await reaches('message', first)).toBe(true);
  // A stranger who was over the limit doesn't trigger an alert by writing again, either.
  const late = newGuest();
  expect([await reaches('message', late), await reaches('message', late)]).toEqual([false, false]);
});
