import { expect, test } from 'vitest';
import { model } from '../../model/model';
import { TestRoom } from '../testing';
import { sendGift } from './gifts';

test('a gift is read and heard once, also when it is told twice', async () => {
  const room = new TestRoom();
  await room.connect();
  const gift = {
    eventId: 'g1',
    sender: { nickname: '<Sara>', nameId: 8 },
    targetNickname: 'A;li',
    amount: '20',
    code: 'rose',
  };
  await room.receive('GIFT_EVENT', gift);
  await room.device.clock.advance(2000);
  await room.receive('GIFT_EVENT', gift);
  const [line, ...others] = model.room.publicLines.rows;
  expect(others).toEqual([]);
  expect(line).toMatchObject({
    kind: 'gift',
    actor: '<Sara>',
    gift: { code: 'rose', coins: 20, toRoom: false, receiver: 'A;li' },
  });
  expect(room.device.phone.sounds).toHaveLength(1);
});

test('a gift that the server refuses was not given', async () => {
  const room = new TestRoom();
  await room.connect();
  room.server.answers.GIFT_SEND = () => ['GIFT_SEND_ERR', { code: 'NOT_ENOUGH_COINS' }];
  const gift = { coins: 5, giftCode: 'rose', receiverNameId: 8, receiverNickname: 'Sara' };
  expect(await sendGift(gift)).toBe(false);
});
