import { trf } from '../i18n/translations';
import type { PublicLine } from '../model/lines';
import { model } from '../model/model';
import { plainNick } from '../text/chat_message';
import { Functions } from '../text/functions';
import { type Data, firstOf, integerOf, mapOf, pickText, textOf, truthOf } from '../text/lenient';
import { tagValue, writeTag } from '../text/tags';
import { showAnnouncement } from './announcement';
import { findDeleted, type MessageIdentity } from './deletion';
import { removePrivateMessage } from './private_messages';
import { updateChat } from './repaint';
import { isDone } from './requests';
import type { MessageHandlers } from './room_session';
import { selfAuthorityRank } from './self';
import { appendSystem } from './system_lines';

const OWNER_RANK = 10;
const ADMIN_RANK = 2;
const SHORTEST_ANNOUNCEMENT = 2;

function announce(data: Data): void {
  const text = Functions.removeHtmlKeepingClassicEmojis(textOf(data.text));
  const isForAdmins = truthOf(data.adminsOnly);
  if (text === '' || (isForAdmins && selfAuthorityRank() < ADMIN_RANK)) return;
  const named = pickText(mapOf(data.actor), 'nickname') || pickText(data, 'actorNickname');
  const actor = plainNick(named) || trf('administration', 'الإدارة');
  const label = isForAdmins
    ? trf('admins_only_notice', 'رسالة للمشرفين')
    : trf('public_notice', 'رسالة عامة');
  const announce_public = textOf(firstOf(data, 'eventId', 'ts'));
  appendSystem(`${label} من ${actor}: ${text}`, 'MsgPublic', writeTag({ announce_public }));
  if (truthOf(data.popup)) showAnnouncement({ label, actor, text });
}

const identityOf = ({ Pup_Tag, Pup_Msg, Pup_Name }: PublicLine): MessageIdentity => ({
  id: tagValue(Pup_Tag, 'v2msg'),
  html: Pup_Msg,
  sender: Pup_Name,
});

function isOwnersLine({ Pup_Color, Pup_Name }: PublicLine): boolean {
  const writer = model.room.members.findByNickname(Pup_Name);
  return Pup_Color.trim() === '10' || writer?.UStype === '10' || writer?.UsOnwer === '1';
}

function deletePublic(deleted: MessageIdentity, actorRank: number): void {
  const { publicLines } = model.room;
  const line = findDeleted(publicLines, deleted, identityOf);
  if (!line || (isOwnersLine(line) && actorRank !== OWNER_RANK)) return;
  publicLines.removeWhere((other) => other === line);
  updateChat();
}

/** Announcements, and lines that go away for everybody. */
export const chatControlHandlers: MessageHandlers = {
  CHAT_CONTROL_EVENT(data) {
    const actor = mapOf(data.actor);
    const deleted = {
      html: textOf(data.messageHtml),
      sender: pickText(data, 'senderNick', 'nickname'),
    };
    switch (pickText(data, 'action', 'type')) {
      case 'announce_public':
        announce(data);
        break;
      case 'clear_public':
        if (truthOf(data.preserveTimeline)) return;
        model.room.publicLines.clear();
        updateChat();
        break;
      case 'delete_public':
        deletePublic(
          { ...deleted, id: textOf(data.messageId) },
          integerOf(firstOf(actor, 'type', 'rank')),
        );
        break;
      case 'delete_private':
        removePrivateMessage({ ...deleted, id: String(integerOf(data.dmId) || '') });
        break;
    }
  },
};

interface Deletion {
  readonly scope: 'public' | 'private';
  /** The tag of the message's line. */
  readonly tag: string;
  readonly messageHtml: string;
  readonly senderNick: string;
  readonly roomNo?: string;
}

interface Announcement {
  readonly text: string;
  readonly adminsOnly: boolean;
  readonly popup: boolean;
  readonly roomNo: string;
}

/** What these change shows when the server tells everybody. */
export const chatControlOperations = {
  async deleteChatMessage(deletion: Deletion): Promise<boolean> {
    const { scope, tag, messageHtml, senderNick, roomNo = model.room.RoomNo } = deletion;
    return isDone((transport) =>
      transport.chatControl({
        roomNo,
        action: `delete_${scope}`,
        scope,
        messageId: tagValue(tag, 'v2msg'),
        messageHtml,
        senderNick,
        dmId: integerOf(tagValue(tag, 'dm')),
      }),
    );
  },

  async clearPublicChat(roomNo = model.room.RoomNo): Promise<boolean> {
    return isDone((transport) =>
      transport.chatControl({ roomNo, action: 'clear_public', scope: 'public' }),
    );
  },

  async sendRoomAnnouncement(announcement: Announcement): Promise<boolean> {
    if (announcement.text.trim().length < SHORTEST_ANNOUNCEMENT) return false;
    return isDone((transport) =>
      transport.chatControl({ ...announcement, action: 'announce_public' }),
    );
  },
};
