import { makeAutoObservable, observableRef } from 'mobx';
import { appLock } from '../../account/lock/app_lock';
import { openAccount } from '../../account/lock/unlock';
import {
  assignRoomPassword,
  type LoginProfile,
  loginProfiles,
  withoutAccountPasswords,
} from '../../account/login_profiles';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { asNickname, isSameForServers } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { tryWithTimeout } from '../../platform/try_with_timeout';
import { controlPanel } from '../../remote/control_panel';
import { toLatinDigits } from '../../text/digits';
import { validateRequired } from '../shared/validate_required';
import type { LoginType } from './login_types';
import { loadProtectedNames, type ProtectedName } from './protected_names';
import type { EntryOutcome, RoomEntry } from './room_entry';

/** The maximum time to wait for the account's list of names. */
const OWN_NAMES_TIMEOUT_MS = 3000;

/** The fields that can be required, in the order in which they appear. */
const FIELDS = ['name', 'roomPassword', 'namePassword'] as const;
type Field = (typeof FIELDS)[number];

/** Loaded on demand, because it imports the live session, which the list of rooms doesn't need. */
const loadRoomEntry = () => import('./room_entry');

const loadSavedLogin = () =>
  Promise.all([
    loginProfiles.loadAvatar(),
    loginProfiles.loadLastProfile(),
    controlPanel.isAuthenticated(),
    appLock.isLocked(),
  ]);

async function loadOwnNames(): Promise<readonly ProtectedName[] | null> {
  return (await controlPanel.isAuthenticated()) ? loadProtectedNames('all') : null;
}

/** Holds the state of the login dialog, and starts the attempt to enter the room. */
export class RoomLogin {
  loginType: LoginType;
  name: string;
  avatar: number;
  roomPasswords: LoginProfile['roomPasswords'] = {};
  accountPasswords: LoginProfile['accountPasswords'] = {};
  namePassword: string;
  /** The id of `name` if it is known to be a protected name of the user's account, otherwise 0. */
  serverNameId: number;

  /** Whether the app is entering the room or preparing to. */
  isBusy = false;
  /** Whether the account had a PIN at the last attempt. The end of the session removes it. */
  hadPin = false;
  /** Set by the first attempt to enter: from then on, errors are shown below the fields. */
  private isSubmitted = false;
  private entry: RoomEntry | null = null;
  private ownNames: ReturnType<typeof loadOwnNames> = Promise.resolve(null);
  private isClosed = false;
  private isRoomPasswordTyped = false;
  /**
   * Whether the user last logged in as a member, but has no password for this room. They then enter
   * an open room as a guest, and remain a member in their other rooms.
   */
  private isMemberElsewhere = false;
  /**
   * The login type to return to when the name changes, if the app has switched to a registered name;
   * null if the user chose the current type.
   */
  private previousType: LoginType | null = null;

