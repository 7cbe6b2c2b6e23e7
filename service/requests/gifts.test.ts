/*
 * Sends gifts between two clients of a running service. The steps of the test build on each other:
 * a repeated gift is charged once, three faulty gifts are refused, and the last balance shows that
 * the refusals cost nothing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '../service';
import { TestClient } from '../test_client';

let service: RunningService;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

test('a repeated request for a gift is charged only once, and only the sender sees the new balance', async () => {
  const room = '2001';
  const giver = await TestClient.enterAs('member', service, room);
  const receiver = await TestClient.enter(service, 'Guest', room);
  const give = async (
    giftCode: string,
    coins: number,
    to = receiver.nameId,
    clientMsgId?: string,
  ) => {
    const gift = { giftCode, coins, scope: 'user', receiverNameId: to, clientMsgId };
    // The code is undefined if the gift was accepted, since only errors have one.
    return (await giver.request('GIFT_SEND', gift)).data.code;
  };

  expect(await give('gift001', 50, receiver.nameId, 'a')).toBeUndefined();
  expect(await give('gift001', 50, receiver.nameId, 'a')).toBeUndefined();
  const seenByGiver = (await giver.nextPush('GIFT_EVENT')).data;
  // The giver started with 1500 coins. A second charge for the repeated request would have left
  // 1400.
  expect(seenByGiver).toMatchObject({ giftCode: 'gift001', sender: { balanceAfter: 1450 } });
  const seenByReceiver = (await receiver.nextPush('GIFT_EVENT')).data;
  expect(seenByReceiver.receiver).toEqual({ nameId: receiver.nameId, nickname: 'Guest' });
  expect(seenByReceiver.sender).not.toHaveProperty('balanceAfter');

  // The price is right, but the giver is 50 coins short.
  expect(await give('gift007', 1500)).toBe('NOT_ENOUGH_COINS');
  expect(await give('gift011', 1)).toBe('PRICE_CHANGED');
  // The price is right again, but nobody in the room has the name ID 12.
  expect(await give('gift000', 20, 12)).toBe('USER_NOT_IN_ROOM');
  expect(service.state.accounts.ownerOf(giver.nameId)!.wallet.coins).toBe(1450);
  await Promise.all([giver.disconnect(), receiver.disconnect()]);
});
