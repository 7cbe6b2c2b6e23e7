import { beforeEach, expect, test } from 'vitest';
import { model } from '../../../../model/model';
import { peer, write } from '../../../../session/chat/testing';
import { addMember, TestRoom } from '../../../../session/testing';
import { publicMessage } from '../../../../text/testing';
import { senderLook } from './sender_look';

beforeEach(() => new TestRoom());

test('a sender looks as the member does now, and as the message left them when they are gone', () => {
  const message = publicMessage({ avatarIcon: '4', avatarUrl: 'old.png' });
  const left = { icon: '4', photo: 'old.png', rank: 0, nameColor: '#000000' };
  expect(senderLook(message)).toEqual(left);
  const now = { avatarIcon: '9', avatarUrl: 'new.png', rank: 4, nameColorType: '3' };
  addMember(8, 'SARA ', now);
  expect(senderLook(message)).toEqual({
    icon: '9',
    photo: 'new.png',
    rank: 4,
    nameColor: '#00FF00',
  });
  model.room.ownRank = 9;
  Object.assign(model, { ownNameColorType: '', ownAvatarUrl: '' });
  const own = publicMessage({ sender: 'nour', avatarUrl: 'old.png' });
  expect(senderLook(own)).toMatchObject({ photo: 'old.png', rank: 9 });
});

test.each(['Sara', 'Nour'])('who takes the nickname %s has no part in private messages', (name) => {
  write(peer(name, 8), { avatarIcon: '4' });
  addMember(9, name, { rank: 9, avatarIcon: '9' });
  const [message] = model.room.privateLines.rows;
  if (message?.kind !== 'message') throw new Error('There is no message');
  expect(senderLook(message)).toMatchObject({ icon: '4', rank: 0 });
  addMember(8, 'Sara', { rank: 1, avatarIcon: '5' });
  expect(senderLook(message)).toMatchObject({ icon: '5', rank: 1 });
});
