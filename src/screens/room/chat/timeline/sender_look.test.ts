import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../../model/model';
import { followFaces } from '../../../../session/chat/peer_faces';
import { peer, write } from '../../../../session/chat/testing';
import { addMember, TestRoom } from '../../../../session/testing';
import { publicMessage } from '../../../../text/testing';
import { senderLook } from './sender_look';

let room: TestRoom;

beforeEach(() => {
  room = new TestRoom();
});

test('a sender looks as the member does now, and as the message left them when they are gone', () => {
  const message = publicMessage({ avatarIcon: '4', avatarUrl: 'old.png' });
  const left = { avatarIcon: '4', avatarUrl: 'old.png', rank: 0, nameColorType: '0' };
  expect(senderLook(message)).toEqual(left);
  const now = { avatarIcon: '9', avatarUrl: 'new.png', rank: 4, nameColorType: '3' };
  addMember(8, 'SARA ', now);
  expect(senderLook(message)).toEqual(now);
  model.room.ownRank = 9;
  Object.assign(model, { ownNameColorType: '', ownAvatarUrl: '' });
  const own = publicMessage({ sender: 'nour', avatarUrl: 'old.png' });
  expect(senderLook(own)).toMatchObject({ avatarUrl: 'old.png', rank: 9 });
});

test.each(['Sara', 'Nour'])(
  'privately %s has one look, here or not, that no namesake takes',
  async (name) => {
    followFaces();
    const looks = async () => {
      await room.device.clock.advance(100);
      return model.room.privateLines.rows.map(
        (line) => line.kind === 'message' && senderLook(line),
      );
    };
    write(peer(name, 8));
    addMember(9, name, { rank: 9, avatarIcon: '9' });
    const unknown = { avatarIcon: '0', avatarUrl: '', rank: 0, nameColorType: '0' };
    expect(await looks()).toEqual([unknown]);
    const look = { avatarIcon: '5', avatarUrl: 'sara.png', rank: 4, nameColorType: '3' };
    addMember(8, 'Sara', look);
    write(peer(name, 8));
    expect(await looks()).toEqual([look, look]);
    model.room.members.remove(8);
    expect(await looks()).toEqual([look, look]);
  },
);
