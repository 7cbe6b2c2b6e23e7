import { reaction } from 'mobx';
import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import type { Box } from '../../platform/boxes';
import { timeSince } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { sessionRecord } from '../../remote/session_record';
import { randomHex } from '../../text/hex';
import { memory } from '../memory';
import { Scope } from '../scope';
import { type Choices, readChoices } from './stay_parts';
import { type KeptStay, StayWriter, type Whose } from './stay_writer';

const DAY_MS = 24 * 3_600_000;

/** Not the tab's own: a notification may open another one. */
const openBox = () => platform.boxes.openSecret('stays', { anew: true });

/** As long as this page has the stay, or is about to. */
let own = new Scope();
let writer: StayWriter | null = null;
let lastBeginning: Promise<unknown> = Promise.resolve();

/** The user's choices when the page last had the stay, or first asked for it. */
const lastChoices = memory<RoomState, { choices: Choices }>((room) => ({
  choices: readChoices(room),
}));

/**
 * What the user has in a room outlives the page, which phones end by themselves: after a reload, in
 * another tab and when the browser was ended, it is there again for the same name in the same room.
 * It goes when the user leaves the room, and after a day without them.
 *
 * Of all pages on the device one has the stay under a name, and what it has written down is the
 * newest. The others can be read on, until the user goes on in one of them.
 */
export const keptStay = {
  /**
   * Gets the stay for this page: brings back what was kept, and keeps it from now on. False where
   * another page has it, and is not to give it up.
   */
  begin(takesOver = false): Promise<boolean> {
    const { room } = model;
    // They are read before the user can choose anything.
    lastChoices(room);
    const isHere = lastBeginning.then(() => room.isKeptHere || begin(room, takesOver));
    lastBeginning = isHere.catch(() => {});
    return isHere;
  },

  /**
   * Whether all that has come by now would be there again. What the client acknowledges, the server
   * forgets: so this comes first.
   */
  async isWritten(): Promise<boolean> {
    return (await writer?.write()) ?? false;
  },

  /** It stays on the device, where this page or another one finds it. */
  letGo(): void {
    own.end();
  },

  /** The stay is over, unless another page has it now. */
  async forget(): Promise<void> {
    const { keptAs } = model.room;
    const last = writer;
    keptStay.letGo();
    // In the same box, the removal comes after what is still being written.
    if (last) await forgetStay(last.box, last.id);
    else if (keptAs) await forgetUnclaimed(await openBox(), keptAs);
  },

  /** Forgets the stays of those who never came back. */
  async forgetOld(): Promise<void> {
    const box = await openBox();
    const old = staysIn(box).filter(([, stay]) => isOld(stay));
    await Promise.all(old.map(([id]) => forgetUnclaimed(box, id)));
  },

  /** Whether another page has a stay under this name. */
  async isElsewhere(): Promise<boolean> {
    const release = await platform.copies.claim(claimedName());
    release?.();
    return release === null;
  },
};

async function begin(room: RoomState, takesOver: boolean): Promise<boolean> {
  keptStay.letGo();
  const hold = new Scope();
  own = hold;
  hold.own(reaction(() => model.room, keptStay.letGo));
  hold.own(() => {
    room.isKeptHere = false;
    writer = null;
  });
  const release = await platform.copies.claim(claimedName(), {
    takesOver,
    async onAsked() {
      standAside(room);
      // The other page finds everything as it is now.
      await writer?.write();
      hold.end();
    },
    onLost() {
      standAside(room);
      hold.end();
    },
  });
  if (!release) return false;
  hold.own(release);
  const [box, whose] = await Promise.all([openBox(), whoseStay()]);
  if (hold.ended) return false;
  const isSame = ([id, stay]: Entry) =>
    id === room.keptAs || (stay.room === whose.room && stay.name === whose.name);
  const known = staysIn(box).find((entry) => isSame(entry) && !isOld(entry[1]));
  const [id, stay] = known ?? [randomHex(8), null];
  writer = new StayWriter(box, id, stay ?? whose, room);
  if (stay) writer.bringBack(stay, readChoices(room, lastChoices(room).choices));
  // A page that sleeps holds on to it.
  const claimed = platform.copies.claim(id, { takesOver: true });
  void claimed.then((release) => release && hold.own(release));
  room.keptAs = id;
  room.isKeptHere = true;
  writer.follow(hold);
  return true;
}

/** Another page goes on with the stay. */
function standAside(room: RoomState): void {
  room.isKeptHere = false;
  room.entry = 'replaced';
  lastChoices(room).choices = readChoices(room);
}

/** One name is in one room at a time. */
const claimedName = () => `room of ${normNick(model.ownNickname)}`;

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

/** The page that has a stay has claimed its id, too. */
async function forgetUnclaimed(box: Box, id: string): Promise<void> {
  const release = await platform.copies.claim(id);
  if (!release) return;
  await forgetStay(box, id);
  release();
}

async function forgetStay(box: Box, id: string): Promise<void> {
  const its = box.keys.filter((key) => key.startsWith(id));
  await Promise.all(its.map((key) => box.remove(key)));
}

function isOld({ seenAt }: KeptStay): boolean {
  return timeSince(platform.clock, seenAt) > DAY_MS;
}
