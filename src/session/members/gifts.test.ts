/*
 * Tests gifts in both directions: the events that the server announces to the room, and the
 * requests that the user sends. The simulated server's `answers.GIFT_SEND` decides how a request
 * ends, where null means no reply at all. Many tests then compare the `clientMsgId` of the
 * requests, since an equal id marks a retry and a new id marks another gift, which would be paid
 * for separately.
 */
import { expect, test } from 'vitest';
import { en } from '../../i18n/en';
import { model } from '../../model/model';
import type { JsonObject } from '../../text/lenient_json';
import { addMember, TestRoom } from '../testing';
import { wallet } from '../wallet';
import { sendGift } from './gifts';

test('a gift adds one line and plays one sound, even if the server sends it twice', async () => {
  const room = new TestRoom();
  await room.connect();
  const gift = {
    sender: { nickname: '<Sara>', nameId: 8 },
    targetNickname: 'A;li',
    amount: '20',
    code: 'rose',
  };
  // Some servers send no id with the gift.
  for (const mark of [{ eventId: 'g1' }, { id: 'g2' }, { ts: 1 }]) {
    // Each gift arrives twice with the same mark. Without any id, the gift is recognised by its
    // sender, receiver, coins, code and `ts` together.
    for (const _ of ['told', 'told again']) {
      await room.receive('GIFT_EVENT', { ...gift, ...mark });
      await room.device.clock.advance(2000);
    }
  }
  const line = {
    kind: 'gift',
    actor: '<Sara>',
    gift: { code: 'rose', coins: 20, toRoom: false, receiver: 'A;li' },
  };
  expect(model.room.publicLines.rows).toMatchObject([line, line, line]);
  expect(room.device.phone.sounds).toHaveLength(3);
});

test("gifts can be sent only to members in the room, and update the sender's balance", async () => {
  const room = new TestRoom();
  await room.connect();
  const sara = addMember(8, 'Sara');
  const rose = { coins: 20, code: 'gift000' };
  expect(await sendGift(rose, { nameId: 9, nickname: 'Ali' })).toMatchObject({ status: 'refused' });
  room.server.answers.GIFT_SEND = () => ['GIFT_SEND_OK', {}];
  expect(await sendGift(rose, sara)).toMatchObject({ status: 'done' });
  // There is just one request, so the gift to Ali, who isn't in the room, was refused without
  // asking the server.
  expect(room.server.dataOf('GIFT_SEND')).toMatchObject([{ receiverNameId: 8, coins: 20 }]);

  const receiveGift = (nameId: number, balanceAfter: unknown) =>
    room.receive('GIFT_EVENT', { sender: { nickname: 'N', nameId, balanceAfter }, coins: 20 });
  // The balance in an event is that of its sender, so Sara's must not end up in the user's wallet.
  await receiveGift(8, 7);
  expect(wallet.balance).toBeNull();
  await receiveGift(5, '30');
  // A negative balance is ignored, and the 30 from before stays.
  await receiveGift(5, -5);
  expect(wallet.balance).toBe(30);
});

test.each([
  [5, 'INSUFFICIENT_COINS', en.service_insufficient_coins],
  [1_900_000_001, 'INSUFFICIENT_COINS', en.gift_needs_name],
  [5, 'PRICE_CHANGED', en.gift_price_changed],
])(
  'the user is told why the server rejected a gift (name id %i, error %s)',
  async (nameId, code, expectedReason) => {
    const room = new TestRoom();
    await room.connect();
    // The user's own id decides which messages apply: for a guest, the same error about coins
    // leads to the advice to get a name.
    model.ownNameId = nameId;
    room.server.answers.GIFT_SEND = () => ['ERR', { code }];
    const outcome = await sendGift({ coins: 20, code: 'gift000' }, addMember(8, 'Sara'));
    expect(outcome).toMatchObject({ status: 'refused', reason: expectedReason });
  },
);

