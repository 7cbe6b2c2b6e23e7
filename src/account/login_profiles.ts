import type { Model } from '../model/model';
import { sameToServers } from '../model/nicknames';
import type { Box } from '../platform/boxes';
import { platform } from '../platform/platform';
import { sessionRecord } from '../remote/session_record';
import { type Data, integerOf, isMap, listOf, mapOf, textOf } from '../text/lenient';
import { AVATAR_COUNT } from '../ui/avatar_icon';
import type { OwnedName } from './possessions';

const BOX = 'login_store';
const LAST = 'last_profile';
const SAVED = 'profiles';
const AVATAR = 'current_avatar';
const SERVER_NAMES = 'server_names';

/** Who somebody entered a room as. */
export interface LoginProfile {
  /** Without spaces around it. */
  readonly name: string;
  readonly avatar: number;
  readonly roomPassword: string;
  readonly namePassword: string;
  /** The id of the protected name of the user's account that it is, password or not; 0 for none. */
  readonly serverNameId: number;
  readonly loginType: Model['loginType'];
}

type ServerName = Pick<OwnedName, 'nameId' | 'title'>;

/** The avatar's position among the icons, the first one for what is none. */
export function safeAvatarIndex(index: number): number {
  return index >= 0 && index < AVATAR_COUNT ? index : 0;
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
    const { records, passwords } = await open();
    const last = records.read(LAST);
    return isMap(last) ? profileOf(last, passwords.read(LAST), serverNamesIn(records)) : null;
  },

  async saveLastProfile(profile: LoginProfile): Promise<void> {
    const { records, passwords } = await open();
    await passwords.write(LAST, passwordsOf(profile));
    await records.write(LAST, recordOf(profile));
  },

  /** Those that the user saved, the newest first. */
  async loadProfiles(): Promise<readonly LoginProfile[]> {
    const { records, passwords } = await open();
    const names = serverNamesIn(records);
    return listOf(records.read(SAVED))
      .filter(isMap)
      .map((record) => profileOf(record, passwords.read(passwordKey(textOf(record.name))), names));
  },

  /** Saves the profile in place of an earlier one of that name. */
  async saveProfile(profile: LoginProfile): Promise<void> {
    const others = (await loginProfiles.loadProfiles()).filter(({ name }) => name !== profile.name);
    await saveProfiles([profile, ...others]);
  },

  async removeProfileAt(index: number): Promise<void> {
    const profiles = await loginProfiles.loadProfiles();
    const removed = profiles[index];
    if (!removed) return;
    await saveProfiles(profiles.filter((profile) => profile !== removed));
    await (await open()).passwords.remove(passwordKey(removed.name));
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
    return findIn(serverNamesIn((await open()).records), nickname);
  },

  /**
   * Forgets protected names of an account, with which nobody can enter any more: those that have
   * been deleted, or all of them once it is signed out.
   */
  async forgetServerNames(ids?: readonly number[]): Promise<void> {
    const isGone = ({ serverNameId }: LoginProfile) =>
      serverNameId > 0 && (!ids || ids.includes(serverNameId));
    const { records, passwords } = await open();
    const last = await loginProfiles.loadLastProfile();
    if (last && isGone(last)) {
      await Promise.all([records.remove(LAST), passwords.remove(LAST)]);
    }
    const profiles = await loginProfiles.loadProfiles();
    const gone = profiles.filter(isGone);
    if (gone.length > 0) {
      await saveProfiles(profiles.filter((profile) => !gone.includes(profile)));
      await Promise.all(gone.map(({ name }) => passwords.remove(passwordKey(name))));
    }
    if (!ids) await records.remove(SERVER_NAMES);
  },
};

async function open(): Promise<{ records: Box; passwords: Box }> {
  const [records, passwords] = await Promise.all([
    platform.boxes.open(BOX),
    platform.boxes.openSecret(BOX),
  ]);
  return { records, passwords };
}

/** The passwords first: a failure in between then loses none. */
async function saveProfiles(profiles: readonly LoginProfile[]): Promise<void> {
  const { records, passwords } = await open();
  await Promise.all(
    profiles.map((profile) => passwords.write(passwordKey(profile.name), passwordsOf(profile))),
  );
  await records.write(SAVED, profiles.map(recordOf));
}

function passwordKey(name: string): string {
  return `profile/${name}`;
}

function recordOf({ name, avatar, loginType, serverNameId }: LoginProfile) {
  return { name, avatar, loginType, serverNameId };
}

function passwordsOf({ roomPassword, namePassword }: LoginProfile) {
  return { passRoom: roomPassword, passName: namePassword };
}

function serverNamesIn(records: Box): readonly ServerName[] {
  return (records.read(SERVER_NAMES) ?? []) as unknown as readonly ServerName[];
}

function findIn(names: readonly ServerName[], nickname: string): ServerName | undefined {
  return names.find(({ title }) => sameToServers(nickname, title));
}

function profileOf(
  record: Data,
  passwords: unknown,
  serverNames: readonly ServerName[],
): LoginProfile {
  const { name, avatar, loginType, serverNameId } = record;
  const { passRoom, passName } = mapOf(passwords);
  return {
    name: textOf(name),
    avatar: safeAvatarIndex(integerOf(avatar)),
    roomPassword: asTyped(passRoom),
    namePassword: asTyped(passName),
    loginType: loginType === '2' || loginType === '3' ? loginType : '1',
    serverNameId:
      integerOf(serverNameId) ||
      (loginType === '3' && findIn(serverNames, textOf(name))?.nameId) ||
      0,
  };
}

/** A password may begin or end with a space. */
function asTyped(password: unknown): string {
  return typeof password === 'string' ? password : '';
}
