import { Push } from '../protocol/push';
import { Refusal } from '../protocol/refusal';
import type { Member } from '../rooms/member';
import { RecentMap } from '../shared/recent_map';
import type { Correspondent } from './names';

const MAX_MESSAGES = 10_000;
/** Far more messages than a client can have in transit when it loses the connection. */
const MAX_CLIENT_IDS_PER_WRITER = 200;
const MAX_CORRESPONDENTS = 5000;
/**
 * Keeps the frame below the clients' limit: otherwise they would disconnect each
 * time they enter. They request the rest later.
 */
const MAX_PULL_BYTES = 200_000;

interface PrivateMessage {
  from: number;
  to: number;
  /** The content of the message; undefined once the receiver has it. */
  data?: object | undefined;
}

/** Private messages. Each is stored until the receiver has it, online or not. */
export class PrivateMessages {
  private readonly messages = new RecentMap<number, PrivateMessage>(MAX_MESSAGES);
  /** Message ids by author, and by the id that the author's client gave the message. */
  private readonly idsByClientId = new RecentMap<number, RecentMap<string, number>>(
    MAX_CORRESPONDENTS,
  );
  /** From whom members accept private messages, also while they are offline; from everybody by default. */
  readonly policies = new RecentMap<number, 'all' | 'members' | 'none'>(MAX_CORRESPONDENTS);
  // Seeded from the clock, so that ids keep rising over a restart, since clients remember them.
  private lastId = Date.now() * 1000;

  constructor(private readonly find: (nameId: number) => Member | undefined) {}

  /** Returns the id that a message got when it was first sent. Clients repeat a message if the reply was lost. */
  findRepeatedId(writer: Member, clientId: string): number | undefined {
    return this.idsByClientId.get(writer.nameId)?.get(clientId);
  }

  send(
    writer: Member,
    { nameId, nickname }: Correspondent,
    content: { text: string; clientMsgId?: string | undefined },
  ): number {
    this.lastId += 1;
    if (content.clientMsgId) {
      const ownIds =
        this.idsByClientId.get(writer.nameId) ?? new RecentMap(MAX_CLIENT_IDS_PER_WRITER);
      this.idsByClientId.set(writer.nameId, ownIds.set(content.clientMsgId, this.lastId));
    }
    const to = { nameId, nickname };
    const data = { id: this.lastId, from: writer.describeSender(), to, ...content };
    this.messages.set(this.lastId, { from: writer.nameId, to: nameId, data });
    this.pushTo([nameId, writer.nameId], 'DM_MSG', data);
    return this.lastId;
  }

  hasWritten(writer: number, reader: number): boolean {
    for (const { from, to } of this.messages.values()) {
      if (from === writer && to === reader) return true;
    }
    return false;
  }

  /** Whether one of the two has written to the other. */
  hasConversation(one: number, other: number): boolean {
    return this.hasWritten(one, other) || this.hasWritten(other, one);
  }

  waitingFor(nameId: number, limit: number): object[] {
    const waiting: object[] = [];
    let bytes = 0;
    for (const { to, data } of this.messages.values()) {
      if (to !== nameId || !data) continue;
      bytes += Buffer.byteLength(JSON.stringify(data));
      if (waiting.length === limit || bytes > MAX_PULL_BYTES) break;
      waiting.push(data);
    }
    return waiting;
  }

  acknowledge(reader: number, ids: number[]): void {
    const delivered = ids.filter((id) => {
      const message = this.messages.get(id);
      if (message?.to !== reader || !message.data) return false;
      message.data = undefined;
      return true;
    });
    this.report('delivered', delivered);
  }

  /** Reports messages as read. The ids may include the reader's own messages, which are ignored. */
  markRead(reader: number, ids: number[]): void {
    this.report(
      'read',
      ids.filter((id) => this.messages.get(id)?.to === reader),
    );
  }

  /** Deletes a message for both members. Only its author may do so. */
  delete({ nameId, nickname, rank }: Member, id: number): void {
    const message = this.messages.get(id);
    if (message?.from !== nameId) throw new Refusal('MESSAGE_NOT_FOUND');
    this.messages.delete(id);
    this.pushTo([message.to, message.from], 'CHAT_CONTROL_EVENT', {
      action: 'delete_private',
      senderNick: nickname,
      actor: { nickname, type: rank },
      dmId: id,
    });
  }

  private report(action: 'delivered' | 'read', ids: number[]): void {
    const byWriter = new Map<number, number[]>();
    for (const id of ids) {
      const writer = this.messages.get(id)?.from ?? 0;
      byWriter.set(writer, [...(byWriter.get(writer) ?? []), id]);
    }
    for (const [writer, writersIds] of byWriter) {
      this.pushTo([writer], 'DM_CONTROL_EVENT', { action, ids: writersIds });
    }
  }

  // Omits the room number, since the two members may be in different rooms.
  private pushTo(nameIds: number[], op: string, data: object): void {
    const push = new Push(op, data);
    for (const nameId of new Set(nameIds)) this.find(nameId)?.receive(push);
  }
}
