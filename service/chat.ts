/*
 * Handles public chat in a room: sending messages, announcements, deleting, clearing and typing
 * signals. Each request passes its permission checks, which throw a `Refusal`, before anything is
 * pushed to members. Sent messages get a random id, and the writer is remembered per room under
 * that id. Deleting relies on this memory to find out whose message it is, so it only works for
 * messages that are still remembered.
 */
import { randomUUID } from 'node:crypto';
import {
  flag,
  forMember,
  nameId,
  type Operations,
  oneOf,
  optional,
  Refusal,
  record,
  text,
} from './requests';
import { ADMIN_RANK, holds, OWNER_RANK } from './rights';
import type { Member, Room } from './room';

/** Messages that can still be deleted for everybody. */
const MAX_REMEMBERED = 500;

/**
 * What a public or a private message may carry: text, a photo or both. Clients also know kinds
 * that only a server may claim, such as public notices.
 */
export const messageFields = {
  text: text(4000),
  messageType: optional(oneOf('media')),
  mediaKind: optional(oneOf('image')),
  mediaUrl: optional(text(2000)),
  legacyType: optional(oneOf('Image')),
  extra: optional(record(8000)),
};

export interface MessageContent {
  /**
   * Required but may be blank if `mediaUrl` is filled; `requireSendable` checks the two together.
   */
  text: string;
  messageType?: string | undefined;
  mediaKind?: string | undefined;
  mediaUrl?: string | undefined;
  legacyType?: string | undefined;
  extra?: Record<string, unknown> | undefined;
}

