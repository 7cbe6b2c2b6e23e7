import { makeAutoObservable, observableRef } from 'mobx';
import { appLock } from '../../account/lock/app_lock';
import { openAccount } from '../../account/lock/unlock';
import { assignRoomPassword, type LoginProfile, loginProfiles } from '../../account/login_profiles';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { asNickname, sameToServers } from '../../model/nicknames';
import { isRegistered } from '../../model/people';
import { platform } from '../../platform/platform';
import { tryWithTimeout } from '../../platform/try_with_timeout';
import { controlPanel } from '../../remote/control_panel';
import { withLatinDigits } from '../../text/digits';
import type { LoginType } from './login_types';
import { loadProtectedNames, type ProtectedName } from './protected_names';
import type { EntryOutcome, RoomEntry } from './room_entry';

/** For the account to tell its names. */
const OWN_NAMES_TIMEOUT_MS = 3000;

/** What a login needs before it can be sent, in the order of its fields. */
const FIELDS = ['name', 'roomPassword', 'namePassword'] as const;
type Field = (typeof FIELDS)[number];

/** Brings the live session with it, which the list of rooms does without. */
const loadRoomEntry = () => import('./room_entry');

const loadSavedLogin = () =>
  Promise.all([
    loginProfiles.loadAvatar(),
    loginProfiles.loadLastProfile(),
    controlPanel.isAuthenticated(),
    appLock.isShut(),
  ]);

async function loadOwnNames(): Promise<readonly ProtectedName[] | null> {
  return (await controlPanel.isAuthenticated()) ? loadProtectedNames('all') : null;
}

/** Who enters the room: what the login dialog asks, and the entry itself. */
export class RoomLogin {
  loginType: LoginType;
  name: string;
  avatar: number;
  roomPasswords: LoginProfile['roomPasswords'] = {};
  accountPasswords: LoginProfile['accountPasswords'] = {};
  namePassword: string;
  /** The id of the protected name from the user's account that `name` is, 0 while none is known. */
  serverNameId: number;

  /** Whether an entry is on its way, from its first step to its end. */
  busy = false;
  /** From the first try on, what is missing shows under its field. */
  private isSubmitted = false;
  private entry: RoomEntry | null = null;
  private ownNames: ReturnType<typeof loadOwnNames> = Promise.resolve(null);
  private isClosed = false;
  private isRoomPasswordTyped = false;
  /** Who was last a member visits a room without a password for it as a guest, and is one again in their own. */
  private isMemberElsewhere = false;
  /** What the user had chosen to be, under a name that is their own; null when they were asked. */
  private previousType: LoginType | null = null;

  private constructor(
    private readonly roomNumber: string,
    currentAvatar: number,
    private isSignedIn: boolean,
    /** Whoever has the phone now may not be the account's owner. */
    private isAccountLocked: boolean,
  ) {
    this.serverNameId = selectedNameId();
    this.loginType = model.loginType;
    this.name = model.ownNickname;
    this.avatar = this.serverNameId ? model.chosenAvatarIcon : currentAvatar;
    this.namePassword = model.namePassword;
    makeAutoObservable<RoomLogin, 'roomNumber' | 'entry' | 'isClosed' | 'ownNames'>(this, {
      roomNumber: false,
      roomPasswords: observableRef,
      accountPasswords: observableRef,
      entry: false,
      isClosed: false,
      ownNames: false,
    });
  }

  /** Begins with whoever the user was last, unless a protected name has been readied since. */
  static async open(roomNumber: string): Promise<RoomLogin> {
    // While the user writes a name; what fails now is loaded again for the entry.
    loadRoomEntry().catch(() => {});
    // A phone that doesn't tell it keeps nobody out.
    const [avatar, savedProfile, ...account] = (await tryWithTimeout(loadSavedLogin)) ?? [
      0,
      null,
      true,
      true,
    ];
    const login = new RoomLogin(roomNumber.trim(), avatar, ...account);
    const { serverNameId } = login;
    if (savedProfile) login.fillRoomPasswords(savedProfile);
    if (savedProfile?.name && (!serverNameId || serverNameId === savedProfile.serverNameId))
      login.fillFrom(savedProfile);
    login.ownNames = loadOwnNames();
    void login.claimOwnName();
    return login;
  }

  /** The message under each field; null under one that is filled in well. */
  get errors(): Record<Field, string | null> {
    return this.isSubmitted
      ? this.validationErrors
      : { name: null, roomPassword: null, namePassword: null };
  }

  /** The first field that the user still has to fill in, null when nothing is missing. */
  get firstMissing(): Field | null {
    return FIELDS.find((field) => this.validationErrors[field] !== null) ?? null;
  }