  private constructor(
    private readonly roomNumber: string,
    currentAvatar: number,
    private isSignedIn: boolean,
    /** Whether the account is locked with a PIN, since somebody else may be using the phone. */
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

  /** Fills in the last login profile, unless a protected name has been selected since. */
  static async open(roomNumber: string): Promise<RoomLogin> {
    // Preloads the code while the user types a name. If this fails, `submit()` loads it again.
    loadRoomEntry().catch(() => {});
    // If the device's storage fails or doesn't reply in time, the user can still log in.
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

  /** The error text below each field; null for a valid field. */
  get errors(): Record<Field, string | null> {
    return this.isSubmitted
      ? this.validationErrors
      : { name: null, roomPassword: null, namePassword: null };
  }

  /** The first field that the user still has to fill in; null if none is missing. */
  get firstMissing(): Field | null {
    return FIELDS.find((field) => this.validationErrors[field] !== null) ?? null;
  }

  private get validationErrors(): Record<Field, string | null> {
    const { loginType, serverNameId, roomPassword } = this;
    const needsNamePassword = loginType === '3' && !serverNameId;
    // Registered names can enter without a room password. This error only tells the user that theirs
    // was deleted.
    const missingPasswordError =
      loginType === '3' && roomPassword === null ? tr('room_password_gone') : null;
    return {
      name: validateRequired(this.name, 2),
      roomPassword:
        loginType === '2' ? validateRequired(roomPassword ?? '', 3) : missingPasswordError,
      namePassword: needsNamePassword ? validateRequired(this.namePassword, 3) : null,
    };
  }

  /**
   * The name password. If it belongs to one of the account's names, it is hidden until the account
   * is unlocked.
   */
  get shownNamePassword(): string {
    return this.serverNameId && this.isAccountLocked ? '' : this.namePassword;
  }

  /**
   * The room password. If it was saved while the user was signed in, it is hidden until the account
   * is unlocked.
   */
  get shownRoomPassword(): string {
    const isHidden = this.isAccountLocked && !this.isRoomPasswordTyped;
    return (isHidden ? this.roomPasswords[this.roomNumber] : this.roomPassword) ?? '';
  }

  /**
   * Undefined if the user has only been a guest in this room; null if the password was deleted when
   * the account was signed out.
   */
  private get roomPassword(): string | null | undefined {
    const { roomNumber, roomPasswords, accountPasswords } = this;
    return accountPasswords[roomNumber] ?? roomPasswords[roomNumber];
  }

  /** Whether this login uses a name or password that the account's lock protects. A guest's login doesn't. */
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
    // Don't show errors yet for fields that have just appeared.
    this.isSubmitted = false;
    if (loginType === '3') return;
    this.serverNameId = 0;
    this.namePassword = '';
  }

  /** Changes the name. Clears the id and password of an account's name, since they don't apply to other names. */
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
   * Clears the name's id, since a typed password is enough to prove ownership. On entering, the app
   * checks again whether the name belongs to the account. Name passwords consist of digits, which
   * Arabic keyboards enter as Arabic digits.
   */
  typeNamePassword(password: string): void {
    this.namePassword = toLatinDigits(password);
    if (password) this.serverNameId = 0;
    else void this.claimOwnName();
  }

  chooseAvatar(avatar: number): void {
    this.avatar = avatar;
    logFailure(loginProfiles.saveAvatar(avatar));
  }

  /** Fills in a saved login profile. */
  applyProfile(profile: LoginProfile): void {
    this.fillFrom(profile);
    logFailure(loginProfiles.saveLastProfile(this.profile));
  }

  /** Fills in a protected name of the user's account, which the server has confirmed. */
  applyServerName(name: ProtectedName): void {
    this.applyOwnName(name);
    logFailure(loginProfiles.saveLastProfile(this.profile));
  }

  /**
   * If the typed name belongs to the user's account, switches to that registered name, which needs
   * no password.
   */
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

  /**
   * Looks up the name in the account's list of names. If the list doesn't load in time, uses the
   * last saved one.
   */
  private async findOwnName(): Promise<ProtectedName | undefined> {
    const names = await tryWithTimeout(() => this.ownNames, OWN_NAMES_TIMEOUT_MS);
    if (names) return names.find(({ nickname }) => isSameForServers(this.name, nickname));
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

  /**
   * Resolves with whether the user is still signed in. If not, removes the account's data. The login
   * type stays, so that the name's password can be typed instead, unless the user continues as a guest.
   */
  async checkSignedIn({ isGuest = false } = {}): Promise<boolean> {
    if (await controlPanel.isAuthenticated()) return true;
    const typedPassword = this.isRoomPasswordTyped ? this.roomPassword : null;
    const { roomPasswords, accountPasswords, namePassword } = withoutAccountPasswords(this.profile);
    Object.assign(this, { roomPasswords, accountPasswords, namePassword, serverNameId: 0 });
    this.ownNames = Promise.resolve(null);
    this.isSignedIn = false;
    this.isAccountLocked = false;
    this.isSubmitted = false;
    if (typedPassword) this.typeRoomPassword(typedPassword);
    if (isGuest) this.chooseType('1');
    return false;
  }

  /** Looks up the name in the account to which the user has just signed in. */
  async applySignIn(): Promise<void> {
    this.isSignedIn = await controlPanel.isAuthenticated();
    this.ownNames = loadOwnNames();
    await this.claimOwnName();
  }

  /**
   * Enters the room. `onEntry` receives the attempt as soon as it starts. Resolves with null if no
   * attempt was started, because a field is missing, an entry is already in progress or the user has
   * closed the dialog. Rejects if the code that is needed to enter can't be loaded.
   */
  async submit(onEntry: (entry: RoomEntry) => void): Promise<EntryOutcome | null> {
    if (this.isBusy) return null;
    this.isBusy = true;
    // Remains true if the name turns out to belong to the user's account.
    const entersAsGuest = this.loginType === '1';
    // Doesn't ask again for a room password that was deleted with an account, if the user enters as
    // a guest or has already seen the error.
    if ((entersAsGuest || this.isSubmitted) && this.roomPassword === null) {
      this.roomPasswords = { ...this.roomPasswords, [this.roomNumber]: '' };
    }
    try {
      // If the name is missing, there is no need to wait for the account's names.
      if (!this.validationErrors.name) await this.claimOwnName();
      if (this.isClosed) return null;
      this.isSubmitted = true;
      if (this.firstMissing) {
        platform.phone.lightImpact();
        return null;
      }
      if (this.needsAccountUnlock) {
        this.hadPin = (await appLock.state()).hasPin;
        const access = await openAccount();
        if (!access) return null;
        const isGuest = access === 'guest';
        if (!(await this.checkSignedIn({ isGuest }))) {
          return isGuest || this.isClosed ? null : { kind: 'session ended' };
        }
        this.isAccountLocked = false;
      }
      const { profile } = this;
      logFailure(loginProfiles.saveLastProfile(profile));
      const { RoomEntry, checkEnteredName, checkEnteredPassword, checkEnteredRoom } =
        await loadRoomEntry();
      if (this.isClosed) return null;
      // Clears the data from the previous room or a failed attempt.
      model.resetRoom();
      this.applyToModel();
      model.room.number = this.roomNumber;
      // Guests don't have a room password field.
      model.room.password = entersAsGuest ? '' : this.shownRoomPassword;
      this.entry = new RoomEntry();
      onEntry(this.entry);
      const outcome = await this.entry.outcome;
      if (outcome.kind === 'inside') {
        void checkEnteredName(profile);
        if (!this.isAccountLocked) void checkEnteredRoom();
        logFailure(checkEnteredPassword(profile));
      }
      if (outcome.kind === 'session ended') await this.checkSignedIn();
      // The name is registered: shows the field for its password.
      if (outcome.kind === 'refused' && outcome.needsNamePassword) {
        const { loginType } = this;
        this.chooseType('3');
        // Typing another name switches back to the previous login type, since that name may not need
        // a password.
        if (loginType !== '3') this.previousType = loginType;
      }
      return outcome;
    } catch (error) {
      // No error for a user who has already closed the dialog.
      if (this.isClosed) return null;
      throw error;
    } finally {
      this.isBusy = false;
    }
  }

  /** Copies the login data to the model, for the next attempt to enter a room. */
  applyToModel(): void {
    model.loginType = this.loginType;
    model.ownNickname = asNickname(this.name.trim());
    // The server checks the password only if there is no id, which would already prove who owns the
    // name.
    model.ownNameId = this.namePassword ? 0 : this.serverNameId;
    model.chosenAvatarIcon = this.avatar;
    model.namePassword = this.namePassword;
  }

  /**
   * Called when the user closes the dialog without entering. Keeps their input, which is filled in
   * again for the next room.
   */
  close(): void {
    this.isClosed = true;
    if (this.entry) {
      this.entry.cancel();
      model.resetRoom();
    }
    this.applyToModel();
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
 * The id of the protected name that is selected for the next login; 0 for none. After a login with a
 * typed password, the model also has the name's id, but the password is still needed.
 */
function selectedNameId(): number {
  const { ownNameId, loginType, namePassword } = model;
  return loginType === '3' && isRegistered(ownNameId) && !namePassword ? ownNameId : 0;
}

/** Logs a failed save without bothering the user, who only has to enter the data again next time. */
function logFailure(saving: Promise<void>): void {
  saving.catch((error) => console.debug('[Login profiles]', error));
}
