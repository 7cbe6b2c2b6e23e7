import { tr } from '../../i18n/translations';
import { type Look, lookOf, UNKNOWN_LOOK } from '../../model/look';
import type { Member } from '../../model/members';
import { model } from '../../model/model';
import { asNickname } from '../../model/nicknames';
import type { Outcome } from '../../remote/outcome';
import { decodeNamed, decodeNickname } from '../../text/decode_nickname';
import { integerOf, type JsonObject, objectOf, pickText, textOf } from '../../text/lenient_json';
import { isOldProtocolText, messagePlainText } from '../../text/message_markup';
import { plainNick, plainTextLine, plainTextWithSmiles } from '../../text/plain_text';
import { EventConfirmations } from '../event_confirmations';
import { readActor, readMember, readPerson } from '../member_reader';
import { memberWithSameId } from '../members/peers';
import { appendPresenceLine } from '../members/presence_lines';
import { rankInJoinEvent } from '../members/presence_lists';
import { appendRoomEvent, RECONNECT_EVENT_GAP_MS } from '../non_message_lines';
import { isOwnMember } from '../own_member';
import { perOwner } from '../per_owner';
import { appendPublicLine } from '../public_lines';
import { RecentKeys } from '../recent_keys';
import { sendRequest } from '../requests';
import type { MessageHandlers, RoomSession } from '../room_session';
import { notifyIfMentioned } from './mentions';
import { readContent } from './message_content';

const SAME_ID_MS = 60_000;
const SAME_TEXT_MS = 1400;
const SAME_CLEARING_MS = 2500;

const recentMessages = perOwner<RoomSession, RecentKeys<string>>(() => new RecentKeys());

/**
 * The server sends the user's messages to everybody in the room, including the user, which counts as
 * the reply. The key is the message's content.
 */
const ownMessageConfirmations = new EventConfirmations();

const messageKey = (text: string, mediaUrl = '') => JSON.stringify([text.trim(), mediaUrl.trim()]);

/** The sender's look: as sent with the message, otherwise as in the member list. */
export function writerLook(from: JsonObject, writer: Member | undefined): Look {
  return lookOf(writer ?? UNKNOWN_LOOK, readMember(from));
}

/** Matches the sentences with which servers announce who has entered or left, always in Arabic. */
const PRESENCE_SENTENCE = /^(.+) (?:(انضم)(?: للغرفة)?|غادر(?: الغرفة)?)$/;
// The lookbehind prevents the search from starting again at every space of a long gap.
const CLEARING_SENTENCE = /^قام\s+(\S.*?)(?<=\S)\s+بمسح\s+النص/;

/**
 * Other sentences that servers may send several times for one event. Repetitions within the given
 * number of milliseconds are ignored.
 */
const REPEATED_SENTENCES: readonly (readonly [RegExp, number])[] = [
  [/تم [إا]عادة الاتصال|reconnect/i, RECONNECT_EVENT_GAP_MS],
  [/ميزات الغرفة|تم تحديث إعدادات الغرفة|room settings/i, 5000],
  [/تم تفعيل صلاحياتك/, 7000],
];

/** Handles a sentence about an event, which the server sends in the form of a chat message. */
function showServerSentence(data: JsonObject): void {
  const text = plainTextWithSmiles(textOf(data.text));
  const actorName = readActor(data);
  const target = decodeNickname(
    pickText(data, 'targetNickname', 'target_nickname') ||
      pickText(objectOf(data.target), 'nickname', 'name'),
  );
  if (textOf(data.code).toUpperCase().includes('TEXT_CLEARED')) {
    const actor = actorName || decodeNickname(CLEARING_SENTENCE.exec(text)?.[1]);
    appendRoomEvent(tr('room_text_cleared'), {
      kind: 'cleared',
      actor,
      target,
      repeatAfterMs: SAME_CLEARING_MS,
    });
    return;
  }
  const [writtenMatch, plainMatch] = [textOf(data.text), text].map((one) =>
    PRESENCE_SENTENCE.exec(plainNick(one)),
  );
  // A guest's name may look like HTML, so the unchanged text is compared with known names first.
  const isName =
    model.room.members.findPresentOrPast(asNickname(writtenMatch?.[1] ?? '')) !== undefined;
  const [, nickname, arrived] = (isName ? writtenMatch : plainMatch) ?? [];
  if (nickname) {
    const person = readPerson({ nickname });
    appendPresenceLine(arrived ? 'arrival' : 'departure', person, rankInJoinEvent(person.nickname));
    return;
  }
  const repeatAfterMs = REPEATED_SENTENCES.find(([sentence]) => sentence.test(text))?.[1];
  appendRoomEvent(text, { actor: actorName, target, repeatAfterMs });
}

