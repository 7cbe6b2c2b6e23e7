import { reaction, when } from 'mobx';
import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { sleep, timeSince } from '../../platform/clock';
import type { StorageArea } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import { sessionStore } from '../../remote/session_store';
import { randomHex } from '../../text/hex';
import { changeJoinState } from '../join_state_changes';
import { Scope } from '../scope';
import { type PersistedStay, StayWriter } from './stay_writer';

const DAY_MS = 24 * 3_600_000;
const LOCK_CHECK_MS = 4000;

/** Shared by all tabs, since tapping a notification may open a different tab than the one that had the stay. */
const openArea = () => platform.storage.openEncrypted('stays', { reload: true });

/** Active while this page has the stay or is claiming it. */
let currentClaim = new Scope();
let writer: StayWriter | null = null;

/**
 * Stores the user's private chats and other data of a stay, since phones can kill a page at any time. The
 * data is restored after a reload, in another tab and after a restart of the browser, for the same nickname
 * in the same room.
 *
 * Only one page on the device has the stay of a nickname at a time. Only this page stores new data, and
 * only there the stay can end. In other pages the user can still read, and can choose to continue there. A
 * stay that no page has is deleted after a day.
 */
export const persistedStay = {
  /**
   * Claims the stay for this page, restores it, and saves it from now on. If another page has the stay, it
   * remains there, unless `isReturning` is set: then this page takes it over, however old it is.
   */
  async begin(isReturning = false): Promise<void> {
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
      takesOver: isReturning,
      async onLost(isAlreadyTaken) {
        void watchOtherPage(room, name, claim);
        changeJoinState({ type: 'kept out', reason: { why: 'elsewhere' } }, room);
        // Saves the latest state for the other page to restore.
        if (!isAlreadyTaken) await writer?.write();
        claim.end();
      },
    });
    if (!release) {
      void watchOtherPage(room, name, claim);
      return claim.end();
    }
    claim.addCleanup(release);
    const storage = await openArea();
    if (claim.ended) return;
    const stored = findStay(storage, room, isReturning);
    writer = new StayWriter(storage, stored?.id ?? randomHex(8), room);
    const { ownGames } = room;
    if (stored) writer.restore(stored);
    // Games that were played in another room in the meantime are newer than the stored ones.
    if (!isReturning) room.ownGames = { ...room.ownGames, ...ownGames };
    room.activePage = 'this page';
    room.endsWithPage = !storage.isPersistent;
    writer.start(claim);
  },

  /**
   * Saves everything received so far, and resolves with true if that worked. Call this before acknowledging
   * messages, since the server deletes them afterwards.
   */
  async flush(): Promise<boolean> {
    return (await writer?.write()) ?? false;
  },

  /** Ends this page's claim. The stay remains on the device, where this page or another one can restore it. */
  release(): void {
    currentClaim.end();
  },

  /** Deletes the stay, unless it continues in another page. */
  async remove(): Promise<void> {
    const { room } = model;
    const last = writer;
    const hadClaim = !currentClaim.ended;
    persistedStay.release();
    // The storage finishes pending writes before it removes anything.
    if (last) await removeStay(last.storage, last.id);
    // Also deletes a stored stay that wasn't restored, for example because the user left too soon.
    if (hadClaim && !last?.storage.isPersistent) await removeUnclaimed(belongsTo(room));
  },

  /** Deletes the stays of users who never returned, except those that another page is about to claim. */
  removeExpired: () => removeUnclaimed(isOld, { onlyIfFree: true }),

  /**
   * Whether the account that was signed in at the start of the stay is signed in now. If that account isn't
   * known, any other counts, too.
   */
  async isOwnerSignedIn(): Promise<boolean> {
    const { keptFor } = model.room;
    const owner = keptFor && JSON.parse(keptFor)[0];
    const user = await sessionStore.read();
    return user !== null && (!owner || user.id === owner);
  },

  /** Whether another page has a stay with the user's current nickname. */
  isOpenElsewhere: async () => isTaken(await lockNameOf(model.room)),
};

