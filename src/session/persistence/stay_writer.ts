import { reaction, runInAction } from 'mobx';
import { PUBLIC_ROOM } from '../../model/conversations';
import type { PrivateLine } from '../../model/lines';
import { model } from '../../model/model';
import type { RoomState } from '../../model/room_state';
import type { StorageArea, StoredValue } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import { decodeNickname } from '../../text/decode_nickname';
import type { Scope } from '../scope';
import {
  type PersistedFields,
  readFields,
  restoreFields,
  trackDelayedFields,
  trackImmediateFields,
} from './persisted_fields';
import { PersistedLines } from './persisted_lines';

/** A stay as it is stored on the device. */
export interface PersistedStay {
  /** The user's room, and their nickname as in `RoomState.keptFor`. */
  readonly room: string;
  readonly name: string;
  /** When the user was last in the room. */
  readonly seenAt: number;
  readonly parts: PersistedFields;
  /** The numbers of the private lines, in order. */
  readonly lines: readonly number[];
  /** Missing in records from older versions, which stored names as servers write them. */
  readonly areNamesRead?: true;
}

const HOUR_MS = 3_600_000;
/** The delay before saving changes that come in quick succession, such as typing. */
const TYPING_DELAY_MS = 300;

/** Saves the stay whenever it changes. */
export class StayWriter {
  private readonly lines: PersistedLines;
  private currentWrite: Promise<boolean> = Promise.resolve(true);
  private nextWrite: Promise<boolean> | null = null;
  private hasEnded = false;

  constructor(
    readonly storage: StorageArea,
    readonly id: string,
    private readonly room: RoomState,
  ) {
    this.lines = new PersistedLines(storage, id);
  }

  /** Replaces the state of the room with the stored one. */
  restore({ name, parts, lines, areNamesRead }: PersistedStay): void {
    const { room } = this;
    const previousPeer = room.openPeerNickname;
    runInAction(() => {
      room.keptFor = name;
      restoreFields(room, parts);
      room.privateLines.replaceAll(this.lines.read(lines));
      if (!areNamesRead) readNames(room);
      // In another page, the same id may have been given to a different conversation.
      const isSame =
        room.openConversation && (!previousPeer || room.openPeerNickname === previousPeer);
      if (!isSame) room.openConversationId = PUBLIC_ROOM;
    });
  }

  /** Saves changes until the scope ends. Changes that haven't been written by then are dropped. */
  start(scope: Scope): void {
    scope.addCleanup(() => {
      this.hasEnded = true;
    });
    const write = () => void this.write();
    scope.addCleanup(
      reaction(() => trackImmediateFields(this.room), write, { fireImmediately: true }),
    );
    const scheduler = (run: () => void) => void scope.after(TYPING_DELAY_MS, run);
    scope.addCleanup(reaction(() => trackDelayedFields(this.room), write, { scheduler }));
    scope.every(HOUR_MS, write);
  }

  /** Stores the current state. Resolves with true if it is safely stored on the device. */
  write(): Promise<boolean> {
    // Changes made during a write are saved together afterwards.
    this.nextWrite ??= this.currentWrite.then(async () => {
      // A page that was suspended may have lost the stay without knowing it, and would overwrite newer data.
      await platform.instanceLocks.awaitLossNotifications();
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
        this.storage.write(this.id, stay as object as StoredValue),
      ]);
      await this.lines.removeAllBut(rows);
      return this.storage.isPersistent;
    } catch (error) {
      console.debug('[Persisted stay]', error);
      return false;
    }
  }
}

function readNames({ conversations, privateLines }: RoomState): void {
  const peerIds = new Map(conversations.rows.map(({ id, peerNameId }) => [id, peerNameId]));
  for (const peer of conversations.rows) {
    const peerNickname = decodeNickname(peer.peerNickname, peer.peerNameId);
    if (peer.isPrivate) conversations.change(peer, { peerNickname });
  }
  const read = (line: PrivateLine): PrivateLine => {
    // Lines are stored before the stay, so an interrupted write may already have converted these names.
    if (line.kind !== 'message' || line.writtenSender) return line;
    const { sender: writtenSender, reply } = line;
    const nameId = line.delivery ? model.ownNameId : peerIds.get(line.conversationId);
    const sender = decodeNickname(writtenSender, nameId);
    return {
      ...line,
      sender,
      writtenSender,
      reply: reply && { ...reply, name: decodeNickname(reply.name) },
    };
  };
  privateLines.replaceAll(privateLines.rows.map(read));
}