function showMessage(data: JsonObject, session: RoomSession): void {
  const from = objectOf(data.from);
  const nameId = integerOf(from.nameId);
  const { nickname, writtenName } = decodeNamed(from.nickname, nameId);
  const content = readContent(data);
  if (nickname === '' || !content || isOldProtocolText(content.body)) return;

  const { body, media } = content;
  // Some servers send 0 instead of an id.
  const ids = ['id', 'messageId', 'eventId', 'clientMsgId'];
  const messageId = pickText(data, ...ids.filter((name) => textOf(data[name]) !== '0'));
  const isRepeated = messageId
    ? recentMessages(session).isRepeated(messageId, SAME_ID_MS)
    : recentMessages(session).isRepeated(
        JSON.stringify([nameId, nickname, plainTextLine(body), media?.url]),
        SAME_TEXT_MS,
      );
  if (isRepeated) return;
  if (isOwnMember(nameId, nickname)) {
    ownMessageConfirmations.eventReceived(
      messageKey(textOf(data.text), pickText(data, 'mediaUrl', 'media_url')),
    );
  }

  const look = writerLook(from, memberWithSameId({ nameId, nickname }));
  const isAnnouncement =
    pickText(data, 'legacyType', 'legacy_type') === 'MsgPublic' ||
    pickText(data, 'messageType', 'message_type') === 'public_notice';
  if (isAnnouncement && media?.kind !== 'sticker') {
    appendPublicLine({
      kind: 'announcement',
      body,
      media,
      messageId,
      actor: nickname,
      actorRank: look.rank,
      forAdmins: false,
    });
    return;
  }
  const { key } = appendPublicLine({
    kind: 'message',
    messageId,
    sender: nickname,
    writtenSender: writtenName,
    senderId: nameId,
    look,
    textColor: content.textColor,
    body,
    media,
    reply: content.reply,
  });
  const text = messagePlainText(textOf(data.text), objectOf(data.extra));
  notifyIfMentioned({ key, nameId, nickname, text, messageId });
}

export const chatHandlers: MessageHandlers = {
  CHAT_MSG(data, session) {
    const isServerSentence = [data.kind, objectOf(data.from).type].some(
      (kind) => textOf(kind).toLowerCase() === 'system',
    );
    if (isServerSentence) showServerSentence(data);
    else showMessage(data, session);
  },
};

interface NewChatMessage {
  readonly text: string;
  readonly roomNo: string;
  readonly extra?: JsonObject;
  readonly messageType?: string;
  readonly mediaKind?: string;
  readonly mediaUrl?: string;
  readonly legacyType?: string;
}

/**
 * Sends a message to the room. It appears when the server sends it to everybody. Blank messages aren't
 * sent.
 */
export async function sendChat(message: NewChatMessage): Promise<Outcome> {
  const text = message.text.trim();
  if (text === '' && !message.mediaUrl?.trim()) return { status: 'done', reply: {} };
  return sendRequest((transport) =>
    ownMessageConfirmations.replyOrEvent(
      messageKey(text, message.mediaUrl),
      transport.chatSend({ ...message, text }),
    ),
  );
}

/** Resolves if the message appears in the room after all, although the request to send it has timed out. */
export async function waitForLateEcho(text: string): Promise<void> {
  await ownMessageConfirmations.waitForEvent(messageKey(text));
}