/** Refuses what has no content, and photos that the member may not send or that have no web address. */
export function requireSendable(member: Member, { text, mediaUrl }: MessageContent): void {
  if (!text.trim() && !mediaUrl?.trim()) throw new Refusal('MESSAGE_EMPTY');
  // A colon before any slash, question mark or hash means that the address has a scheme, and then
  // only http and https pass. "data:image/png" is refused, while relative addresses such as
  // "photos/a:b.png" are accepted.
  if (mediaUrl && /^[^/?#]*:/.test(mediaUrl) && !/^https?:/i.test(mediaUrl)) {
    throw new Refusal('MEDIA_URL_INVALID');
  }
  const { rank } = member.authority;
  // From rank 6 on, photos are allowed regardless of `fileType`. Ranks 1 to 5 need a `fileType`
  // other than '0', and rank 0 may not send any.
  const maySendPhotos = rank >= 6 || (rank >= 1 && member.fileType !== '0');
  if (mediaUrl && !maySendPhotos) throw new Refusal('MEDIA_NOT_ALLOWED');
}

/**
 * Maps message ids to their writers, for each room. The weak keys let a room's entries be
 * collected together with the room.
 */
const writers = new WeakMap<Room, Map<string, Member>>();

export function say(room: Room, member: Member, content: MessageContent): void {
  const id = randomUUID();
  const recent = writers.get(room) ?? new Map<string, Member>();
  writers.set(room, recent);
  recent.set(id, member);
  // A Map keeps its insertion order, so the first key is the oldest message. The 501st message
  // pushes out the first, which can then no longer be deleted.
  if (recent.size > MAX_REMEMBERED) {
    const [oldest] = recent.keys();
    if (oldest !== undefined) recent.delete(oldest);
  }
  const { nickname, fileType, authority } = member;
  const from = { nameId: member.nameId, nickname, type: authority.rank, fileType };
  room.push('CHAT_MSG', { id, from, ...content });
}

/**
 * The part of a member that clients are shown as the author of a control event.
 */
const actor = ({ nickname, authority }: Member) => ({ nickname, type: authority.rank });

function deletePublic(room: Room, member: Member, messageId: string): void {
  const writer = writers.get(room)?.get(messageId);
  if (!writer) throw new Refusal('MESSAGE_NOT_FOUND');
  // Writers may delete their own messages without any right. For messages of others, `clearText`
  // is required, and messages by owners are also out of reach for lower ranks.
  if (writer.nameId !== member.nameId) {
    if (!holds(member.authority, 'clearText')) throw new Refusal('FORBIDDEN');
    if (writer.authority.rank >= OWNER_RANK && member.authority.rank < OWNER_RANK) {
      throw new Refusal('OWNER_PROTECTED');
    }
  }
  // Forgotten before the event goes out, so a second request for the same message ends in
  // MESSAGE_NOT_FOUND.
  writers.get(room)?.delete(messageId);
  room.push('CHAT_CONTROL_EVENT', {
    action: 'delete_public',
    messageId,
    senderNick: writer.nickname,
    actor: actor(member),
  });
}

export const chat: Operations = {
  CHAT_SEND: forMember(messageFields, ({ room, member }, message) => {
    if (member.restrictions.muted) throw new Refusal('MUTED');
    // The lock does not apply to members with the rank of an owner or higher.
    if (room.writeLocked && member.authority.rank < OWNER_RANK) {
      throw new Refusal('ROOM_WRITE_LOCKED_BY_OWNER');
    }
    // Checked here and not in `say`, which sends whatever it is given.
    requireSendable(member, message);
    say(room, member, message);
    return {};
  }),

  CHAT_CONTROL: forMember(
    {
      action: oneOf('announce_public', 'delete_public', 'delete_private', 'clear_public'),
      messageId: optional(text(2000)),
      dmId: optional(nameId),
      text: optional(text(2000)),
      popup: optional(flag),
      adminsOnly: optional(flag),
    },
    ({ state, room, member }, request) => {
      const { action, adminsOnly = false, popup = false } = request;
      switch (action) {
        case 'announce_public': {
          if (!holds(member.authority, 'publicMessage')) throw new Refusal('FORBIDDEN');
          if (!request.text?.trim()) throw new Refusal('MESSAGE_EMPTY');
          const event = { action, text: request.text, popup, adminsOnly, actor: actor(member) };
          // With `adminsOnly`, the event reaches only members from `ADMIN_RANK` up; otherwise the
          // filter lets everybody through.
          room.push(
            'CHAT_CONTROL_EVENT',
            event,
            (other) => !adminsOnly || other.authority.rank >= ADMIN_RANK,
          );
          break;
        }
        case 'clear_public':
          if (!holds(member.authority, 'clearText')) throw new Refusal('FORBIDDEN');
          // Drops all remembered ids of the room, so messages from before the clearing can no
          // longer be deleted one by one.
          writers.delete(room);
          room.push('CHAT_CONTROL_EVENT', { action, actor: actor(member) });
          room.push('CHAT_MSG', {
            id: randomUUID(),
            kind: 'system',
            code: 'TEXT_CLEARED',
            text: 'Text cleared',
            actorNickname: member.nickname,
          });
          break;
        case 'delete_public':
          deletePublic(room, member, request.messageId ?? '');
          break;
        case 'delete_private': {
          const control = { action, senderNick: member.nickname, actor: actor(member) };
          // Looks the message up under the requesting member's own name id. The control event is
          // handed over for `remove` to use, and a falsy result is reported as not found.
          if (!state.privateMessages.remove(member.nameId, request.dmId ?? 0, control)) {
            throw new Refusal('MESSAGE_NOT_FOUND');
          }
          break;
        }
      }
      return {};
    },
  ),

  TYPING: forMember(
    { scope: oneOf('room', 'dm'), toNameId: optional(nameId) },
    ({ state, room, member }, { scope, toNameId }) => {
      const typing = { fromNameId: member.nameId, scope };
      // In a room, everybody but the typing member is told; for a private chat, only the member
      // with the given name id.
      if (scope === 'room') room.push('TYPING', typing, (other) => other !== member);
      else state.tell(toNameId ?? 0, 'TYPING', { ...typing, toNameId });
      return {};
    },
  ),
};
