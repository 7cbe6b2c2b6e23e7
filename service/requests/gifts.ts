/*
 * Sells gifts that one member of a room gives to another. All checks come before the payment, and
 * the request is remembered only after it, so a refused gift changes nothing.
 */
import { integer, nameId, oneOf, optional, text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { forMember, type Operations } from './caller';

/** The price of each gift in coins. */
const PRICES = {
  gift000: 20,
  gift001: 50,
  gift002: 100,
  gift003: 200,
  gift004: 500,
  gift005: 750,
  gift006: 1000,
  gift007: 1500,
  gift008: 2000,
  gift009: 3000,
  gift010: 5000,
  gift011: 10_000,
};

export const gifts: Operations = {
  GIFT_SEND: forMember(
    {
      giftCode: oneOf(...(Object.keys(PRICES) as (keyof typeof PRICES)[])),
      /** The price that the client showed to the user. */
      coins: integer(1, 1_000_000),
      receiverNameId: nameId,
      clientMsgId: optional(text(100)),
    },
    ({ state, room, member }, { giftCode, coins, receiverNameId, clientMsgId }) => {
      // The name ID keeps equal message IDs of two members apart. Without a message ID there is no
      // key, and every request counts as a new gift.
      const key = clientMsgId && `${member.nameId}/${clientMsgId}`;
      // A repeat gets the same answer as the first request, but no payment or event.
      if (key && state.gifts.has(key)) return {};
      const receiver = room.find(receiverNameId);
      if (receiver === member) throw new Refusal('BAD_REQUEST', 'Gifts are for others');
      // With an outdated price of 20 for gift001, the request is refused instead of charging 50.
      if (coins !== PRICES[giftCode]) throw new Refusal('PRICE_CHANGED');
      // This throws if the coins don't suffice, so it must precede the lines that record the gift.
      const balanceAfter = state.accounts.pay(member.nameId, coins);
      if (key) state.gifts.set(key, true);
      if (state.names.get(receiver.nameId)) state.profiles.of(receiver.nameId).gifts += 1;

      // Copying just two fields keeps the rest of the member, such as the origin, out of the
      // event.
      const describe = ({ nameId, nickname }: typeof member) => ({ nameId, nickname });
      const gift = { receiver: describe(receiver), giftCode, coins, scope: 'user', ts: Date.now() };
      const sender = describe(member);
      room.push('GIFT_EVENT', { ...gift, sender }, (other) => other !== member);
      // Only the sender may see the new balance.
      const payer = { ...sender, balanceAfter };
      room.push('GIFT_EVENT', { ...gift, sender: payer }, (other) => other === member);
      return {};
    },
  ),
};
