import { autorun, reaction, runInAction } from 'mobx';
import { PUBLIC_ROOM } from '../../model/conversations';
import type { PrivateLine } from '../../model/lines';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import type { BoxValue, StorageBox } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import { readNickname } from '../../text/read_nickname';
import type { Scope } from '../scope';
import {
  type PersistedFields,
  readFields,
  restoreFields,
  watchOthers,
  watchPaused,
} from './persisted_fields';
import { PersistedLines } from './persisted_lines';

/** One stay on the device. */
export interface PersistedStay {
  /** Where somebody was, and as whom. */
  readonly room: string;
  readonly name: string;
  /** When the user was last there. */
  readonly seenAt: number;
  readonly parts: PersistedFields;
  /** The private lines in their order. */
  readonly lines: readonly number[];
  /** An older version kept names as servers write them. */
  readonly areNamesRead?: true;
}

const HOUR_MS = 3_600_000;
/** For what is being typed. */
const TYPING_DELAY_MS = 300;

/** Writes down what the user has in the room, as it changes. */
export class StayWriter {
  private readonly lines: PersistedLines;
  private currentWrite: Promise<boolean> = Promise.resolve(true);
  private nextWrite: Promise<boolean> | null = null;
  private hasEnded = false;

  constructor(
    readonly box: StorageBox,
    readonly id: string,
    private readonly room: RoomState,
  ) {
    this.lines = new PersistedLines(box, id);
  }

  /** Puts what was kept into the place of what the room has. */
  bringBack({ name, parts, lines, areNamesRead }: PersistedStay): void {
    const { room } = this;
    const previousPeer = room.openPeer;
    runInAction(() => {
      room.keptFor = name;
      restoreFields(room, parts);
      room.privateLines.replaceAll(this.lines.read(lines));
      if (!areNamesRead) readNames(room);
      // Another page may have begun another conversation under the same id.
      const isSame = room.openConversation && (!previousPeer || room.openPeer === previousPeer);
      if (!isSame) room.openConversationId = PUBLIC_ROOM;
    });
  }

  /** Until the scope ends. What would still be written then, isn't. */
  follow(scope: Scope): void {
    scope.addCleanup(() => {
      this.hasEnded = true;
    });
    const write = () => void this.write();
    scope.addCleanup(
      autorun(() => {
        watchOthers(this.room);
        write();
      }),
    );
    const scheduler = (run: () => void) => void scope.after(TYPING_DELAY_MS, run);
    scope.addCleanup(reaction(() => watchPaused(this.room), write, { scheduler }));
    scope.every(HOUR_MS, write);
  }

  /** Whether all that there is by now has reached the device. */
  write(): Promise<boolean> {
    // What comes while something is being written goes out together after it.
    this.nextWrite ??= this.currentWrite.then(async () => {
      // A page that has slept would write over what is newer.
      await platform.instanceLocks.hearLosses();
      this.nextWrite = null;
      this.currentWrite = this.hasEnded ? Promise.resolve(false) : this.writeNow();
      return this.currentWrite;
    });
    return this.nextWrite;
  }

  private async writeNow(): Promise<boolean> {
    const { room } = this;
    const { rows } = room.privateLines;
    const stay: PersistedStay = {
      room: room.number,
      name: room.keptFor,
      seenAt: platform.clock.now(),
      parts: readFields(room),
      lines: this.lines.numbersOf(rows),
      areNamesRead: true,
    };
    try {
      await Promise.all([
        this.lines.write(rows),
        this.box.write(this.id, stay as object as BoxValue),
      ]);
      await this.lines.removeAllBut(rows);
      return this.box.isPersistent;
    } catch (error) {
      console.debug('[Persisted stay]', error);
      return false;
    }
  }
}

function readNames({ conversations, privateLines }: RoomState): void {
  const peerIds = new Map(conversations.rows.map(({ id, peerNameId }) => [id, peerNameId]));
  for (const peer of conversations.rows) {
    const peerNickname = readNickname(peer.peerNickname, peer.peerNameId);
    if (peer.isPrivate) conversations.change(peer, { peerNickname });
  }
  const read = (line: PrivateLine): PrivateLine => {
    // The lines are written down before the stay: these may have been read last time.
    if (line.kind !== 'message' || line.writtenSender) return line;
    const { sender: writtenSender, reply } = line;
    const nameId = line.delivery ? model.ownNameId : peerIds.get(line.conversationId);
    const sender = readNickname(writtenSender, nameId);
    return {
      ...line,
      sender,
      writtenSender,
      reply: reply && { ...reply, name: readNickname(reply.name) },
    };
  };
  privateLines.replaceAll(privateLines.rows.map(read));
}
