import { reaction, when } from 'mobx';
import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { sleep, timeSince } from '../../platform/clock';
import type { StorageBox } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import { sessionRecord } from '../../remote/session_record';
import { randomHex } from '../../text/hex';
import { changeJoinState } from '../join_state_changes';
import { Scope } from '../scope';
import { type PersistedStay, StayWriter } from './stay_writer';

const DAY_MS = 24 * 3_600_000;
const LOCK_CHECK_MS = 4000;

/** Not the tab's own: a notification may open another one. */
const openBox = () => platform.storage.openEncrypted('stays', { anew: true });

/** As long as this page has the stay, or is about to. */
let currentClaim = new Scope();
let writer: StayWriter | null = null;

/**
 * What the user has in a room outlives the page, which phones end by themselves: after a reload, in
 * another tab and when the browser was ended, it is there again for the same name in the same room.
 *
 * Of all pages on the device one has the stay under a name: what it has written down is the newest,
 * and only there the stay can end. The others can be read on, until the user goes on in one of them.
 * What no page has goes after a day.
 */
export const persistedStay = {
  /**
   * Gets the stay for this page: brings back what was kept, and keeps it from now on. Where another
   * page has it, it stays there, unless the user `isBack`: they go on with it, however old it is.
   */
  async begin(isBack = false): Promise<void> {
    const { room } = model;
    if (room.isActivePage) return;
    persistedStay.release();
    const claim = new Scope();
    currentClaim = claim;
    claim.addCleanup(reaction(() => model.room, persistedStay.release));
    claim.addCleanup(() => {
      if (room.isActivePage) room.activePage = 'nobody';
      writer = null;
    });
    const name = await lockNameOf(room);
    const release = await platform.instanceLocks.claim(name, {
      takesOver: isBack,
      async onLost(isAlreadyTaken) {
        void watchOtherPage(room, name, claim);
        changeJoinState({ type: 'kept out', reason: { why: 'elsewhere' } }, room);
        // The other page finds everything as it is now.
        if (!isAlreadyTaken) await writer?.write();
        claim.end();
      },
    });
    if (!release) {
      void watchOtherPage(room, name, claim);
      return claim.end();
    }
    claim.addCleanup(release);
    const box = await openBox();
    if (claim.ended) return;
    const stored = findStay(box, room, isBack);
    writer = new StayWriter(box, stored?.id ?? randomHex(8), room);
    const { ownGames } = room;
    if (stored) writer.bringBack(stored);
    // What was played in another room since is newer.
    if (!isBack) room.ownGames = { ...room.ownGames, ...ownGames };
    room.activePage = 'this page';
    room.endsWithPage = !box.isPersistent;
    writer.follow(claim);
  },

  /**
   * Whether all that has come by now would be there again. What the client acknowledges, the server
   * forgets: so this comes first.
   */
  async flush(): Promise<boolean> {
    return (await writer?.write()) ?? false;
  },

  /** It stays on the device, where this page or another one finds it. */
  release(): void {
    currentClaim.end();
  },

  /** The stay is over, unless it went on in another page. */
  async forget(): Promise<void> {
    const { room } = model;
    const last = writer;
    const isOurs = !currentClaim.ended;
    persistedStay.release();
    // In the same box, the removal comes after what is still being written.
    if (last) await forgetStay(last.box, last.id);
    // The device may not have given it back, or not yet.
    if (isOurs && !last?.box.isPersistent) await forgetUnclaimed(belongsTo(room));
  },

  /** Forgets the stays of those who never came back, but none with which somebody is about to go on. */
  forgetOld: () => forgetUnclaimed(isOld, { onlyIfFree: true }),

  /** Whether another page has a stay under this name. */
  isElsewhere: async () => isTaken(await lockNameOf(model.room)),
};

/** A page that has lost the stay says what is true now, until it asks for it again. */
async function watchOtherPage(room: RoomState, name: string, claim: Scope): Promise<void> {
  for (
    let isOpenElsewhere = true;
    model.room === room && currentClaim === claim;
    isOpenElsewhere = await isTaken(name)
  ) {
    room.activePage = isOpenElsewhere ? 'another page' : 'nobody';
    await sleep(platform.clock, LOCK_CHECK_MS);
    // A phone in the pocket isn't woken for it.
    await when(() => model.isAppInForeground);
  }
}

async function isTaken(name: string): Promise<boolean> {
  const release = await platform.instanceLocks.claim(name);
  release?.();
  return release === null;
}

/** One name is in one room at a time. Its server may write it in another way than the user has. */
async function lockNameOf(room: RoomState): Promise<string> {
  if (room.keptFor === '') {
    // A name with a password is another one than the same word for a guest, and neither is somebody
    // else's who signs in on this device.
    const account = (await sessionRecord.read().catch(() => null))?.id ?? '';
    const kind = model.loginType === '3' ? 'registered' : 'guest';
    room.keptFor = JSON.stringify([account, kind, normNick(model.ownNickname)]);
  }
  return lockNameFor(room.keptFor);
}

const lockNameFor = (name: string) => `room of ${JSON.parse(name)[2]}`;

/** The stay with which the user goes on in the room. */
function findStay(box: StorageBox, room: RoomState, isBack: boolean): StoredStay | undefined {
  const stays = storedStays(box).sort((one, other) => ageOf(one) - ageOf(other));
  const found = stays.find((stay) => belongsTo(room)(stay) && (isBack || !isOld(stay)));
  if (found || !isBack) return found;
  // The user may have signed in since the other page began: it had the newest under this name.
  const withoutAccount = (name: string) => name.slice(name.indexOf(','));
  const last = stays.find(({ name }) => withoutAccount(name) === withoutAccount(room.keptFor));
  return last?.room === room.number ? last : undefined;
}

type StoredStay = PersistedStay & { readonly id: string };

/** Their lines lie beside them. */
function storedStays(box: StorageBox): StoredStay[] {
  const ids = box.keys.filter((key) => !key.includes('/'));
  return ids.map((id) => {
    const stay = box.read(id) as object as PersistedStay;
    // An older version has kept names with gaps as wide as they were typed.
    return { ...stay, name: stay.name.replace(/\s+/g, ' '), id };
  });
}

/** Forgets those that no page has. */
async function forgetUnclaimed(
  isOver: (stay: PersistedStay) => boolean,
  options?: { readonly onlyIfFree: boolean },
): Promise<void> {
  const box = await openBox();
  for (const { id, name } of storedStays(box).filter(isOver)) {
    const release = await platform.instanceLocks.claim(lockNameFor(name), options);
    if (release) await forgetStay(box, id);
    release?.();
  }
}

async function forgetStay(box: StorageBox, id: string): Promise<void> {
  const keys = box.keys.filter((key) => key.startsWith(id));
  await Promise.all(keys.map((key) => box.remove(key)));
}

const belongsTo =
  ({ number, keptFor }: RoomState) =>
  ({ room, name }: PersistedStay) =>
    room === number && name === keptFor;

const ageOf = ({ seenAt }: PersistedStay) => timeSince(platform.clock, seenAt);

const isOld = (stay: PersistedStay) => ageOf(stay) > DAY_MS;
