import { randomUUID } from 'node:crypto';
import { Refusal } from '../protocol/refusal';
import { RecentMap } from '../shared/recent_map';
import type { Member } from './member';
import { ADMIN_RANK, hasRight, OWNER_RANK } from './rights';
import type { Room } from './room';

/** As many messages as a phone keeps, so that authors can delete any message that they still see. */
const MAX_REMEMBERED = 11_000;

type Writer = Pick<Member, 'nameId' | 'nickname' | 'rank'>;

const describeActor = ({ nickname, rank }: Member) => ({ nickname, type: rank });

/** The public chat in a room. Stores who wrote the latest messages, but not their content. */
export class PublicChat {
  private readonly writers = new RecentMap<string, Writer>(MAX_REMEMBERED);

  constructor(private readonly room: Room) {}

  say(writer: Member, content: { text: string }): void {
    const id = randomUUID();
    const { nameId, nickname, rank } = writer;
    this.writers.set(id, { nameId, nickname, rank });
    this.room.push('CHAT_MSG', { id, from: writer.describeSender(), ...content });
  }

  announce(actor: Member, text: string, popup: boolean, adminsOnly: boolean): void {
    if (!hasRight(actor.authority, 'announce')) throw new Refusal('FORBIDDEN');
    if (!text.trim()) throw new Refusal('MESSAGE_EMPTY');
    this.room.push(
      'CHAT_CONTROL_EVENT',
      { action: 'announce_public', text, popup, adminsOnly, actor: describeActor(actor) },
      ({ rank }) => !adminsOnly || rank >= ADMIN_RANK,
    );
  }

  clear(actor: Member): void {
    if (!hasRight(actor.authority, 'clearText')) throw new Refusal('FORBIDDEN');
    this.writers.clear();
    const event = { action: 'clear_public', actor: describeActor(actor) };
    this.room.push('CHAT_CONTROL_EVENT', event);
    this.room.push('CHAT_MSG', {
      id: randomUUID(),
      kind: 'system',
      code: 'TEXT_CLEARED',
      text: 'Text cleared',
      actorNickname: actor.nickname,
    });
  }

  /** Deletes the actor's own message or, with the right to clear the text, another member's. */
  delete(actor: Member, messageId: string): void {
    const writer = this.writers.get(messageId);
    if (!writer) throw new Refusal('MESSAGE_NOT_FOUND');
    if (writer.nameId !== actor.nameId) {
      if (!hasRight(actor.authority, 'clearText')) throw new Refusal('FORBIDDEN');
      if (writer.rank >= OWNER_RANK && actor.rank < OWNER_RANK) {
        throw new Refusal('OWNER_PROTECTED');
      }
    }
    this.writers.delete(messageId);
    this.room.push('CHAT_CONTROL_EVENT', {
      action: 'delete_public',
      messageId,
      senderNick: writer.nickname,
      actor: describeActor(actor),
    });
  }
}
