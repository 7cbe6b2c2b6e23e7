import type { Model } from '../model/model';
import { isSameForServers } from '../model/nicknames';
import type { StorageArea } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { sessionStore } from '../remote/session_store';
import { toLatinDigits } from '../text/digits';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../text/lenient_json';
import { AVATAR_COUNT } from '../ui/avatar_icon';
import type { OwnedName } from './entitlements';

const AREA = 'login_store';
const LAST_PROFILE = 'last_profile';
const SAVED_PROFILES = 'profiles';
const AVATAR = 'current_avatar';
const SERVER_NAMES = 'server_names';

/**
 * Room passwords by room number. null means that the password was deleted when its account signed out;
 * the user is told this once. "" means that there is none, which is an error only if the login requires
 * one.
 */
type RoomPasswords = Readonly<Record<string, string | null>>;

/** The key under which an older version saved a single password for all rooms. */
const ANY_ROOM = '';

/** An identity with which the user has entered a room. */
export interface LoginProfile {
  /** The nickname, without leading or trailing spaces. */
  readonly name: string;
  readonly avatar: number;
  readonly roomPasswords: RoomPasswords;
  /**
   * Room passwords that were entered while an account was signed in. They are protected by the account's
   * lock, and deleted when the account signs out.
   */
  readonly accountPasswords: RoomPasswords;
  readonly namePassword: string;
  /**
   * The id of the account's protected name that this login uses, with or without a password; 0 if it
   * uses none.
   */
  readonly serverNameId: number;
  readonly loginType: Model['loginType'];
  /**
   * The id of the account that owns the name, set when that account signs out. Other users can't see the
   * login.
   */
  readonly account?: string;
}

type ServerName = Pick<OwnedName, 'nameId' | 'title'>;

/** Returns the index, or 0 if there is no avatar icon with this index. */
export function safeAvatarIndex(index: number): number {
  return index >= 0 && index < AVATAR_COUNT ? index : 0;
}

/**
 * Returns the room passwords of a login that is about to enter this room. A password that an older
 * version saved for all rooms is assigned to this room.
 */
export function assignRoomPassword(
  roomNumber: string,
  { [ANY_ROOM]: anyRoomPassword, ...others }: RoomPasswords,
): RoomPasswords {
  return anyRoomPassword ? { [roomNumber]: anyRoomPassword, ...others } : others;
}

/** Returns the login without the passwords that must not outlast the account's session. */
export function withoutAccountPasswords(profile: LoginProfile): LoginProfile {
  return {
    ...profile,
    ...(profile.serverNameId && { namePassword: '' }),
    roomPasswords: { ...profile.roomPasswords, ...clearedPasswords(profile) },
    accountPasswords: {},
  };
}

