/*
 * Runs senderLook against the shared model while members join, change and leave. Public messages
 * and the user's own are built directly and passed in, whereas private ones go through followPeers
 * and the conversation rows, so those tests advance the device's clock before they read a result.
 */
import { beforeEach, expect, test } from 'vitest';
import { UNKNOWN_LOOK } from '../../../../model/look';
import { model } from '../../../../model/model';
import { followPeers } from '../../../../session/chat/conversation_peers';
import { addPrivateMessage, peer } from '../../../../session/chat/testing';
import { addMember, TestRoom } from '../../../../session/testing';
import { publicMessage } from '../../../../text/testing';
import { senderLook } from './sender_look';

const GUEST = 1_900_000_001;
const OTHER_GUEST = 1_900_000_002;
const LOOK = { avatarIcon: '9', avatarUrl: 'new.png', rank: 4, nameColorType: '3', tier: 2 };
/**
 * What is left of LOOK once its owner is gone from the public chat: the rank and name colour are
 * reset, but the pictures and the tier stay.
 */
const WITHOUT_RANK = { ...LOOK, rank: 0, nameColorType: '0' };
/**
 * Its pictures differ from those in LOOK, so a result shows which of the two senderLook used.
 */
const LOOK_WHEN_SENT = { ...UNKNOWN_LOOK, avatarIcon: '4', avatarUrl: 'old.png' };

let room: TestRoom;

beforeEach(() => {
  room = new TestRoom();
});

test.each([
  ['a sender who is not in the room', 8, () => {}, LOOK_WHEN_SENT],
  ['a sender who is in the room', 8, () => addMember(8, 'SARA ', LOOK), LOOK],
  ['a sender who has changed their name', 8, () => addMember(8, 'Sara Ali', LOOK), LOOK],
  ['a sender whose id the server did not send', 0, () => addMember(8, 'Sara', LOOK), LOOK],
  [
    'a guest whose name is now used by another guest',
    GUEST,
    () => addMember(OTHER_GUEST, 'Sara', LOOK),
    LOOK_WHEN_SENT,
  ],
  [
    'a guest whose id now belongs to another guest',
    GUEST,
    () => addMember(GUEST, 'Omar', LOOK),
    LOOK_WHEN_SENT,
  ],
  [
    'a registered sender whose name is now used by a guest',
    8,
    () => addMember(GUEST, 'Sara', LOOK),
    LOOK_WHEN_SENT,
  ],
  [
    'a guest whose name is now used by a registered member',
    GUEST,
    () => addMember(8, 'Sara', LOOK),
    LOOK_WHEN_SENT,
  ],
  [
    'a sender who has left, with their last look',
    8,
    () => {
      // The photo changes between joining and leaving, so the expected 'new.png' proves that the
      // look at departure counts, not the one at arrival.
      const sara = addMember(8, 'Sara', { ...LOOK, avatarUrl: 'older.png' });
      model.room.members.change(sara, { avatarUrl: 'new.png' });
      model.room.members.remove(8);
      // A guest takes the free name afterwards and must not be mistaken for the registered sender.
      addMember(GUEST, 'Sara');
    },
    WITHOUT_RANK,
  ],
])(
  'a public message shows the picture and rank of its actual sender: %s',
  (_, senderId, changeMembers, look) => {
    // The line is built before the members change, so a look other than LOOK_WHEN_SENT can't come
    // from the message.
    const line = publicMessage({ senderId, look: LOOK_WHEN_SENT });
    changeMembers();
    expect(senderLook(line)).toEqual(look);
  },
);

test("the user's own messages keep their picture and rank while the user is missing from the member list", () => {
  model.room.ownRank = 9;
  // This look has no photo of its own, so the result falls back to the message's 'old.png'.
  model.lastKnownLook = { ...UNKNOWN_LOOK, tier: 2 };
  const own = publicMessage({ sender: 'nour', look: LOOK_WHEN_SENT });
  expect(senderLook(own)).toMatchObject({ avatarUrl: 'old.png', rank: 9, tier: 2 });
});

test('a conversation with a guest who has left does not show the rank of a new member with the same name', async () => {
  followPeers();
  // Without a conversation this gives undefined rather than 0, so a missing row can't pass as a
  // lost rank.
  const rank = () => model.room.conversations.rows.at(-1)?.rank;
  const stranger = peer('Samia', GUEST);
  addMember(GUEST, 'Samia');
  addPrivateMessage(stranger);
  model.room.members.remove(GUEST);
  addMember(OTHER_GUEST, 'Samia', { rank: 4 });
  await room.device.clock.advance(100);
  expect(rank()).toBe(0);
  addPrivateMessage(peer('Samia', OTHER_GUEST));
  await room.device.clock.advance(100);
  expect(rank()).toBe(4);
});

// The user's own message above is sent as 'nour', so the second run checks that a stranger with
// that name isn't taken for the user.
test.each(['Sara', 'Nour'])(
  "private messages from %s show the sender's picture and rank, never those of a member with the same name",
  async (name) => {
    followPeers();
    const looks = async () => {
      await room.device.clock.advance(100);
      return model.room.privateLines.rows.map(
        (line) => line.kind === 'message' && senderLook(line),
      );
    };
    addPrivateMessage(peer(name, 8));
    // Has the same name but the id 9, so the conversation with 8 must stay at UNKNOWN_LOOK.
    addMember(9, name, { rank: 9, avatarIcon: '9' });
    expect(await looks()).toEqual([UNKNOWN_LOOK]);
    addMember(8, 'Sara', LOOK);
    addPrivateMessage(peer(name, 8));
    // The older line changes too, because senderLook reads the conversation's row and not the look
    // stored in the line.
    expect(await looks()).toEqual([LOOK, LOOK]);
    model.room.members.remove(8);
    // Unlike in the public chat, the rank stays after the sender has left.
    expect(await looks()).toEqual([LOOK, LOOK]);
  },
);