test('a gift without a reply is retried with the same id until the result is known or a day has passed', async () => {
  const room = new TestRoom();
  await room.connect();
  const sara = addMember(8, 'Sara');
  const rose = { coins: 20, code: 'gift000' };
  const give = async (answer: [string, JsonObject?] | null) => {
    room.server.answers.GIFT_SEND = () => answer;
    const outcome = sendGift(rose, sara);
    // Long enough for a request without a reply to be given up as unanswered.
    await room.device.clock.advance(12_000);
    return (await outcome).status;
  };
  expect(await give(null)).toBe('unanswered');
  // The room number isn't part of what identifies a gift, so the retry from another room keeps its
  // id.
  model.room.number = '8';
  // This rejects only the retry. The first attempt may still have succeeded, so the id has to
  // survive the refusal.
  expect(await give(['ERR', { code: 'NOT_IN_ROOM' }])).toBe('refused');
  expect(await give(['GIFT_SEND_OK', {}])).toBe('done');
  expect(await give(null)).toBe('unanswered');
  await room.device.clock.advance(86_400_000);
  await give(['GIFT_SEND_OK', {}]);

  const ids = room.server.dataOf('GIFT_SEND').map((data) => data?.clientMsgId);
  // Replaces each id by the position of its first use. The first three requests share one id, the
  // fourth has a new one because the third succeeded, and the fifth has another because a day has
  // passed.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 0, 3, 4]);
});

test.each(['INTERNAL_ERROR', 'TIMEOUT', 'SERVICE_UNAVAILABLE'])(
  'after the error %s it is unknown whether the gift was sent',
  async (code) => {
    const room = new TestRoom();
    await room.connect();
    const sara = addMember(8, 'Sara');
    const rose = { coins: 20, code: 'gift000' };
    // The first answer leaves the result open, the second refuses the retry, and the third
    // confirms the gift. All three attempts must carry the same id.
    for (const answer of [code, 'INSUFFICIENT_COINS', '']) {
      room.server.answers.GIFT_SEND = () => (answer ? ['ERR', { code: answer }] : ['GIFT_SEND_OK']);
      const status = { [code]: 'unanswered', '': 'done' }[answer] ?? 'refused';
      expect(await sendGift(rose, sara)).toMatchObject({ status });
    }
    const ids = room.server.dataOf('GIFT_SEND').map((data) => data?.clientMsgId);
    expect(new Set(ids).size).toBe(1);
  },
);

test('a gift counts as sent if the server announces it, and the next gift gets a new id', async () => {
  const room = new TestRoom();
  await room.connect();
  const sara = addMember(8, 'Sara');
  room.server.answers.GIFT_SEND = () => null;
  for (const ts of [1, 2]) {
    const outcome = sendGift({ coins: 20, code: 'gift000' }, sara);
    // Lets the request go out before the event arrives, so that `sendGift` is already waiting for
    // it.
    await room.device.clock.advance(0);
    const gift = { sender: { nameId: 5 }, receiver: { nameId: 8 }, giftCode: 'gift000', coins: 20 };
    await room.receive('GIFT_EVENT', { ...gift, ts });
    // The connection is lost before any reply, so only the announcement can have made the outcome
    // `done`.
    room.disconnect();
    expect(await outcome).toMatchObject({ status: 'done' });
    await room.connect();
  }
  const ids = room.server.dataOf('GIFT_SEND').map((data) => data?.clientMsgId);
  expect(new Set(ids).size).toBe(2);
});

test('a gift counts as sent even if the server announces it late, and the next gift gets a new id', async () => {
  const room = new TestRoom();
  await room.connect();
  const sara = addMember(8, 'Sara');
  room.server.answers.GIFT_SEND = () => null;
  for (const _ of [1, 2]) {
    const outcome = sendGift({ coins: 20, code: 'gift000' }, sara);
    await room.device.clock.advance(12_000);
    expect(await outcome).toMatchObject({ status: 'unanswered' });
    const [sender, receiver] = [{ nameId: 5 }, { nameId: 8 }];
    // Both rounds send an identical event. It still confirms the second gift, because `GIFT_EVENT`
    // reports the confirmation before it checks for duplicates. The confirmation discards the
    // stored id, so the next gift isn't taken for a retry.
    await room.receive('GIFT_EVENT', { sender, receiver, giftCode: 'gift000', coins: 20 });
  }
  const ids = room.server.dataOf('GIFT_SEND').map((data) => data?.clientMsgId);
  expect(new Set(ids).size).toBe(2);
});
