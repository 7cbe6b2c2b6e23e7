import { reaction, when } from 'mobx';
import { model } from '../../model/model';
import { normNick } from '../../model/nicknames';
import type { RoomState } from '../../model/room_state';
import { sleep, timeSince } from '../../platform/clock';
import type { StorageArea } from '../../platform/device_storage';
import { platform } from '../../platform/platform';
import { sessionRecord } from '../../remote/session_record';
import { randomHex } from '../../text/hex';
import { changeJoinState } from '../join_state_changes';
import { Scope } from '../scope';
import { type PersistedStay, StayWriter } from './stay_writer';

const DAY_MS = 24 * 3_600_000;
const LOCK_CHECK_MS = 4000;

/** Shared by all tabs, since a notification may open another tab than the one that had the stay. */
const openArea = () => platform.storage.openEncrypted('stays', { reload: true });

/** Lasts for as long as this page has the stay, or is claiming it. */
let currentClaim = new Scope();
let writer: StayWriter | null = null;

/**
 * Stores what the user has in a room, since phones kill pages on their own. It is restored after a
 * reload, in another tab and after a restart of the browser, for the same nickname in the same room.
 *
 * Of all pages on the device, only one has the stay of a nickname: it stores the newest data, and only
 * there the stay can end. The other pages stay readable until the user continues in one of them. A stay
 * that no page has is deleted after a day.
 */
export const persistedStay = {
  /**
   * Claims the stay for this page, restores it, and stores it from now on. If another page has the
   * stay, it remains there. With `isReturning`, the user continues it in this page instead, however
   * old it is.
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
        // Saves the latest state, which the other page restores.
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
    // Games that were played in another room since then are newer.
    if (!isReturning) room.ownGames = { ...room.ownGames, ...ownGames };
    room.activePage = 'this page';
    room.endsWithPage = !storage.isPersistent;
    writer.start(claim);
  },

  /**
   * Whether everything received so far is stored. Call this before acknowledging messages, since the
   * server deletes them then.
   */
  async flush(): Promise<boolean> {
    return (await writer?.write()) ?? false;
  },

  /** The stay remains on the device, where this page or another one can restore it. */
  release(): void {
    currentClaim.end();
  },

  /** Deletes the stay, unless it continues in another page. */
  async remove(): Promise<void> {
    const { room } = model;
    const last = writer;
    const hadClaim = !currentClaim.ended;
    persistedStay.release();
    // The storage finishes what is still being written before it removes anything.
    if (last) await removeStay(last.storage, last.id);
    // Also deletes a stay that wasn't restored, for example because the user left too soon.
    if (hadClaim && !last?.storage.isPersistent) await removeUnclaimed(belongsTo(room));
  },

  /** Deletes the stays of users who never returned, but none that another page is about to claim. */
  removeExpired: () => removeUnclaimed(isOld, { onlyIfFree: true }),

  /** Whether another page has a stay under this nickname. */
  isOpenElsewhere: async () => isTaken(await lockNameOf(model.room)),
};

/** In a page that has lost the stay, keeps `activePage` up to date until the page claims it again. */
async function watchOtherPage(room: RoomState, name: string, claim: Scope): Promise<void> {
  for (
    let isOpenElsewhere = true;
    model.room === room && currentClaim === claim;
    isOpenElsewhere = await isTaken(name)
  ) {
    room.activePage = isOpenElsewhere ? 'another page' : 'nobody';
    await sleep(platform.clock, LOCK_CHECK_MS);
    // A phone in the background isn't woken up for this.
    await when(() => model.isAppInForeground);
  }
}

async function isTaken(name: string): Promise<boolean> {
  const release = await platform.instanceLocks.claim(name);
  release?.();
  return release === null;
}

/**
 * The lock of the user's nickname, which can be in only one room at a time. `keptFor` stays the same if
 * the server writes the nickname differently.
 */
async function lockNameOf(room: RoomState): Promise<string> {
  if (room.keptFor === '') {
    // A name that is used with its password differs from the same word used by a guest, and each
    // account on this device has its own stays.
    const account = (await sessionRecord.read().catch(() => null))?.id ?? '';
    const kind = model.loginType === '3' ? 'registered' : 'guest';
    room.keptFor = JSON.stringify([account, kind, normNick(model.ownNickname)]);
  }
  return lockNameFor(room.keptFor);
}

const lockNameFor = (name: string) => `room of ${JSON.parse(name)[2]}`;

/** The stored stay that the user continues in the room. */
function findStay(
  storage: StorageArea,
  room: RoomState,
  isReturning: boolean,
): StoredStay | undefined {
  const stays = storedStays(storage).sort((one, other) => ageOf(one) - ageOf(other));
  const found = stays.find((stay) => belongsTo(room)(stay) && (isReturning || !isOld(stay)));
  if (found || !isReturning) return found;
  // The user may have signed in since the other page began the stay. That page had the newest one under
  // this nickname.
  const withoutAccount = (name: string) => name.slice(name.indexOf(','));
  const last = stays.find(({ name }) => withoutAccount(name) === withoutAccount(room.keptFor));
  return last?.room === room.number ? last : undefined;
}

type StoredStay = PersistedStay & { readonly id: string };

/** Keys with a slash belong to the lines of a stay. */
function storedStays(storage: StorageArea): StoredStay[] {
  const ids = storage.keys.filter((key) => !key.includes('/'));
  return ids.map((id) => {
    const stay = storage.read(id) as object as PersistedStay;
    // Older versions stored wide gaps in names as they were typed.
    return { ...stay, name: stay.name.replace(/\s+/g, ' '), id };
  });
}

/** Deletes the matching stays that no page has. */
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
