/*
 * Announces gifts in the room's chat and sends the user's own. An incoming event is reduced to
 * sender, receiver, coins and code, checked against the gifts already seen in this session, and
 * written as an HTML line with its details in a tag. Sending adds no line itself, because the line
 * comes from the server's event.
 */
import { model } from '../model/model';
import { sameNick } from '../model/nicknames';
import { escapeHtml } from '../text/html_pieces';
import { type Data, firstOf, integerOf, isMap, pickText, textOf } from '../text/lenient';
import { writeTag } from '../text/tags';
import { mpStart } from '../ui/sounds';
import { memory } from './memory';
import { RecentKeys } from './recent_keys';
import { isDone } from './requests';
import type { MessageHandlers, RoomSession } from './room_session';
import { appendSystemHtml } from './system_lines';

const seen = memory<RoomSession, RecentKeys<string>>(() => new RecentKeys());

interface Person {
  readonly nameId: number;
  readonly nickname: string;
}

/** The giver or the receiver: a map of their own, or columns of the event. */
function personOf(person: unknown, event: Data, role: string, otherRole: string): Person {
  // A map is used alone: the event's columns don't fill in a name or id that it lacks.
  if (isMap(person)) {
    return { nameId: integerOf(person.nameId), nickname: pickText(person, 'nickname', 'name') };
  }
  // For a sender, `senderNameId` is looked up before `fromNameId`, and the nickname likewise.
  return {
    nameId: integerOf(firstOf(event, `${role}NameId`, `${otherRole}NameId`)),
    nickname: pickText(event, `${role}Nickname`, `${otherRole}Nickname`),
  };
}

export const giftHandlers: MessageHandlers = {
  GIFT_EVENT(data, session) {
    const sender = personOf(data.sender, data, 'sender', 'from');
    const receiver = personOf(data.receiver, data, 'receiver', 'target');
    const coins = integerOf(firstOf(data, 'coins', 'amount'));
    const gift = pickText(data, 'giftCode', 'code');
    const giftEvent = pickText(data, 'eventId', 'id');
    // Without an event id, the content identifies the gift. Two equal gifts then count separately
    // only if their `ts` differs.
    const key = giftEvent || JSON.stringify([sender, receiver, coins, gift, textOf(data.ts)]);
    if (seen(session).isRepeated(key)) return;

    const scope = textOf(data.scope).toLowerCase() === 'room' ? 'room' : 'user';
    // A room gift without a named receiver points to 'room'. For a user gift without one, the
    // arrow is left out.
    const whom = receiver.nickname || (scope === 'room' ? 'room' : '');
    // Nicknames are escaped because the line is HTML, where their characters could otherwise act
    // as markup.
    const arrow = whom && ` → ${escapeHtml(whom)}`;
    // 50 coins give ' ×50', while 0 gives no count here and no `coins` value in the tag.
    const count = coins > 0 ? ` ×${coins}` : '';
    appendSystemHtml(
      `<font size='12px' color='#CC7A00'>${escapeHtml(sender.nickname || 'User')}</font>` +
        `<font size='12px' color='#222'> أرسل هدية${arrow}${count}</font>`,
      'GiftEvent',
      writeTag({
        gift,
        giftEvent,
        coins: coins > 0 ? coins : undefined,
        scope,
        senderId: sender.nameId > 0 ? sender.nameId : undefined,
        receiverId: receiver.nameId > 0 ? receiver.nameId : undefined,
        receiver: receiver.nickname,
      }),
    );
    // The user's own gift makes no sound.
    if (!sameNick(sender.nickname, model.MyNickname)) void mpStart('gift');
  },
};

interface Gift {
  readonly coins: number;
  readonly giftCode: string;
  readonly receiverNameId: number;
  readonly receiverNickname: string;
  readonly roomNo?: string;
}

export const giftOperations = {
  /** The room reads of the gift when the server tells everybody. */
  async sendGift({ roomNo = model.room.RoomNo, ...gift }: Gift): Promise<boolean> {
    // Fewer than one coin yields false without a request. Below, blank texts and ids that aren't
    // positive are passed as undefined.
    if (gift.coins < 1) return false;
    return isDone((transport) =>
      transport.request('GIFT_SEND', {
        roomNo,
        coins: gift.coins,
        scope: 'user',
        giftCode: gift.giftCode.trim() || undefined,
        receiverNameId: gift.receiverNameId > 0 ? gift.receiverNameId : undefined,
        receiverNickname: gift.receiverNickname.trim() || undefined,
      }),
    );
  },
};
