/*
 * Lets members come and go through ROOM_EVENT and PRESENCE_STATE frames and looks at the CHAT_SEND
 * frames that follow. Both tests switch the welcome on in personalSettings and first deliver a
 * list with Nour alone, who is never greeted. Moving the clock then decides when waiting names go
 * out.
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
  // The settings are shared between tests, so without this reset one test's welcome text and style
  // would carry over to the next.
  personalSettings.reset();
  room = new TestRoom();
  await room.connect();
});

afterEach(() => room.disconnect());

test('the automatic welcome greets newcomers together, in at most one message a minute', async () => {
  const style = { textColor: '#C0392BFF', fontBold: true } as const;
  Object.assign(personalSettings, { autoWelcome: true, welcomeText: 'Welcome <3', ...style });
  let present = [NOUR];
  // A newcomer is announced by an event and then by the full list, which grows with each call.
  const comes = async (member: typeof SARA) => {
    await room.receive('ROOM_EVENT', { type: 'join', member });
    present = [...present, member];
    await room.receive('PRESENCE_STATE', { members: present });
  };
  const welcomes = () => room.server.dataOf('CHAT_SEND').map((data) => data?.text);
  await room.receive('PRESENCE_STATE', { members: present });
  // Sara enters while the user may not write. She is dropped rather than kept for later, so the
  // first welcome names only Omar.
  changeOwnMember({ textMuted: true });
  await comes(SARA);
  changeOwnMember({ textMuted: false });
  await comes(OMAR);
  for (const nickname of ['Dalia', 'Hana', 'Sami']) {
    // The growing list gives each newcomer an id of their own: 13, 14 and 15.
    await comes({ nameId: 10 + present.length, nickname });
  }
  // Hana leaves while her name is waiting, so the next welcome must skip her.
  present = present.filter(({ nickname }) => nickname !== 'Hana');
  await room.receive('PRESENCE_STATE', { members: present });
  // One second short of the pause that began with Omar's welcome, so the others are still waiting.
  await room.device.clock.advance(59_000);
  expect(welcomes()).toEqual(['Welcome <3 Omar']);
  expect(room.server.dataOf('CHAT_SEND')[0]?.extra).toMatchObject({
    style: { color: '#C0392B', bold: true },
  });
  await room.device.clock.advance(1000);
  expect(welcomes().slice(1)).toEqual(['Welcome <3 Dalia • Sami']);

  // Ten of the thirteen names are written out, and the remaining three become "+3".
  for (let guest = 1; guest <= 13; guest++) {
    await comes({ nameId: 100 + guest, nickname: `G${guest}` });
  }
  await room.device.clock.advance(60_000);
  expect(welcomes().slice(2)).toEqual([
    'Welcome <3 G1 • G2 • G3 • G4 • G5 • G6 • G7 • G8 • G9 • G10 +3',
  ]);
});

test('the automatic welcome greets a member once per visit, however often they lose the connection', async () => {
  Object.assign(personalSettings, { autoWelcome: true, welcomeText: 'Hello' });
  // Each connection brings a new id but the same nickname, so a returning guest can be recognised
  // only by name.
  const guest = (nameId: number) => ({ nameId: 1_900_000_000 + nameId, nickname: 'Mona' });
  const turn = async (type: string, member: typeof SARA, present: (typeof SARA)[]) => {
    await room.receive('ROOM_EVENT', { type, member });
    await room.receive('PRESENCE_STATE', { members: [NOUR, ...present] });
  };
  const welcomes = () => room.server.dataOf('CHAT_SEND').length;
  await room.receive('PRESENCE_STATE', { members: [NOUR] });
  await turn('join', guest(1), [guest(1)]);
  // Each absence lasts two minutes and counts as the same visit. More than a minute passes between
  // entries, so the pause between welcomes cannot be what keeps the count at one.
  for (const id of [2, 3, 4]) {
    await room.device.clock.advance(4 * 60_000);
    await turn('leave', guest(id - 1), []);
    await room.device.clock.advance(2 * 60_000);
    await turn('join', guest(id), [guest(id)]);
  }
  // The server still has the old connection in its list.
  await room.device.clock.advance(6 * 60_000);
  await turn('join', guest(5), [guest(4), guest(5)]);
  expect(welcomes()).toBe(1);

  await turn('leave', guest(5), []);
  // Five minutes away is long enough for the next entry to count as a new visit.
  await room.device.clock.advance(5 * 60_000);
  await turn('join', guest(6), [guest(6)]);
  expect(welcomes()).toBe(2);
});
