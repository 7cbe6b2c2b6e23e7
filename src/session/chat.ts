/*
 * Turns incoming CHAT_MSG data into lines of the public chat and sends the user's own messages.
 * The handler passes system messages to showNotice and others to showMessage, which drops unusable
 * and repeated ones and fills gaps in the writer's look from the member list. Sending adds no line
 * by itself. What has already been seen is remembered per session.
 */
import { tr } from '../i18n/translations';
import type { MemberRow } from '../model/members';
import { model } from '../model/model';
import { plainNick } from '../text/chat_message';
import { Functions, plainLine } from '../text/functions';
import { looksLikeRawLegacyProtocol } from '../text/legacy_view';
import { type Data, integerOf, mapOf, pickText, textOf } from '../text/lenient';
import { writeNoticeTag, writeTag } from '../text/tags';
import { explicitFileType } from './member_facts';
import { memory } from './memory';
import { readContent } from './message_content';
import { appendPublicLine } from './public_lines';
import { RecentKeys } from './recent_keys';
import { ask, type Outcome } from './requests';
import type { MessageHandlers, RoomSession } from './room_session';
import { appendSystem } from './system_lines';

const SAME_ID_MS = 60_000;
/**
 * Much shorter than the window for ids, since somebody may well write the same words twice on
 * purpose: a copy after 1000 ms is dropped, one after 1500 ms is shown.
 */
const SAME_TEXT_MS = 1400;

/**
 * Ids and the JSON keys of messages without an id share this store, each checked with its own
 * window.
 */
const seen = memory<RoomSession, RecentKeys<string>>(() => new RecentKeys());

/** The account tier beside a message: as the message says, else as the member list does. */
export function messageFileType(from: Data, sender: MemberRow | undefined): string {
  // Uses || rather than ??, so an empty string also falls through to the next source and finally
  // to '0'.
  return explicitFileType(from) || sender?.USclr_type || '0';
}

/** The server tells the room something in the form of a message. */
function showNotice(data: Data): void {
  const text = Functions.removeHtmlKeepingClassicEmojis(textOf(data.text));
  const isCleared = textOf(data.code).toUpperCase().includes('TEXT_CLEARED');
  const named = pickText(data, 'actorNickname') || pickText(mapOf(data.actor), 'nickname');
  // The name is read from the sentence only for a cleared chat without a named actor: "قام سارة
  // بمسح النص" gives "سارة". Anything else leaves the sender empty.
  const sender = named || (isCleared && /^قام\s+(.+?)\s+بمسح\s+النص/.exec(text)?.[1]) || '';
  const target =
    pickText(data, 'targetNickname', 'target_nickname') ||
    pickText(mapOf(data.target), 'nickname', 'name');
  const tag = writeNoticeTag({ sender: plainNick(sender), target: plainNick(target) });
  // The line shows the translated text instead of the server's, so the tag alone keeps the name of
  // whoever cleared the chat.
  if (isCleared) appendSystem(tr('room_text_cleared'), 'TextClear', tag);
  else appendSystem(text, 'RoomAction', tag);
}

function showMessage(data: Data, session: RoomSession): void {
  const from = mapOf(data.from);
  const nickname = textOf(from.nickname);
  const content = readContent(data);
  // Comes before the check for repeats, so a message that cannot be shown is not remembered as
  // seen.
  if (nickname === '' || !content || looksLikeRawLegacyProtocol(content.body)) return;

  const id = pickText(data, 'id', 'messageId', 'eventId', 'clientMsgId');
  const nameId = integerOf(from.nameId);
  // Without an id, sender, plain text and media address together identify the message. The address
  // has to be part of the key, or two different pictures without words would count as one.
  const isRepeated = id
    ? seen(session).isRepeated(id, SAME_ID_MS)
    : seen(session).isRepeated(
        JSON.stringify([nameId, nickname, plainLine(content.body), content.mediaUrl]),
        SAME_TEXT_MS,
      );
  if (isRepeated) return;

  // Undefined if the writer is not in the member list, hence the fallbacks below.
  const sender = model.room.members.find(nameId);
  const isNotice =
    pickText(data, 'legacyType', 'legacy_type') === 'MsgPublic' ||
    pickText(data, 'messageType', 'message_type') === 'public_notice';
  // What the message says about its writer wins over the member list, and its media takes the
  // place of the writer's picture. The notice type replaces only 'chat', so media keep their own
  // entry type.
  appendPublicLine({
    Pup_Name: nickname,
    Pup_Font: content.color,
    Pup_Icon: sender?.USicon ?? '0',
    Pup_Color: textOf(from.type) || sender?.UStype || '0',
    Pup_Msg: content.body,
    Pup_Hma: messageFileType(from, sender),
    Pup_Type: content.entryType === 'chat' && isNotice ? 'MsgPublic' : content.entryType,
    Pup_CLTP: sender?.UsColorTp ?? '',
    Pup_Img: content.mediaUrl || (sender?.USimage_url ?? ''),
    Pup_Tag: writeTag({ v2msg: id, ...content.tag }),
  });
}

export const chatHandlers: MessageHandlers = {
  CHAT_MSG(data, session) {
    // Either mark is enough, in any letter case.
    const isNotice = [data.kind, mapOf(data.from).type].some(
      (kind) => textOf(kind).toLowerCase() === 'system',
    );
    if (isNotice) showNotice(data);
    else showMessage(data, session);
  },
};

interface PublicMessage {
  readonly text: string;
  readonly roomNo: string;
  readonly extra?: Data;
  readonly messageType?: string;
  readonly mediaKind?: string;
  readonly mediaUrl?: string;
  readonly legacyType?: string;
}

export const chatOperations = {
  /** The message appears when the server sends it to everybody; a blank one is nothing to send. */
  async sendChat(message: PublicMessage): Promise<Outcome> {
    const text = message.text.trim();
    // A message with a media address passes even without words. Otherwise the outcome is 'done'
    // with an empty reply, and the server is never asked.
    if (text === '' && !message.mediaUrl?.trim()) return { status: 'done', reply: {} };
    // The trimmed text comes last so that it replaces the original: " Hi " is sent as "Hi".
    return ask((transport) => transport.chatSend({ ...message, text }));
  },
};
