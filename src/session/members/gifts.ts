import { model } from '../../model/model';
import { sameNick } from '../../model/nicknames';
import { type Data, firstOf, integerOf, isMap, pickText, textOf } from '../../text/lenient';
import { playSound } from '../../ui/sounds';
import { memory } from '../memory';
import { RecentKeys } from '../recent_keys';
import { isDone } from '../requests';
import type { MessageHandlers, RoomSession } from '../room_session';
import { appendGiftLine } from '../system_lines';

const seen = memory<RoomSession, RecentKeys<string>>(() => new RecentKeys());

interface Person {
  readonly nameId: number;
  readonly nickname: string;
}

/** The giver or the receiver: a map of their own, or fields of the event. */
function personOf(person: unknown, event: Data, role: string, otherRole: string): Person {
  if (isMap(person)) {
    return { nameId: integerOf(person.nameId), nickname: pickText(person, 'nickname', 'name') };
  }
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
    const code = pickText(data, 'giftCode', 'code');
    const eventId = pickText(data, 'eventId', 'id');
    const key = eventId || JSON.stringify([sender, receiver, coins, code, textOf(data.ts)]);
    if (seen(session).isRepeated(key)) return;

    appendGiftLine(sender.nickname, {
      code,
      coins: Math.max(coins, 0),
      toRoom: textOf(data.scope).toLowerCase() === 'room',
      receiver: receiver.nickname,
    });
    if (!sameNick(sender.nickname, model.ownNickname)) void playSound('gift');
  },
};

interface Gift {
  readonly coins: number;
  readonly giftCode: string;
  readonly receiverNameId: number;
  readonly receiverNickname: string;
  readonly roomNumber?: string;
}

/** The room reads of the gift when the server tells everybody. */
export async function sendGift({
  roomNumber = model.room.number,
  ...gift
}: Gift): Promise<boolean> {
  if (gift.coins < 1) return false;
  return isDone((transport) =>
    transport.request('GIFT_SEND', {
      roomNo: roomNumber,
      coins: gift.coins,
      scope: 'user',
      giftCode: gift.giftCode.trim() || undefined,
      receiverNameId: gift.receiverNameId > 0 ? gift.receiverNameId : undefined,
      receiverNickname: gift.receiverNickname.trim() || undefined,
    }),
  );
}
