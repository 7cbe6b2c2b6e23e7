/*
 * Applies the server's chat control events to the room's lines, and sends the user's own
 * deletions, clearings and announcements as requests. Both directions share one set of
 * confirmations: a request waits there under the key that keyOf builds, and an event with the same
 * key counts as its reply. The handler reports an event there first and only then changes lines,
 * so the user's own changes take the same path as those of others.
 */
import { tr } from '../../i18n/translations';
import type { PrivateMessage, PublicLine, PublicMessage } from '../../model/lines';
import { OWNER_RANK } from '../../model/members';
import { model } from '../../model/model';
import type { Outcome } from '../../remote/outcome';
import type { Transport } from '../../remote/transport';
import { decodeNickname } from '../../text/decode_nickname';
import {
  booleanOf,
  firstOf,
  integerOf,
  type JsonObject,
  objectOf,
  pickText,
  textOf,
} from '../../text/lenient_json';
import { plainTextWithSmiles } from '../../text/plain_text';
import { toOutgoingText } from '../../text/smiles';
import { EventConfirmations } from '../event_confirmations';
import { readActor } from '../member_reader';
import { canReadAdminAnnouncements } from '../members/rights';
import { appendHighlightedLine } from '../non_message_lines';
import { sendRequest } from '../requests';
import type { MessageHandlers } from '../room_session';
import { pendingAnnouncements } from './announcements';
import { findDeletedLine, type MessageIdentity } from './deletion';
import { readMessageId } from './message_ids';
import { removePrivateMessage } from './private_messages';

function applyAnnouncement(data: JsonObject): void {
  const text = plainTextWithSmiles(textOf(data.text));
  const forAdmins = booleanOf(data.adminsOnly);
  // Comes before the popup is queued too, so a member who can't read admin announcements gets
  // neither the line nor the popup.
  if (text === '' || (forAdmins && !canReadAdminAnnouncements())) return;
  const actor = readActor(data) || tr('administration');
  const label = tr(forAdmins ? 'admins_only_notice' : 'public_notice');
  const lineText = tr('announcement_from', { label, actor, text });
  appendHighlightedLine({ kind: 'announcement', text: lineText, forAdmins });
  if (booleanOf(data.popup)) pendingAnnouncements(model.room).push({ label, actor, text });
}

/** Includes announcements, since a member's message may be shown as one. */
function identityOf(line: PublicLine): MessageIdentity | null {
  if (line.kind === 'message') return { id: line.messageId, html: line.body, sender: line.sender };
  if (line.kind !== 'announcement') return null;
  return { id: line.messageId, html: line.body, sender: line.actor };
}

function isByOwner(line: PublicLine): boolean {
  // Lines that store no writer's rank get no writer and rank 0, so no member is looked up for
  // them.
  const [writer, rank] =
    line.kind === 'message'
      ? [line.sender, line.look.rank]
      : 'actorRank' in line
        ? [line.actor, line.actorRank]
        : [undefined, 0];
  // The rank stored with the line and the current member list both count; for a writer who has
  // left, only the stored rank remains.
  const member = writer && model.room.members.findByNickname(writer);
  return rank === OWNER_RANK || member?.rank === OWNER_RANK || member?.isOwner === true;
}

function deletePublic(deleted: MessageIdentity, deleterRank: number): void {
  const { publicLines } = model.room;
  const line = findDeletedLine(publicLines.rows, deleted, identityOf);
  // An owner's line stays unless the deleter has the owner's rank too. The removal compares the
  // object itself, so other lines with the same id or text stay.
  if (!line || (isByOwner(line) && deleterRank !== OWNER_RANK)) return;
  publicLines.removeWhere((other) => other === line);
}

/**
 * The server announces each change to everybody, which counts as the reply. The key consists of the
 * action and the text or message id.
 */
const changeConfirmations = new EventConfirmations();

/**
 * Request and event must give the same key, or the event can't confirm the request. Deleting
 * public message 17 gives "delete_public 17". A request to clear the chat has no subject, so its
 * key depends on the action alone.
 */
function keyOf(action: string, { text, messageId, dmId }: JsonObject): string {
  const subject = action === 'announce_public' ? text : messageId || dmId;
  return `${action} ${textOf(subject)}`;
}

/** Handles announcements, and lines that are deleted for everybody. */
export const chatControlHandlers: MessageHandlers = {
  CHAT_CONTROL_EVENT(data) {
    const actor = objectOf(data.actor);
    const action = pickText(data, 'action', 'type');
    changeConfirmations.eventReceived(keyOf(action, data));
    const deleted = {
      html: textOf(data.messageHtml),
      sender: decodeNickname(pickText(data, 'senderNick', 'nickname')),
    };
    switch (action) {
      case 'announce_public':
        applyAnnouncement(data);
        break;
      case 'clear_public':
        // The event has already confirmed the request above, even though the lines stay.
        if (booleanOf(data.preserveTimeline)) return;
        model.room.publicLines.clear();
        break;
      case 'delete_public':
        deletePublic(
          { ...deleted, id: textOf(data.messageId) },
          integerOf(firstOf(actor, 'type', 'rank')),
        );
        break;
      case 'delete_private':
        removePrivateMessage({ ...deleted, id: textOf(readMessageId(data.dmId) || '') });
        break;
    }
  },
};

// The following functions change nothing locally: a change becomes visible when the server announces it.

type Change = Omit<Parameters<Transport['chatControl']>[0], 'roomNo'>;

function requestChange(request: Change): Promise<Outcome> {
  const { number: roomNo } = model.room;
  return sendRequest((transport) =>
    changeConfirmations.replyOrEvent(
      keyOf(request.action, request),
      transport.chatControl({ ...request, roomNo }),
    ),
  );
}

export function deleteChatMessage(message: PublicMessage | PrivateMessage): Promise<Outcome> {
  const { body: messageHtml, writtenSender, sender } = message;
  const senderNick = writtenSender || sender;
  // The presence of conversationId decides the scope: with it, message 7 is sent as dmId 7 with
  // the action "delete_private", without it as messageId 7 with "delete_public".
  const target =
    'conversationId' in message
      ? { scope: 'private', dmId: message.messageId }
      : { scope: 'public', messageId: message.messageId };
  return requestChange({ ...target, action: `delete_${target.scope}`, messageHtml, senderNick });
}

export function clearPublicChat(): Promise<Outcome> {
  return requestChange({ action: 'clear_public', scope: 'public' });
}

export function sendAnnouncement(announcement: {
  readonly text: string;
  readonly adminsOnly: boolean;
  readonly popup: boolean;
}): Promise<Outcome> {
  // The converted text must follow the spread to replace the typed one. It also goes into the
  // confirmation key, so an event matches only if it carries the converted form.
  return requestChange({
    ...announcement,
    text: toOutgoingText(announcement.text),
    action: 'announce_public',
  });
}
