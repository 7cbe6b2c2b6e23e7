import { beforeEach, expect, test } from 'vitest';
import { UNKNOWN_LOOK } from '../../../../model/look';
import { model } from '../../../../model/model';
import { followPeers } from '../../../../session/chat/conversation_peers';
import { peer, write } from '../../../../session/chat/testing';
import { addMember, TestRoom } from '../../../../session/testing';
import { publicMessage } from '../../../../text/testing';
import { senderLook } from './sender_look';

const GUEST = 1_900_000_001;
const OTHER_GUEST = 1_900_000_002;
const LOOK = { avatarIcon: '9', avatarUrl: 'new.png', rank: 4, nameColorType: '3', tier: 2 };
const WITHOUT_RANK = { ...LOOK, rank: 0, nameColorType: '0' };
const LOOK_WHEN_SENT = { ...UNKNOWN_LOOK, avatarIcon: '4', avatarUrl: 'old.png' };

let room: TestRoom;

beforeEach(() => {
  room = new TestRoom();
});

test.each([
  ['who is not known', 8, () => {}, LOOK_WHEN_SENT],
  ['who is here', 8, () => addMember(8, 'SARA ', LOOK), LOOK],
  ['who has another name by now', 8, () => addMember(8, 'Sara Ali', LOOK), LOOK],
  ['whose id the server did not tell', 0, () => addMember(8, 'Sara', LOOK), LOOK],
  [
    'a guest whose name another one has',
    GUEST,
    () => addMember(OTHER_GUEST, 'Sara', LOOK),
    LOOK_WHEN_SENT,
  ],
  ['a guest whose id another one has', GUEST, () => addMember(GUEST, 'Omar', LOOK), LOOK_WHEN_SENT],
  ['whose name a guest has', 8, () => addMember(GUEST, 'Sara', LOOK), LOOK_WHEN_SENT],
  [
    'a guest whose name a registered one has',
    GUEST,
    () => addMember(8, 'Sara', LOOK),
    LOOK_WHEN_SENT,
  ],
  [
    'who has left, as they were last',
    8,
    () => {
      const sara = addMember(8, 'Sara', { ...LOOK, avatarUrl: 'older.png' });
      model.room.members.change(sara, { avatarUrl: 'new.png' });
      model.room.members.remove(8);
      addMember(GUEST, 'Sara');
    },
    WITHOUT_RANK,
  ],
])('the line of one %s has their look', (_, senderId, changeMembers, look) => {
  const line = publicMessage({ senderId, look: LOOK_WHEN_SENT });
  changeMembers();
  expect(senderLook(line)).toEqual(look);
});

test('the user has the look that was last told, also while the list lacks them', () => {
  model.room.ownRank = 9;
  model.lastKnownLook = { ...UNKNOWN_LOOK, tier: 2 };
  const own = publicMessage({ sender: 'nour', look: LOOK_WHEN_SENT });
  expect(senderLook(own)).toMatchObject({ avatarUrl: 'old.png', rank: 9, tier: 2 });
});

test('whoever comes in under a guest\u2019s name has their rank beside their own words only', async () => {
  followPeers();
  const rank = () => model.room.conversations.rows.at(-1)?.rank;
  const stranger = peer('Samia', GUEST);
  addMember(GUEST, 'Samia');
  write(stranger);
  model.room.members.remove(GUEST);
  addMember(OTHER_GUEST, 'Samia', { rank: 4 });
  await room.device.clock.advance(100);
  expect(rank()).toBe(0);
  write(peer('Samia', OTHER_GUEST));
  await room.device.clock.advance(100);
  expect(rank()).toBe(4);
});

test.each(['Sara', 'Nour'])(
  'privately %s has one look, here or not, that no namesake takes',
  async (name) => {
    followPeers();
    const looks = async () => {
      await room.device.clock.advance(100);
      return model.room.privateLines.rows.map(
        (line) => line.kind === 'message' && senderLook(line),
      );
    };
    write(peer(name, 8));
    addMember(9, name, { rank: 9, avatarIcon: '9' });
    expect(await looks()).toEqual([UNKNOWN_LOOK]);
    addMember(8, 'Sara', LOOK);
    write(peer(name, 8));
    expect(await looks()).toEqual([LOOK, LOOK]);
    model.room.members.remove(8);
    expect(await looks()).toEqual([LOOK, LOOK]);
  },
);
