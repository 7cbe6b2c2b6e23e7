import { autorun, runInAction } from 'mobx';
import { PUBLIC_ROOM } from '../model/conversations';
import { model } from '../model/model';
import { normNick } from '../model/nicknames';
import type { RoomState } from '../model/room_state';
import type { Box, BoxValue } from '../platform/boxes';
import { platform } from '../platform/platform';
import { randomHex } from '../text/hex';
import { KeptLines } from './kept_lines';
import type { Scope } from './scope';
import { bringBackParts, type KeptParts, readParts } from './stay_parts';

/** Who was where. */
interface Whose {
  readonly room: string;
  readonly name: string;
}

/** One stay on the device. */
interface KeptStay extends Whose {
  /** When the user was last there. */
  readonly seenAt: number;
  readonly parts: KeptParts;
  /** The private lines in their order. */
  readonly lines: readonly number[];
}

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
/** Not every letter is written by itself. */
const PAUSE_MS = 300;

/** Not the tab's own: a notification may open another one. */
const openBox = () => platform.boxes.openSecret('stays');

/** Writes down what the user has in the room, as it changes. */
class StayWriter {
  private readonly lines: KeptLines;
  private writing: Promise<boolean> = Promise.resolve(true);
  private next: Promise<boolean> | null = null;
  private isOver = false;

  constructor(
    private readonly box: Box,
    private readonly id: string,
    private readonly whose: Whose,
    readonly room: RoomState,
  ) {
    this.lines = new KeptLines(box, id);
  }

  bringBack({ parts, lines }: KeptStay): void {
    const { room } = this;
    bringBackParts(room, parts);
    room.privateLines.replaceAll(this.lines.read(lines));
    room.privateLines.repaint();
    room.conversations.repaint();
    if (!room.openConversation) room.openConversationId = PUBLIC_ROOM;
  }

  /** Until the scope ends. */
  follow(scope: Scope): void {
    let writtenAt = Number.NEGATIVE_INFINITY;
    const scheduler = (run: () => void) => {
      const passed = Math.abs(platform.clock.now() - writtenAt);
      scope.after(Math.max(PAUSE_MS - passed, 0), run);
    };
    const write = () => {
      writtenAt = platform.clock.now();
      readParts(this.room);
      this.room.privateLines.watched();
      void this.write();
    };
    scope.own(autorun(write, { scheduler }));
    scope.every(HOUR_MS, () => void this.write());
  }

  /** Whether all that there is by now has reached the device. */
  write(): Promise<boolean> {
    // What comes while something is being written goes out together after it.
    this.next ??= this.writing.then(() => {
      this.next = null;
      this.writing = this.writeNow().then(
        () => true,
        (error) => {
          console.debug('[Kept stay]', error);
          return false;
        },
      );
      return this.writing;
    });
    return this.next;
  }

  /** What would still be written, isn't. */
  end(): void {
    this.isOver = true;
  }

  forget(): Promise<void> {
    this.end();
    return forgetStay(this.box, this.id);
  }

  private async writeNow(): Promise<void> {
    if (this.isOver) return;
    const { rows } = this.room.privateLines;
    const stay: KeptStay = {
      ...this.whose,
      seenAt: platform.clock.now(),
      parts: readParts(this.room),
      lines: this.lines.numbersOf(rows),
    };
    await Promise.all([
      this.lines.write(rows),
      this.box.write(this.id, stay as object as BoxValue),
    ]);
    await this.lines.removeAllBut(rows);
  }
}

let writer: StayWriter | null = null;

/**
 * What the user has in a room outlives the page, which phones end by themselves: after a reload, in
 * another tab and when the browser was ended, it is there again for the same name in the same room.
 * It goes when the user leaves the room, and after a day without them.
 */
export const keptStay = {
  /** Brings back what was kept of this stay, and keeps it from now on until the scope ends. */
  async begin(scope: Scope): Promise<void> {
    const box = await openBox().catch(() => null);
    if (!box || scope.ended) return;
    if (writer?.room === model.room) {
      writer.follow(scope);
      return;
    }
    writer?.end();
    const whose = whoseStay();
    const ofThisName = staysIn(box).filter(([, { name }]) => name === whose.name);
    const known = ofThisName.find(([, stay]) => stay.room === whose.room && !isOld(stay));
    // One name is in one room at a time: a stay in another one is over.
    for (const one of ofThisName) if (one !== known) void forgetStay(box, one[0]);
    const next = new StayWriter(box, known?.[0] ?? randomHex(8), whose, model.room);
    if (known) runInAction(() => next.bringBack(known[1]));
    next.follow(scope);
    writer = next;
  },

  /**
   * Whether all that has come by now would be there again. What the client acknowledges, the server
   * forgets: so this comes first.
   */
  async isWritten(): Promise<boolean> {
    return (await writer?.write()) ?? true;
  },

  /** The stay goes on in another tab, which keeps it from now on. */
  letGo(): void {
    writer?.end();
    writer = null;
  },

  /** The stay is over. */
  async forget(): Promise<void> {
    const last = writer;
    writer = null;
    await last?.forget();
  },

  /** Forgets the stays of those who never came back. */
  async forgetOld(): Promise<void> {
    const box = await openBox();
    const old = staysIn(box).filter(([, stay]) => isOld(stay));
    await Promise.all(old.map(([id]) => forgetStay(box, id)));
  },
};

/** A name with a password is another one than the same word for a guest. */
function whoseStay(): Whose {
  const { loginType, ownNickname, room } = model;
  const kind = loginType === '3' ? 'registered' : 'guest';
  return { room: room.number.trim(), name: `${kind} ${normNick(ownNickname)}` };
}

/** With their ids; the lines lie beside them. */
function staysIn(box: Box): readonly (readonly [string, KeptStay])[] {
  const ids = box.keys.filter((key) => !key.includes('/'));
  return ids.map((id) => [id, box.read(id) as object as KeptStay]);
}

async function forgetStay(box: Box, id: string): Promise<void> {
  const own = box.keys.filter((key) => key.startsWith(id));
  await Promise.all(own.map((key) => box.remove(key)));
}

/** The distance, since the clock of a phone can be set back. */
function isOld({ seenAt }: KeptStay): boolean {
  return Math.abs(platform.clock.now() - seenAt) > DAY_MS;
}
