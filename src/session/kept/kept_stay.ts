import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { Box } from '../../platform/boxes';
import { platform } from '../../platform/platform';
import { sessionRecord } from '../../remote/session_record';
import { randomHex } from '../../text/hex';
import type { Scope } from '../scope';
import { type KeptStay, StayWriter, type Whose } from './stay_writer';

const DAY_MS = 24 * 3_600_000;

/** Not the tab's own: a notification may open another one. */
const openBox = () => platform.boxes.openSecret('stays');

let writer: StayWriter | null = null;

/**
 * What the user has in a room outlives the page, which phones end by themselves: after a reload, in
 * another tab and when the browser was ended, it is there again for the same name in the same room.
 * It goes when the user leaves the room, and after a day without them.
 */
export const keptStay = {
  /** Brings back what was kept of this stay, and keeps it from now on until the scope ends. */
  async begin(scope: Scope): Promise<void> {
    const { room } = model;
    if (writer?.room === room) {
      writer.follow(scope);
      return;
    }
    keptStay.letGo();
    const [box, whose] = await Promise.all([openBox().catch(() => null), whoseStay()]);
    if (!box || scope.ended) return;
    const isSame = ([id, stay]: Entry) =>
      id === room.keptAs || (stay.room === whose.room && stay.name === whose.name);
    const known = staysIn(box).find((entry) => isSame(entry) && !isOld(entry[1]));
    const [id, stay] = known ?? [randomHex(8), null];
    const next = new StayWriter(box, id, stay ?? whose, room);
    if (stay) next.bringBack(stay);
    room.keptAs = id;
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
    keptStay.letGo();
    if (last) await forgetStay(last.box, last.id);
  },

  /** Forgets the stays of those who never came back. */
  async forgetOld(): Promise<void> {
    const box = await openBox();
    const old = staysIn(box).filter(([, stay]) => isOld(stay));
    await Promise.all(old.map(([id]) => forgetStay(box, id)));
  },
};

/**
 * A name with a password is another one than the same word for a guest, and neither is somebody
 * else's who signs in on this device.
 */
async function whoseStay(): Promise<Whose> {
  const { loginType, ownNickname, room } = model;
  const account = (await sessionRecord.read().catch(() => null))?.id ?? '';
  const kind = loginType === '3' ? 'registered' : 'guest';
  const name = JSON.stringify([account, kind, normNick(ownNickname)]);
  return { room: room.number.trim(), name };
}

type Entry = readonly [id: string, stay: KeptStay];

/** The lines lie beside them. */
function staysIn(box: Box): readonly Entry[] {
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