  private get validationErrors(): Record<Field, string | null> {
    const { loginType, serverNameId, roomPassword } = this;
    const needsNamePassword = loginType === '3' && !serverNameId;
    // With a registered name one may have no rank here: they are told, and need none.
    const missingPasswordError =
      loginType === '3' && roomPassword === null ? tr('room_password_gone') : null;
    return {
      name: validateRequired(this.name, 2),
      roomPassword:
        loginType === '2' ? validateRequired(roomPassword ?? '', 3) : missingPasswordError,
      namePassword: needsNamePassword ? validateRequired(this.namePassword, 3) : null,
    };
  }

  /** What is kept for a name of the account shows only to who has opened the account's lock. */
  get shownNamePassword(): string {
    return this.serverNameId && this.isAccountLocked ? '' : this.namePassword;
  }

  /** So does what was typed for a room while the account was signed in. */
  get shownRoomPassword(): string {
    const isHidden = this.isAccountLocked && !this.isRoomPasswordTyped;
    return (isHidden ? this.roomPasswords[this.roomNumber] : this.roomPassword) ?? '';
  }

  /** Undefined where the user has never been more than a guest, null where it went with an account. */
  private get roomPassword(): string | null | undefined {
    const { roomNumber, roomPasswords, accountPasswords } = this;
    return accountPasswords[roomNumber] ?? roomPasswords[roomNumber];
  }

  /** Whether the entry takes along what is behind the account's lock. A guest does without. */
  private get needsAccountUnlock(): boolean {
    const { serverNameId, loginType, roomPassword, shownRoomPassword } = this;
    return serverNameId > 0 || (loginType !== '1' && (roomPassword ?? '') !== shownRoomPassword);
  }

  private get profile(): LoginProfile {
    const { avatar, roomPasswords, accountPasswords, namePassword, serverNameId } = this;
    const passwords = { roomPasswords, accountPasswords, namePassword };
    const loginType = this.isMemberElsewhere && this.loginType === '1' ? '2' : this.loginType;
    return { name: this.name.trim(), avatar, ...passwords, loginType, serverNameId };
  }

  chooseType(loginType: LoginType): void {
    this.loginType = loginType;
    this.previousType = null;
    // Nobody has left the other fields empty yet.
    this.isSubmitted = false;
    if (loginType === '3') return;
    this.serverNameId = 0;
    this.namePassword = '';
  }

  /** Another name is another identity. */
  typeName(name: string): void {
    this.name = name;
    if (this.serverNameId) this.namePassword = '';
    this.serverNameId = 0;
    if (this.previousType) this.chooseType(this.previousType);
  }

  typeRoomPassword(password: string): void {
    const passwordsField = this.isSignedIn ? 'accountPasswords' : 'roomPasswords';
    this[passwordsField] = { ...this[passwordsField], [this.roomNumber]: password };
    this.isRoomPasswordTyped = true;
  }

  /**
   * Who types a password needs nothing else to prove the name; whether it is the account's, the entry asks
   * again. Names are given digits, which Arabic keyboards write in their own way.
   */
  typeNamePassword(password: string): void {
    this.namePassword = withLatinDigits(password);
    if (password) this.serverNameId = 0;
    else void this.claimOwnName();
  }

  chooseAvatar(avatar: number): void {
    this.avatar = avatar;
    logFailure(loginProfiles.saveAvatar(avatar));
  }

  /** Becomes somebody whom the user has saved. */
  applyProfile(profile: LoginProfile): void {
    this.fillFrom(profile);
    logFailure(loginProfiles.saveLastProfile(this.profile));
  }

  /** Becomes a protected name of the user's account, which the server has confirmed. */
  applyServerName(name: ProtectedName): void {
    this.applyOwnName(name);
    logFailure(loginProfiles.saveLastProfile(this.profile));
  }

  /** A name that belongs to the user's account is entered with as such only, password or not. */
  private async claimOwnName(): Promise<void> {
    const ownName = await this.findOwnName();
    if (!ownName || this.serverNameId) return;
    const { loginType } = this;
    if (loginType === '3') {
      this.serverNameId = ownName.id;
      return;
    }
    this.applyOwnName(ownName);
    this.previousType = loginType;
  }

  /** Where the account doesn't answer in time, what it told last counts. */
  private async findOwnName(): Promise<ProtectedName | undefined> {
    const names = await tryWithTimeout(() => this.ownNames, OWN_NAMES_TIMEOUT_MS);
    if (names) return names.find(({ nickname }) => sameToServers(this.name, nickname));
    const serverName = await loginProfiles.findServerName(this.name);
    return serverName && { id: serverName.nameId, nickname: serverName.title, avatar: this.avatar };
  }

  private applyOwnName({ id, nickname, avatar }: ProtectedName): void {
    this.loginType = '3';
    this.serverNameId = id;
    this.name = nickname;
    this.avatar = avatar;
    this.namePassword = '';
    this.previousType = null;
  }

  async saveProfile(): Promise<void> {
    const { profile } = this;
    await loginProfiles.saveProfile(profile);
    await loginProfiles.saveLastProfile(profile);
  }

