/*
 * Tests the automatic welcome by letting members come and go through server events and reading
 * which chat messages the client sends in response. An arrival is a `ROOM_EVENT` followed by a
 * `PRESENCE_STATE` with the complete new member list. The settings are shared between tests, so
 * they are reset before each one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { personalSettings } from '../../settings/personal_settings';
import { changeOwnMember } from '../own_member';
import { TestRoom } from '../testing';

const NOUR = { nameId: 5, nickname: 'Nour' };
const SARA = { nameId: 8, nickname: 'Sara' };
const OMAR = { nameId: 9, nickname: 'Omar' };

let room: TestRoom;

beforeEach(async () => {
  personalSettings.reset();
  room = new TestRoom();
  await room.connect();
});

afterEach(() => room.disconnect());

test('the own welcome greets who comes in, once a minute, and only from who may write', async () => {
  Object.assign(personalSettings, { autoWelcome: true, welcomeText: 'Welcome <3' });
  const present = [NOUR];
  const comes = async (member: typeof SARA) => {
    await room.receive('ROOM_EVENT', { type: 'join', member });
    present.push(member);
    await room.receive('PRESENCE_STATE', { members: present });
  };
  await room.receive('PRESENCE_STATE', { members: present });
  changeOwnMember({ textMuted: true });
  // Sara comes in while the user is muted. The check for this comes before the one-minute pause is
  // started, so Omar can still be welcomed right afterwards, whereas Dalia falls within his
  // minute.
  await comes(SARA);
  changeOwnMember({ textMuted: false });
  await comes(OMAR);
  await comes({ nameId: 10, nickname: 'Dalia' });
  expect(room.server.dataOf('CHAT_SEND')).toMatchObject([{ text: 'Welcome &lt;3 Omar' }]);
});

test('the own welcome greets once a visit, however often a connection is lost', async () => {
  Object.assign(personalSettings, { autoWelcome: true, welcomeText: 'Hello' });
  const guest = (nameId: number) => ({ nameId: 1_900_000_000 + nameId, nickname: 'Mona' });
  const turn = async (type: string, member: typeof SARA, present: (typeof SARA)[]) => {
    await room.receive('ROOM_EVENT', { type, member });
    await room.receive('PRESENCE_STATE', { members: [NOUR, ...present] });
  };
  const welcomes = () => room.server.dataOf('CHAT_SEND').length;
  await room.receive('PRESENCE_STATE', { members: [NOUR] });
  await turn('join', guest(1), [guest(1)]);
  // Each round is an absence of two minutes under a new id but the same name. The absences add up
  // to six minutes, yet none is long enough to start a new visit. The one-minute pause has long
  // passed each time, so it can't be what prevents another welcome.
  for (const id of [2, 3, 4]) {
    await room.device.clock.advance(4 * 60_000);
    await turn('leave', guest(id - 1), []);
    await room.device.clock.advance(2 * 60_000);
    await turn('join', guest(id), [guest(id)]);
  }
  // The server still held the old connection.
  await room.device.clock.advance(6 * 60_000);
  await turn('join', guest(5), [guest(4), guest(5)]);
  expect(welcomes()).toBe(1);

  await turn('leave', guest(5), []);
  // An absence of five minutes, unlike those of two, ends the visit.
  await room.device.clock.advance(5 * 60_000);
  await turn('join', guest(6), [guest(6)]);
  expect(welcomes()).toBe(2);
});