/** The identities with which the user enters rooms. Passwords are stored separately and encrypted. */
export const loginProfiles = {
  /** Loads the last avatar that the user chose, which is saved separately from the profiles. */
  async loadAvatar(): Promise<number> {
    return safeAvatarIndex(integerOf((await open()).records.read(AVATAR)));
  },

  async saveAvatar(avatar: number): Promise<void> {
    await (await open()).records.write(AVATAR, avatar);
  },

  /** Loads the last login; null if there is none or it belongs to another account. */
  async loadLastProfile(): Promise<LoginProfile | null> {
    const { last } = await readAll();
    return last && (await visibleToCurrentUser())(last) ? last : null;
  },

  async saveLastProfile(profile: LoginProfile | null): Promise<void> {
    const { records } = await open();
    await savePasswords(LAST_PROFILE, profile);
    await (profile ? records.write(LAST_PROFILE, recordOf(profile)) : records.remove(LAST_PROFILE));
  },

  /** Loads the logins that the user has saved, newest first. */
  async loadProfiles(): Promise<readonly LoginProfile[]> {
    return (await readAll()).saved.filter(await visibleToCurrentUser());
  },

  /**
   * Saves the profile. If there is already one with the same name, it is replaced, but its passwords for
   * other rooms are kept.
   */
  async saveProfile(profile: LoginProfile): Promise<void> {
    const earlier = (await readAll()).saved.find(({ name }) => name === profile.name);
    const passwords = {
      roomPasswords: { ...earlier?.roomPasswords, ...profile.roomPasswords },
      accountPasswords: { ...earlier?.accountPasswords, ...profile.accountPasswords },
    };
    await saveProfiles([{ ...profile, ...passwords }, ...(await readOthers(profile))]);
  },

  async removeProfileAt(index: number): Promise<void> {
    const removed = (await loginProfiles.loadProfiles())[index];
    if (removed) await saveProfiles(await readOthers(removed));
  },

  /**
   * Saves the account's protected names. A login with one of these names belongs to the account,
   * whenever it was saved.
   */
  async saveServerNames(names: readonly ServerName[]): Promise<void> {
    await (await open()).records.write(
      SERVER_NAMES,
      names.map(({ nameId, title }) => ({ nameId, title })),
    );
  },

  /**
   * Resolves with the signed-in account's protected name that matches the nickname. Undefined if there
   * is none, or if the account's names aren't known yet.
   */
  async findServerName(nickname: string): Promise<ServerName | undefined> {
    if (!(await sessionStore.read())) return undefined;
    return findByNickname(serverNamesIn((await open()).records), nickname);
  },

  /**
   * Changes all saved logins with one of these protected names, and deletes those for which `change`
   * returns null. Never rejects.
   */
  async changeByNameIds(
    ids: readonly string[],
    change: (profile: LoginProfile) => Partial<LoginProfile> | null,
  ): Promise<void> {
    const applyChange = (profile: LoginProfile) => {
      if (!ids.includes(String(profile.serverNameId))) return profile;
      const changes = change(profile);
      return changes && { ...profile, ...changes };
    };
    await changeAll(applyChange).catch((error) => console.debug('[Login profiles]', error));
  },

  /**
   * Saves the password that the user has just entered this room with, in all their saved logins with the
   * same name.
   */
  async saveRoomPassword(room: string, login: LoginProfile): Promise<void> {
    const isShown = await visibleToCurrentUser();
    await changeAll((profile) =>
      profile.name === login.name && isShown(profile)
        ? {
            ...profile,
            roomPasswords: withPasswordFrom(room, login.roomPasswords, profile.roomPasswords),
            accountPasswords: withPasswordFrom(
              room,
              login.accountPasswords,
              profile.accountPasswords,
            ),
          }
        : profile,
    );
  },

  /** Updates a changed room password in all saved logins that had the old password for this room. */
  async replaceRoomPassword(room: string, old: string, renewed: string): Promise<void> {
    const renew = (passwords: RoomPasswords) =>
      passwords[room] && toLatinDigits(passwords[room]) === toLatinDigits(old)
        ? { ...passwords, [room]: renewed }
        : passwords;
    await changeAll((profile) => ({
      ...profile,
      roomPasswords: renew(profile.roomPasswords),
      accountPasswords: renew(profile.accountPasswords),
    }));
  },

  /**
   * Called when signing out. Logins that use the account's names lose their passwords, and are hidden
   * until the account signs in again. Room passwords that were entered while the account was signed in
   * are deleted, too, so that the next person to use the phone is asked for them.
   */
  async dropAccountPasswords(account: string): Promise<void> {
    const dropPasswords = (profile: LoginProfile) => ({
      ...withoutAccountPasswords(profile),
      ...(profile.serverNameId && { account: profile.account ?? account }),
    });
    await changeAll(dropPasswords).catch((error) => console.debug('[Login profiles]', error));
    await (await open()).records.remove(SERVER_NAMES);
  },
};

async function open(): Promise<{ records: StorageArea; passwords: StorageArea }> {
  const [records, passwords] = await Promise.all([
    platform.storage.open(AREA),
    platform.storage.openEncrypted(AREA),
  ]);
  return { records, passwords };
}

/** Reads all logins, including those of other accounts. */
async function readAll(): Promise<{ last: LoginProfile | null; saved: readonly LoginProfile[] }> {
  const { records, passwords } = await open();
  const isSignedIn = (await sessionStore.read()) !== null;
  const read = (record: JsonObject, passwordKey: string) =>
    profileOf(record, passwords.read(passwordKey), serverNamesIn(records), isSignedIn);
  const last = records.read(LAST_PROFILE);
  return {
    last: isJsonObject(last) ? read(last, LAST_PROFILE) : null,
    saved: listOf(records.read(SAVED_PROFILES))
      .filter(isJsonObject)
      .map((record) => read(record, passwordKey(textOf(record.name)))),
  };
}

async function readOthers({ name }: LoginProfile): Promise<readonly LoginProfile[]> {
  return (await readAll()).saved.filter((profile) => profile.name !== name);
}

