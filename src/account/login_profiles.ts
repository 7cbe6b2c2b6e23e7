import type { Model } from '../model/model';
import { sameToServers } from '../model/nicknames';
import type { StorageBox } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { sessionRecord } from '../remote/session_record';
import { withLatinDigits } from '../text/digits';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  textOf,
} from '../text/lenient_json';
import { AVATAR_COUNT } from '../ui/avatar_icon';
import type { OwnedName } from './possessions';

const BOX = 'login_store';
const LAST_PROFILE = 'last_profile';
const SAVED_PROFILES = 'profiles';
const AVATAR = 'current_avatar';
const SERVER_NAMES = 'server_names';

/**
 * By the number of the room to which each belongs; null for one that went with an account, of which its names are
 * told once. "" is asked for only where nobody enters without one.
 */
type RoomPasswords = Readonly<Record<string, string | null>>;

/** An older version kept one password for all rooms. */
const ANY_ROOM = '';

/** Who somebody entered a room as. */
export interface LoginProfile {
  /** Without spaces around it. */
  readonly name: string;
  readonly avatar: number;
  readonly roomPasswords: RoomPasswords;
  /** Those that were typed while an account was signed in: they stand behind its lock, and go with it. */
  readonly accountPasswords: RoomPasswords;
  readonly namePassword: string;
  /** The id of the protected name of the user's account that it is, password or not; 0 for none. */
  readonly serverNameId: number;
  readonly loginType: Model['loginType'];
  /** Whose name it is, once that account was signed out; nobody else is shown it. */
  readonly account?: string;
}

type ServerName = Pick<OwnedName, 'nameId' | 'title'>;

/** The avatar's position among the icons, the first one for what is none. */
export function safeAvatarIndex(index: number): number {
  return index >= 0 && index < AVATAR_COUNT ? index : 0;
}

/** The passwords of a login that is about to enter the room, which gets the one of no particular room. */
export function assignRoomPassword(
  roomNumber: string,
  { [ANY_ROOM]: anyRoomPassword, ...others }: RoomPasswords,
): RoomPasswords {
  return anyRoomPassword ? { [roomNumber]: anyRoomPassword, ...others } : others;
}