/** Keeps `activePage` up to date in a page that has lost the stay, until this page claims it again. */
async function watchOtherPage(room: RoomState, name: string, claim: Scope): Promise<void> {
  for (
    let isOpenElsewhere = true;
    model.room === room && currentClaim === claim;
    isOpenElsewhere = await isTaken(name)
  ) {
    room.activePage = isOpenElsewhere ? 'another page' : 'nobody';
    await sleep(platform.clock, LOCK_CHECK_MS);
    // Checks only in the foreground, so that the phone can sleep.
    await when(() => model.isAppInForeground);
  }
}

async function isTaken(name: string): Promise<boolean> {
  const release = await platform.instanceLocks.claim(name);
  release?.();
  return release === null;
}

/**
 * The name of the lock for the user's nickname, which can be in only one room at a time. `keptFor` doesn't
 * change if the server writes the nickname differently.
 */
async function lockNameOf(room: RoomState): Promise<string> {
  if (room.keptFor === '') {
    // A registered name and the same name used by a guest have separate stays, and so has each account on
    // this device.
    const account = (await sessionStore.read().catch(() => null))?.id ?? '';
    const kind = model.loginType === '3' ? 'registered' : 'guest';
    room.keptFor = JSON.stringify([account, kind, normNick(model.ownNickname)]);
  }
  return lockNameFor(room.keptFor);
}

const lockNameFor = (name: string) => `room of ${JSON.parse(name)[2]}`;

/** The stored stay that the user can continue in this room. */
function findStay(
  storage: StorageArea,
  room: RoomState,
  isReturning: boolean,
): StoredStay | undefined {
  const stays = storedStays(storage).sort((one, other) => ageOf(one) - ageOf(other));
  const found = stays.find((stay) => belongsTo(room)(stay) && (isReturning || !isOld(stay)));
  if (found || !isReturning) return found;
  // The user may have signed in since the other page began the stay, so the account is ignored here. The
  // newest stay with this nickname is the one from that page.
  const withoutAccount = (name: string) => name.slice(name.indexOf(','));
  const last = stays.find(({ name }) => withoutAccount(name) === withoutAccount(room.keptFor));
  return last?.room === room.number ? last : undefined;
}

type StoredStay = PersistedStay & { readonly id: string };

/** Keys with a slash belong to the lines of a stay, not to the stay record. */
function storedStays(storage: StorageArea): StoredStay[] {
  const ids = storage.keys.filter((key) => !key.includes('/'));
  return ids.map((id) => {
    const stay = storage.read(id) as object as PersistedStay;
    // Older versions stored names with repeated spaces, as they were typed.
    return { ...stay, name: stay.name.replace(/\s+/g, ' '), id };
  });
}

/** Deletes the matching stays that no page is using. */
async function removeUnclaimed(
  isOver: (stay: PersistedStay) => boolean,
  options?: { readonly onlyIfFree: boolean },
): Promise<void> {
  const storage = await openArea();
  for (const { id, name } of storedStays(storage).filter(isOver)) {
    const release = await platform.instanceLocks.claim(lockNameFor(name), options);
    if (release) await removeStay(storage, id);
    release?.();
  }
}

async function removeStay(storage: StorageArea, id: string): Promise<void> {
  const keys = storage.keys.filter((key) => key.startsWith(id));
  await Promise.all(keys.map((key) => storage.remove(key)));
}

const belongsTo =
  ({ number, keptFor }: RoomState) =>
  ({ room, name }: PersistedStay) =>
    room === number && name === keptFor;

const ageOf = ({ seenAt }: PersistedStay) => timeSince(platform.clock, seenAt);

const isOld = (stay: PersistedStay) => ageOf(stay) > DAY_MS;
