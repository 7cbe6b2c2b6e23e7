/*
 * Passes private messages between members and keeps them in memory for receivers who are away.
 * DM_SEND checks the room's rule and the receiver's wish, then stores the message and pushes it to
 * both sides. Receivers fetch what is waiting with DM_PULL and confirm it with DM_ACK. That drops
 * the content but keeps the two name ids, so that a later 'read' or removal still finds the
 * writer.
 */
import { messageFields, requireSendable } from './chat';
import {
  forMember,
  integer,
  listOf,
  nameId,
  type Operations,
  oneOf,
  optional,
  Refusal,
  Reply,
  text,
} from './requests';
import { ADMIN_RANK, MEMBER_RANK } from './rights';
import type { Member } from './room';
import { Push } from './wire';

/**
 * Counts delivered messages too, since their entries stay in the map.
 */
const MAX_KEPT = 10_000;
/** Clients hang up on a longer frame, and would do so at every entry. The rest follows later. */
const MAX_PULL_BYTES = 200_000;

export interface Correspondent {
  nameId: number;
  nickname: string;
}

type Sender = Correspondent & { type: number; fileType: string };

interface PrivateMessage {
  from: number;
  to: number;
  /** Until the receiver has it. */
  data?: object | undefined;
}

/** Private messages on their way: kept until the receiver has them, whether online or not. */
export class PrivateMessages {
  private readonly messages = new Map<number, PrivateMessage>();
  // Starts at the clock: clients keep ids across a restart of the service.
  private lastId = Date.now() * 1000;

  constructor(private readonly find: (nameId: number) => Member | undefined) {}

  send(from: Sender, to: Correspondent, content: object): number {
    this.lastId += 1;
    const data = { id: this.lastId, from, to, ...content };
    const message = { from: from.nameId, to: to.nameId, data };
    this.messages.set(this.lastId, message);
    // Each call adds one message, so removing one is enough to get back to the limit.
    if (this.messages.size > MAX_KEPT) this.forgetOldest();
    this.tell([to.nameId, from.nameId], 'DM_MSG', data);
    return this.lastId;
  }

  waitingFor(nameId: number, limit: number): object[] {
    const waiting: object[] = [];
    let bytes = 0;
    for (const { to, data } of this.messages.values()) {
      if (to !== nameId || !data) continue;
      bytes += Buffer.byteLength(JSON.stringify(data));
      // Tested before adding, so the list stays within both limits. Of two waiting messages with
      // 120,000 bytes each, only the first is returned, and the second follows once the first is
      // acknowledged.
      if (waiting.length === limit || bytes > MAX_PULL_BYTES) break;
      waiting.push(data);
    }
    return waiting;
  }

  acknowledge(reader: number, ids: number[]): void {
    const delivered = ids.filter((id) => {
      const message = this.messages.get(id);
      // Skips unknown ids, messages to others and repeated confirmations, so the writer hears of a
      // delivery only once.
      if (message?.to !== reader || !message.data) return false;
      message.data = undefined;
      return true;
    });
    this.report('delivered', delivered);
  }

  /** The ids may hold messages that the reader wrote: those say nothing. */
  markRead(reader: number, ids: number[]): void {
    this.report(
      'read',
      ids.filter((id) => this.messages.get(id)?.to === reader),
    );
  }

  /** Only the writer may take a message back, from both sides. */
  remove(writer: number, id: number, control: object): boolean {
    const message = this.messages.get(id);
    if (message?.from !== writer) return false;
    this.messages.delete(id);
    this.tell([message.to, message.from], 'CHAT_CONTROL_EVENT', { ...control, dmId: id });
    return true;
  }

  private report(action: 'delivered' | 'read', ids: number[]): void {
    const byWriter = new Map<number, number[]>();
    for (const id of ids) {
      // The callers pass only ids found in the map, so the 0 merely satisfies the type.
      const writer = this.messages.get(id)?.from ?? 0;
      byWriter.set(writer, [...(byWriter.get(writer) ?? []), id]);
    }
    for (const [writer, own] of byWriter) {
      this.tell([writer], 'DM_CONTROL_EVENT', { action, ids: own });
    }
  }

  // Without a room number: the two may be in different rooms.
  private tell(nameIds: number[], op: string, data: object): void {
    const push = new Push(op, data);
    // The set avoids a double push when members write to themselves. Those who are offline are
    // skipped.
    for (const nameId of new Set(nameIds)) this.find(nameId)?.receive(push);
  }

  private forgetOldest(): void {
    // A `Map` lists its keys in the order of insertion, so the first is the oldest, delivered or
    // not.
    const [oldest] = this.messages.keys();
    if (oldest !== undefined) this.messages.delete(oldest);
  }
}

const ids = listOf(nameId, 1000);

/** Whether the room and the receiver allow this member's private messages. */
function requireMayWrite(member: Member, receiver: Member | undefined): void {
  const { rank } = member.authority;
  // '1' requires the rank of a member, '2' that of an admin, and '3' forbids private messages to
  // everybody. Other values, or being in no room, forbid nothing.
  const policy = member.room?.settings.private_set;
  const roomForbids =
    (policy === '1' && rank < MEMBER_RANK) ||
    (policy === '2' && rank < ADMIN_RANK) ||
    policy === '3';
  if (roomForbids || member.restrictions.muted) throw new Refusal('PRIVATE_NOT_ALLOWED');
  // The receiver's own wish has a separate code, so that the client can tell it from the room's
  // rule.
  const wanted = receiver?.privatePolicy;
  if (wanted === 'none' || (wanted === 'members' && rank < MEMBER_RANK)) {
    throw new Refusal('PRIVATE_REFUSED');
  }
}

export const privateChat: Operations = {
  DM_SEND: forMember(
    { ...messageFields, toNameId: nameId, clientMsgId: optional(text(100)) },
    ({ state, member }, { toNameId, ...message }) => {
      const to = state.correspondent(toNameId);
      if (!to) throw new Refusal('USER_NOT_FOUND');
      requireMayWrite(member, state.find(toNameId));
      requireSendable(member, message);
      // Copied at the time of sending, so a waiting message keeps the nickname and rank that the
      // writer had then.
      const from = {
        nameId: member.nameId,
        nickname: member.nickname,
        type: member.authority.rank,
        fileType: member.fileType,
      };
      return { id: state.privateMessages.send(from, to, message) };
    },
  ),

  DM_PULL: forMember(
    { limit: optional(integer(1, 1000)) },
    ({ state, member }, { limit = 50 }) =>
      new Reply('DM_PULL_OK', {
        messages: state.privateMessages.waitingFor(member.nameId, limit),
      }),
  ),

  DM_ACK: forMember({ ids }, ({ state, member }, request) => {
    state.privateMessages.acknowledge(member.nameId, request.ids);
    return {};
  }),

  DM_CONTROL: forMember(
    { action: oneOf('read', 'open', 'close'), ids: optional(ids) },
    ({ state, member }, request) => {
      if (request.action === 'read') {
        state.privateMessages.markRead(member.nameId, request.ids ?? []);
      }
      return {};
    },
  ),
};