  /** At the account's lock one can also go on as a guest, who has nothing of the account. */
  async isStillSignedIn(): Promise<boolean> {
    if (await controlPanel.isAuthenticated()) return true;
    this.ownNames = Promise.resolve(null);
    this.isSignedIn = false;
    this.accountPasswords = {};
    this.chooseType('1');
    return false;
  }

  /**
   * Enters the room. `onEntry` gets the attempt as soon as there is one; null when there was none,
   * since something is missing, an entry is on its way already or the user has gone. Fails when the
   * network doesn't deliver the part of the app that enters rooms.
   */
  async submit(onEntry: (entry: RoomEntry) => void): Promise<EntryOutcome | null> {
    if (this.busy) return null;
    this.busy = true;
    // Also where the name turns out to be their account's.
    const entersAsGuest = this.loginType === '1';
    // Who does without one that went with an account isn't asked for it again: a guest, and who has read so.
    if ((entersAsGuest || this.isSubmitted) && this.roomPassword === null) {
      this.roomPasswords = { ...this.roomPasswords, [this.roomNumber]: '' };
    }
    try {
      // Without one, nobody waits for the account.
      if (!this.validationErrors.name) await this.claimOwnName();
      if (this.isClosed) return null;
      this.isSubmitted = true;
      if (this.firstMissing) {
        platform.phone.lightImpact();
        return null;
      }
      if (this.needsAccountUnlock) {
        if (!(await openAccount()) || !(await this.isStillSignedIn())) return null;
        this.isAccountLocked = false;
      }
      const { profile } = this;
      logFailure(loginProfiles.saveLastProfile(profile));
      const { RoomEntry, checkEnteredPassword } = await loadRoomEntry();
      if (this.isClosed) return null;
      // Nothing of a room before this one, nor of an attempt that failed, belongs into it.
      model.resetRoom();
      this.adopt();
      model.room.number = this.roomNumber;
      // A guest sees no field for it.
      model.room.password = entersAsGuest ? '' : this.shownRoomPassword;
      this.entry = new RoomEntry();
      onEntry(this.entry);
      const outcome = await this.entry.outcome;
      if (outcome.kind === 'inside') logFailure(checkEnteredPassword(profile));
      // A guest's name can be somebody's: then there must be a field for its password.
      if (outcome.kind === 'refused' && outcome.needsNamePassword) {
        const { loginType } = this;
        this.chooseType('3');
        // Another name needs none.
        if (loginType !== '3') this.previousType = loginType;
      }
      return outcome;
    } catch (error) {
      // Who has gone wants to hear nothing of it.
      if (this.isClosed) return null;
      throw error;
    } finally {
      this.busy = false;
    }
  }

  /** Makes this the identity of the next entry. */
  adopt(): void {
    model.loginType = this.loginType;
    model.ownNickname = asNickname(this.name.trim());
    // The server looks at a password only where nothing else proves the name.
    model.ownNameId = this.namePassword ? 0 : this.serverNameId;
    model.chosenAvatarIcon = this.avatar;
    model.namePassword = this.namePassword;
  }

  /** The user goes no further. What was typed is there again at the next room. */
  close(): void {
    this.isClosed = true;
    if (this.entry) {
      this.entry.cancel();
      model.resetRoom();
    }
    this.adopt();
  }

  private fillRoomPasswords({ roomPasswords, accountPasswords }: LoginProfile): void {
    this.roomPasswords = assignRoomPassword(this.roomNumber, roomPasswords);
    this.accountPasswords = assignRoomPassword(this.roomNumber, accountPasswords);
    this.isRoomPasswordTyped = false;
    const isOpen = model.directory.roomByNumber(this.roomNumber)?.lock !== 'closed';
    this.isMemberElsewhere = this.loginType === '2' && this.roomPassword === undefined;
    if (this.isMemberElsewhere && isOpen) this.loginType = '1';
  }

  private fillFrom(profile: LoginProfile): void {
    this.serverNameId = profile.serverNameId;
    this.loginType = profile.loginType;
    this.name = profile.name;
    this.avatar = profile.avatar;
    this.fillRoomPasswords(profile);
    this.namePassword = profile.namePassword;
    this.previousType = null;
  }
}

/**
 * The id of the protected name that the next entry is to be made with, 0 without one. After an entry
 * with a typed password the model has that name's id too, but the password is still needed.
 */
function selectedNameId(): number {
  const { ownNameId, loginType, namePassword } = model;
  return loginType === '3' && isRegistered(ownNameId) && !namePassword ? ownNameId : 0;
}

function validateRequired(value: string, minLength: number): string | null {
  const { length } = value.trim();
  if (length === 0) return tr('required');
  return length < minLength ? tr('too_short') : null;
}

/** What the device cannot keep is asked again next time, and holds nobody up. */
function logFailure(saving: Promise<void>): void {
  saving.catch((error) => console.debug('[Login profiles]', error));
}
