/*
 * Tests which entrance effect is showing and for how long, both through server events and by
 * calling `showEntrance` directly. Time is simulated, so the tests can stop right at the moment
 * when an effect ends.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { model } from '../../model/model';
import { TestRoom } from '../testing';
import { showEntrance, shownEntrance } from './entrances';

let room: TestRoom;

beforeEach(async () => {
  room = new TestRoom();
  await room.connect();
});

afterEach(() => room.disconnect());

const seen = () => shownEntrance()?.nickname;

test('an entrance effect is shown for the duration that it specifies, within limits', async () => {
  const nour = { nameId: 5, nickname: 'Nour' };
  const sara = { nameId: 6, nickname: 'Sara', entry_fx_url: '/crown.svg', entryFxTitle: 'Queen' };
  await room.receive('PRESENCE_STATE', { members: [nour] });
  await room.receive('ROOM_EVENT', { type: 'join', member: { nameId: 6, nickname: 'Sara' } });
  // The join event names no effect. It becomes known only with this member list, which therefore
  // has to trigger it.
  await room.receive('PRESENCE_STATE', { members: [nour, sara] });
  expect(shownEntrance()).toMatchObject({ nickname: 'Sara', title: 'Queen', durationMs: 4200 });
  // The default of 4200 ms plus 380 ms for fading out.
  await room.device.clock.advance(4580);
  expect(seen()).toBeUndefined();

  // Too short a duration is raised to the minimum, too long a one is cut to the maximum, and text
  // that isn't a number gives the default.
  for (const [givenDuration, durationMs] of [
    [500, 1200],
    ['60000', 10_000],
    ['long', 4200],
  ]) {
    showEntrance('Omar', { effectUrl: '/crown.svg', duration_ms: givenDuration });
    expect(shownEntrance()?.durationMs, String(givenDuration)).toBe(durationMs);
  }
  showEntrance('Omar', { profile: { entryFxUrl: '/crown.svg', entryFxTitle: 'King' } });
  expect(shownEntrance()?.title).toBe('King');
  // An effect belongs to the room object in which it began, so it disappears with the room,
  // without waiting for its timer.
  model.resetRoom();
  expect(seen()).toBeUndefined();
  showEntrance('Omar', { entryFxId: 'crown' });
  expect(seen()).toBeUndefined();
});

test('the end of an older entrance effect does not hide a newer one', async () => {
  showEntrance('Sara', { effectUrl: '/crown.svg' });
  await room.device.clock.advance(1000);
  showEntrance('Omar', { effectUrl: '/crown.svg' });
  // Now at 5579 ms, Sara's timer has already fired at 4580 ms and must have left Omar's effect
  // alone. His own ends at 1000 + 4580 = 5580 ms.
  await room.device.clock.advance(4579);
  expect(seen()).toBe('Omar');
  await room.device.clock.advance(1);
  expect(seen()).toBeUndefined();
});
