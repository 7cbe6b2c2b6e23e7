import { afterEach, expect, test } from 'vitest';
import { newMember } from '../../../../model/members';
import { model } from '../../../../model/model';
import { publicMessage } from '../../../../text/testing';
import { senderLook } from './sender_look';

afterEach(() => {
  model.ownNickname = '';
});

test('a sender looks as the member does now, and as the message left them when they are gone', () => {
  const message = publicMessage({ avatarIcon: '4', avatarUrl: 'old.png' });
  const now = { avatarIcon: '9', avatarUrl: 'new.png', rank: 4, nameColorType: '3' };
  expect(senderLook(message, { ...newMember(8), ...now })).toEqual({
    icon: '9',
    photo: 'new.png',
    rank: 4,
    nameColor: '#00FF00',
  });
  const left = { icon: '4', photo: 'old.png', rank: 0, nameColor: '#000000' };
  expect(senderLook(message, undefined)).toEqual(left);
  Object.assign(model, {
    ownNickname: 'SARA ',
    lastOwnRank: 9,
    ownNameColorType: '',
    ownAvatarUrl: '',
  });
  expect(senderLook(message, undefined)).toMatchObject({ photo: 'old.png', rank: 9 });
});