/** Who the user enters rooms as. Passwords are kept apart from the rest, encrypted. */
export const loginProfiles = {
  /** The avatar that was last chosen by itself. */
  async loadAvatar(): Promise<number> {
    return safeAvatarIndex(integerOf((await open()).records.read(AVATAR)));
  },

  async saveAvatar(avatar: number): Promise<void> {
    await (await open()).records.write(AVATAR, avatar);
  },

  /** Who the user was last, null before the first time. */
  async loadLastProfile(): Promise<LoginProfile | null> {
    const { last } = await readAll();
    return last && (await visibleToCurrentUser())(last) ? last : null;
  },

  async saveLastProfile(profile: LoginProfile | null): Promise<void> {
    const { records } = await open();
    await savePasswords(LAST_PROFILE, profile);
    await (profile ? records.write(LAST_PROFILE, recordOf(profile)) : records.remove(LAST_PROFILE));
  },

  /** Those that the user saved, the newest first. */
  async loadProfiles(): Promise<readonly LoginProfile[]> {
    return (await readAll()).saved.filter(await visibleToCurrentUser());
  },

  /** Saves the profile in place of an earlier one of that name, whose other rooms it takes over. */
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

  /** Which names the account has: a login with one of them is the account's, whenever it was kept. */
  async saveServerNames(names: readonly ServerName[]): Promise<void> {
    await (await open()).records.write(
      SERVER_NAMES,
      names.map(({ nameId, title }) => ({ nameId, title })),
    );
  },

  /** The name of the signed-in account that somebody enters under, as far as it has told its names. */
  async findServerName(nickname: string): Promise<ServerName | undefined> {
    if (!(await sessionRecord.read())) return undefined;
    return findByNickname(serverNamesIn((await open()).records), nickname);
  },

  /**
   * Whoever enters with one of these protected names again does so as `change` returns it; where that is null,
   * nobody does. Never fails.
   */
  async changeNames(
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

  /** Whoever becomes this saved user again has the password with which they were in the room. */
  async keepRoomPassword(room: string, login: LoginProfile): Promise<void> {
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

  /** Whoever enters the room with the old password does so with the new one from now on. */
  async renewRoomPassword(room: string, old: string, renewed: string): Promise<void> {
    const renew = (passwords: RoomPasswords) =>
      passwords[room] && withLatinDigits(passwords[room]) === withLatinDigits(old)
        ? { ...passwords, [room]: renewed }
        : passwords;
    await changeAll((profile) => ({
      ...profile,
      roomPasswords: renew(profile.roomPasswords),
      accountPasswords: renew(profile.accountPasswords),
    }));
  },

  /**
   * Leaves the logins with names of the account for its return, without their passwords. The passwords
   * of rooms that were typed while it was signed in go with it: whoever has the phone next is asked for them.
   */
  async dropAccountPasswords(account: string): Promise<void> {
    const withoutPasswords = (profile: LoginProfile) => ({
      ...profile,
      ...(profile.serverNameId && { account: profile.account ?? account, namePassword: '' }),
      roomPasswords: { ...profile.roomPasswords, ...clearedPasswords(profile) },
      accountPasswords: {},
    });
    await changeAll(withoutPasswords).catch((error) => console.debug('[Login profiles]', error));
    await (await open()).records.remove(SERVER_NAMES);
  },
};

async function open(): Promise<{ records: StorageBox; passwords: StorageBox }> {
  const [records, passwords] = await Promise.all([
    platform.storage.open(BOX),
    platform.storage.openEncrypted(BOX),
  ]);
  return { records, passwords };
}

/** Whosever they are. */
async function readAll(): Promise<{ last: LoginProfile | null; saved: readonly LoginProfile[] }> {
  const { records, passwords } = await open();
  const isSignedIn = (await sessionRecord.read()) !== null;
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

/** Tells whether the user who is here now sees a login. */
async function visibleToCurrentUser(): Promise<(profile: LoginProfile) => boolean> {
  const user = await sessionRecord.read();
  return ({ account }) => !account || account === user?.id;
}

/** Makes each login what `change` returns, null for none. */
async function changeAll(change: (profile: LoginProfile) => LoginProfile | null): Promise<void> {
  const { last, saved } = await readAll();
  await Promise.all([
    last && loginProfiles.saveLastProfile(change(last)),
    saveProfiles(saved.flatMap((profile) => change(profile) ?? [])),
  ]);
}

/** The passwords first: a failure in between then loses none. */
async function saveProfiles(profiles: readonly LoginProfile[]): Promise<void> {
  const { records, passwords } = await open();
  const kept = new Map(profiles.map((profile) => [passwordKey(profile.name), profile]));
  await Promise.all([...kept].map(([key, profile]) => savePasswords(key, profile)));
  await records.write(SAVED_PROFILES, profiles.map(recordOf));
  const removed = passwords.keys.filter((key) => key !== LAST_PROFILE && !kept.has(key));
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

/** Only the names of the account wait for it: other logins are shown to whoever has the phone next. */
function clearedPasswords({ accountPasswords, serverNameId }: LoginProfile): RoomPasswords {
  const rooms = Object.keys(accountPasswords).filter((room) => accountPasswords[room]);
  return Object.fromEntries(rooms.map((room) => [room, serverNameId ? null : '']));
}

/** The passwords, with what the entered ones have for that room. */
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

function serverNamesIn(records: StorageBox): readonly ServerName[] {
  return (records.read(SERVER_NAMES) ?? []) as unknown as readonly ServerName[];
}

function findByNickname(names: readonly ServerName[], nickname: string): ServerName | undefined {
  return names.find(({ title }) => sameToServers(nickname, title));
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
  // An older version didn't note whose they are: they may be the account's.
  const isOwnerKnown = isJsonObject(passAccount) || !isSignedIn;
  return {
    name: textOf(name),
    avatar: safeAvatarIndex(integerOf(avatar)),
    roomPasswords: isOwnerKnown ? storedPasswords : {},
    accountPasswords: isOwnerKnown ? (objectOf(passAccount) as RoomPasswords) : storedPasswords,
    // It may begin or end with a space.
    namePassword: typeof passName === 'string' ? passName : '',
    loginType: loginType === '2' || loginType === '3' ? loginType : '1',
    serverNameId:
      integerOf(serverNameId) ||
      (loginType === '3' && findByNickname(serverNames, textOf(name))?.nameId) ||
      0,
    account: textOf(record.account) || undefined,
  };
}