/** Returns a filter for the logins that the current user may see. */
async function visibleToCurrentUser(): Promise<(profile: LoginProfile) => boolean> {
  const user = await sessionStore.read();
  return ({ account }) => !account || account === user?.id;
}

/** Replaces each login with the result of `change`, or deletes the login if that is null. */
async function changeAll(change: (profile: LoginProfile) => LoginProfile | null): Promise<void> {
  const { last, saved } = await readAll();
  await Promise.all([
    last && loginProfiles.saveLastProfile(change(last)),
    saveProfiles(saved.flatMap((profile) => change(profile) ?? [])),
  ]);
}

/**
 * Saves the profiles. Writes new passwords before the profiles, and deletes old ones afterwards, so that
 * a failure in between loses no password.
 */
async function saveProfiles(profiles: readonly LoginProfile[]): Promise<void> {
  const { records, passwords } = await open();
  const profilesByKey = new Map(profiles.map((profile) => [passwordKey(profile.name), profile]));
  await Promise.all([...profilesByKey].map(([key, profile]) => savePasswords(key, profile)));
  await records.write(SAVED_PROFILES, profiles.map(recordOf));
  const removed = passwords.keys.filter((key) => key !== LAST_PROFILE && !profilesByKey.has(key));
  await Promise.all(removed.map((key) => passwords.remove(key)));
}

async function savePasswords(key: string, profile: LoginProfile | null): Promise<void> {
  const { passwords } = await open();
  if (!profile) return passwords.remove(key);
  const {
    roomPasswords: passRoom,
    accountPasswords: passAccount,
    namePassword: passName,
  } = profile;
  const isAny = passName || Object.keys({ ...passRoom, ...passAccount }).length > 0;
  await (isAny ? passwords.write(key, { passRoom, passAccount, passName }) : passwords.remove(key));
}

/**
 * Returns the replacements for the deleted passwords: null in a login with one of the account's names,
 * which reappears only with the account, and "" in other logins, which the next person to use the phone
 * can see.
 */
function clearedPasswords({ accountPasswords, serverNameId }: LoginProfile): RoomPasswords {
  const rooms = Object.keys(accountPasswords).filter((room) => accountPasswords[room]);
  return Object.fromEntries(rooms.map((room) => [room, serverNameId ? null : '']));
}

/** Returns `passwords` with this room's entry taken from `entered`. */
function withPasswordFrom(
  room: string,
  entered: RoomPasswords,
  passwords: RoomPasswords,
): RoomPasswords {
  const { [room]: _, ...others } = passwords;
  const password = entered[room];
  return password === undefined ? others : { ...others, [room]: password };
}

function passwordKey(name: string): string {
  return `profile/${name}`;
}

function recordOf({ name, avatar, loginType, serverNameId, account }: LoginProfile) {
  return { name, avatar, loginType, serverNameId, ...(account && { account }) };
}

function serverNamesIn(records: StorageArea): readonly ServerName[] {
  return (records.read(SERVER_NAMES) ?? []) as unknown as readonly ServerName[];
}

function findByNickname(names: readonly ServerName[], nickname: string): ServerName | undefined {
  return names.find(({ title }) => isSameForServers(nickname, title));
}

function profileOf(
  record: JsonObject,
  passwords: unknown,
  serverNames: readonly ServerName[],
  isSignedIn: boolean,
): LoginProfile {
  const { name, avatar, loginType, serverNameId } = record;
  const { passRoom, passAccount, passName } = objectOf(passwords);
  const storedPasswords = (
    typeof passRoom === 'string' ? { [ANY_ROOM]: passRoom } : objectOf(passRoom)
  ) as RoomPasswords;
  // An older version didn't save whose passwords these are. If an account is signed in, they may belong to it.
  const isOwnerKnown = isJsonObject(passAccount) || !isSignedIn;
  return {
    name: textOf(name),
    avatar: safeAvatarIndex(integerOf(avatar)),
    roomPasswords: isOwnerKnown ? storedPasswords : {},
    accountPasswords: isOwnerKnown ? (objectOf(passAccount) as RoomPasswords) : storedPasswords,
    // Don't trim the password, because it may begin or end with a space.
    namePassword: typeof passName === 'string' ? passName : '',
    loginType: loginType === '2' || loginType === '3' ? loginType : '1',
    serverNameId:
      integerOf(serverNameId) ||
      (loginType === '3' && findByNickname(serverNames, textOf(name))?.nameId) ||
      0,
    account: textOf(record.account) || undefined,
  };
}
