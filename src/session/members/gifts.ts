import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import type { Outcome } from '../../remote/outcome';
import type { RefusalMessages } from '../../remote/refusal';
import type { Transport } from '../../remote/transport';
import { personalSettings } from '../../settings/personal_settings';
import { decodeNickname } from '../../text/decode_nickname';
import {
  firstOf,
  integerOf,
  isJsonObject,
  type JsonObject,
  pickText,
  textOf,
} from '../../text/lenient_json';
import { playSound } from '../../ui/sounds';
import { EventConfirmations } from '../event_confirmations';
import { idempotencyKeys } from '../idempotency_keys';
import type { Person } from '../member_reader';
import { appendGiftLine } from '../non_message_lines';
import { isOwnMember } from '../own_member';
import { perOwner } from '../per_owner';
import { RecentKeys } from '../recent_keys';
import type { MessageHandlers, RoomSession } from '../room_session';
import { wallet } from '../wallet';
import { isIgnored } from './ignoring';
import { requestAboutMember } from './member_request';

const recentGifts = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys());

/** The server announces the user's gift to the whole room, which counts as the reply. */
const giftConfirmations = new EventConfirmations();

const keyOf = ({ coins, code }: Gift, receiverNameId: number) =>
  `${code} ${coins} ${receiverNameId}`;

/**
 * Reads the sender or the receiver, which servers send either as an object or as separate fields of the
 * event.
 */
function readParticipant(
  person: unknown,
  event: JsonObject,
  role: string,
  alternativeRole: string,
): Person {
  if (isJsonObject(person)) {
    const nameId = integerOf(person.nameId);
    return { nameId, nickname: decodeNickname(pickText(person, 'nickname', 'name'), nameId) };
  }
  const nameId = integerOf(firstOf(event, `${role}NameId`, `${alternativeRole}NameId`));
  const written = pickText(event, `${role}Nickname`, `${alternativeRole}Nickname`);
  return { nameId, nickname: decodeNickname(written, nameId) };
}

export const giftHandlers: MessageHandlers = {
  GIFT_EVENT(data, session) {
    const sender = readParticipant(data.sender, data, 'sender', 'from');
    const receiver = readParticipant(data.receiver, data, 'receiver', 'target');
    const coins = integerOf(firstOf(data, 'coins', 'amount'));
    const code = pickText(data, 'giftCode', 'code');
    const isOwn = isOwnMember(sender.nameId, sender.nickname);
    if (isOwn) {
      if (isJsonObject(data.sender)) wallet.apply(data.sender, model.ownNameId);
      giftConfirmations.eventReceived(keyOf({ coins, code }, receiver.nameId));
    }
    // Only duplicates with an `eventId` or a sequence number have already been filtered out.
    const eventId = pickText(data, 'eventId', 'id');
    const key = eventId || JSON.stringify([sender, receiver, coins, code, textOf(data.ts)]);
    if (recentGifts(session).isRepeated(key)) return;

    appendGiftLine(sender.nickname, {
      code,
      coins: Math.max(coins, 0),
      toRoom: textOf(data.scope).toLowerCase() === 'room',
      receiver: receiver.nickname,
    });
    const isQuiet = isOwn || personalSettings.muteVoiceNoti || isIgnored(sender.nickname);
    if (!isQuiet) void playSound('gift');
  },
};

interface Gift {
  readonly coins: number;
  readonly code: string;
}

type GiftOutcome = Outcome & {
  /** The gift was already sent in an earlier attempt, whose result the user doesn't know. */
  readonly isRepeated: boolean;
  /**
   * Set if there was no reply: resolves if the server announces the gift after all. After that, the
   * same gift counts as a new one.
   */
  readonly late?: Promise<void>;
};

/**
 * Sends a gift. If there was no reply, sending the same gift again counts as a retry, even in another
 * room.
 */
export async function sendGift(chosenGift: Gift, to: Person): Promise<GiftOutcome> {
  const { coins, code } = chosenGift;
  let key = '';
  let isRepeated = false;
  let discardKey = async () => {};
  const send = async (transport: Transport, { nameId, writtenName }: Member) => {
    const gift = {
      coins,
      scope: 'user' as const,
      giftCode: code,
      receiverNameId: nameId,
    };
    const request = await idempotencyKeys.keyFor(JSON.stringify([model.ownNameId, gift]), 'gift');
    key = keyOf(chosenGift, nameId);
    isRepeated = request.isRepeated;
    discardKey = () => idempotencyKeys.discard((known) => known === request.question);
    const answer = transport.giftSend({
      ...gift,
      roomNo: model.room.number,
      receiverNickname: writtenName,
      clientMsgId: request.id,
    });
    return giftConfirmations.replyOrEvent(key, answer);
  };
  const outcome = await requestAboutMember(
    to,
    send,
    isRegistered(model.ownNameId) ? REFUSAL_MESSAGES : GUEST_REFUSAL_MESSAGES,
  );
  if (outcome.status === 'unanswered') {
    return {
      ...outcome,
      isRepeated,
      late: giftConfirmations.waitForEvent(key).then(discardKey),
    };
  }
  // If this attempt was rejected, an earlier one may still have succeeded.
  if (outcome.status === 'done' || !isRepeated) await discardKey();
  return { ...outcome, isRepeated };
}

const REFUSAL_MESSAGES: RefusalMessages = {
  isPaid: true,
  byCode: {
    PRICE_CHANGED: 'gift_price_changed',
    USER_NOT_FOUND: 'user_list_changed_retry',
    USER_NOT_IN_ROOM: 'user_list_changed_retry',
  },
  fallback: 'request_unanswered',
};

/** Servers treat guests as if they had no coins, even if their account has some. */
const GUEST_REFUSAL_MESSAGES: RefusalMessages = {
  ...REFUSAL_MESSAGES,
  byCode: {
    ...REFUSAL_MESSAGES.byCode,
    INSUFFICIENT_COINS: 'gift_needs_name',
    NOT_ENOUGH_COINS: 'gift_needs_name',
    LOW_BALANCE: 'gift_needs_name',
  },
};
