import { makeAutoObservable } from 'mobx';
import { tr } from '../../../../i18n/translations';
import { model } from '../../../../model/model';
import { platform } from '../../../../platform/platform';
import { integerOf } from '../../../../text/lenient';
import { AvatarStore, type LoginProfile } from './avatar_store';
import { checkBatteryProtectionBeforeRoomJoin } from './battery_prompt';
import type { LoginType } from './login_types';
import type { ProtectedName } from './protected_names';
import type { EntryOutcome, RoomEntry } from './room_entry';

/** Larger ids are those that the server gives to guests. */
const LAST_REGISTERED_NAME_ID = 1_899_999_999;

/** Brings the live session with it, which the list of rooms does without. */
const loadEntry = () => import('./room_entry');

/** Who enters the room: what the login dialog asks, and the entry itself. */
export class RoomLogin {
  loginType: LoginType;
  name: string;
  avatar: number;
  passRoom: string;
  passName: string;
  /** The id of the protected name from the user's account that `name` is, "" when it is none. */
  serverNameId: string;

  /** Whether an entry is on its way, from its first step to its end. */
  busy = false;
  /** From the first try on, what is missing shows under its field. */
  private submitted = false;
  private entry: RoomEntry | null = null;
  private closed = false;

  private constructor(
    private readonly roomNumber: string,
    currentAvatar: number,
  ) {
    this.serverNameId = readiedNameId();
    this.loginType = model.LoginType;
    this.name = model.MyNickname;
    this.avatar = this.serverNameId ? model.MyAvatar : currentAvatar;
    this.passRoom = model.PassRoom;
    this.passName = model.PassName;
    makeAutoObservable<RoomLogin, 'roomNumber' | 'entry' | 'closed'>(this, {
      roomNumber: false,
      entry: false,
      closed: false,
    });
  }

  /** Begins with whoever the user was last, unless a protected name has been readied since. */
  static async open(roomNumber: string): Promise<RoomLogin> {
    // While the user writes a name; what fails now is loaded again for the entry.
    loadEntry().catch(() => {});
    await AvatarStore.ensureReady();
    const login = new RoomLogin(roomNumber, await AvatarStore.loadCurrent());
    const last = await AvatarStore.loadLastProfile();
    if (last?.name && (!login.serverNameId || login.isServerName(last))) login.fill(last);
    return login;
  }

  /** The message under each field; null under one that is filled in well. */
  get errors(): Record<'name' | 'passRoom' | 'passName', string | null> {
    const { loginType, serverNameId } = this;
    const check = (value: string, shortest: number, isAsked = true) =>
      this.submitted && isAsked ? validateRequired(value, shortest) : null;
    return {
      name: check(this.name, 2),
      passRoom: check(this.passRoom, 3, loginType !== '1'),
      passName: check(this.passName, 3, loginType === '3' && !serverNameId),
    };
  }

  private get profile(): LoginProfile {
    const { name, avatar, passRoom, passName, loginType } = this;
    return { name: name.trim(), avatar, passRoom, passName, loginType };
  }

  chooseType(loginType: LoginType): void {
    this.loginType = loginType;
    if (loginType === '3') return;
    this.serverNameId = '';
    this.passName = '';
  }

  /** Another name is another identity. */
  typeName(name: string): void {
    this.name = name;
    this.serverNameId = '';
  }

  typePassRoom(password: string): void {
    this.passRoom = password;
  }

  /** A name from the account needs no password: who types one means another. */
  typePassName(password: string): void {
    this.passName = password;
    if (password) this.serverNameId = '';
  }

  chooseAvatar(avatar: number): void {
    this.avatar = avatar;
    keep(AvatarStore.saveCurrent(avatar));
  }

  /** Becomes somebody whom the user has saved. */
  applyProfile(profile: LoginProfile): void {
    this.fill(profile);
    keep(AvatarStore.saveLastProfile(this.profile));
  }

  /** Becomes a protected name of the user's account, which the server has confirmed. */
  applyServerName({ id, nickname, avatar }: ProtectedName): void {
    this.loginType = '3';
    this.serverNameId = id;
    this.name = nickname;
    this.avatar = avatar;
    this.passName = '';
    keep(AvatarStore.saveLastProfile(this.profile));
  }

  async saveProfile(): Promise<void> {
    const { profile } = this;
    await AvatarStore.saveProfileExtended(profile);
    await AvatarStore.saveLastProfile(profile);
  }

  /**
   * Enters the room. `onEntry` gets the attempt as soon as there is one; null when there was none,
   * since something is missing, an entry is on its way already or the user has gone. Fails when the network doesn't
   * deliver the part of the app that enters rooms.
   */
  async submit(onEntry: (entry: RoomEntry) => void): Promise<EntryOutcome | null> {
    if (this.busy) return null;
    this.submitted = true;
    if (Object.values(this.errors).some((error) => error !== null)) {
      platform.phone.lightImpact();
      return null;
    }
    this.busy = true;
    try {
      keep(AvatarStore.saveLastProfile(this.profile));
      const { RoomEntry } = await loadEntry();
      await checkBatteryProtectionBeforeRoomJoin();
      if (this.closed) return null;
      this.adopt();
      // Nothing of a room before this one, nor of an attempt that failed, belongs into it.
      model.resetRoom();
      model.room.RoomNo = this.roomNumber.trim();
      this.entry = new RoomEntry();
      onEntry(this.entry);
      return await this.entry.outcome;
    } finally {
      this.busy = false;
    }
  }

  /** Makes this the identity of the next entry. */
  adopt(): void {
    model.LoginType = this.loginType;
    model.MyNickname = this.name.trim();
    model.MyNameId = this.serverNameId || '0';
    model.MyAvatar = this.avatar;
    model.PassRoom = this.passRoom;
    model.PassName = this.serverNameId ? '' : this.passName;
  }

  /** The user goes no further. What was typed is there again at the next room. */
  close(): void {
    this.closed = true;
    this.entry?.cancel();
    this.adopt();
  }

  private fill(profile: LoginProfile): void {
    if (!this.isServerName(profile)) this.serverNameId = '';
    this.loginType = profile.loginType;
    this.name = profile.name;
    this.avatar = profile.avatar;
    this.passRoom = profile.passRoom;
    this.passName = profile.passName;
  }

  /** Whether the profile is of the protected name that is chosen now. */
  private isServerName({ loginType, name, passName }: LoginProfile): boolean {
    return loginType === '3' && name === this.name.trim() && passName === '';
  }
}

/**
 * The id of the protected name that the next entry is to be made with, "" without one. After an entry
 * with a typed password the model has that name's id too, but the password is still needed.
 */
function readiedNameId(): string {
  const id = integerOf(model.MyNameId);
  const isRegistered = id > 0 && id <= LAST_REGISTERED_NAME_ID;
  return model.LoginType === '3' && isRegistered && !model.PassName ? String(id) : '';
}

function validateRequired(value: string, shortest: number): string | null {
  const { length } = value.trim();
  if (length === 0) return tr('required');
  return length < shortest ? tr('too_short') : null;
}

/** What the device cannot keep is asked again next time, and holds nobody up. */
function keep(written: Promise<void>): void {
  written.catch((error) => console.debug('[Login profiles]', error));
}
