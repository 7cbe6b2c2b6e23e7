import { action, makeObservable, observableRef } from 'mobx';
import { tr } from '../i18n/translations';
import { model } from '../model/model';
import { asNickname } from '../model/nicknames';
import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import { controlPanel } from '../remote/control_panel';
import { LaggingValue } from '../remote/lagging_value';
import {
  type Failure,
  failureText,
  isAccepted,
  localRefusal,
  type Outcome,
  outcomeOf,
  type ReplyRules,
} from '../remote/outcome';
import { type SessionRecord, sessionStore } from '../remote/session_store';
import { Listeners } from '../session/listeners';
import { wallet } from '../session/wallet';
import { decodeNickname } from '../text/decode_nickname';
import {
  displayTextOf,
  firstOf,
  integerOf,
  isJsonObject,
  type JsonObject,
  objectOf,
  pickDisplayText,
  textOf,
} from '../text/lenient_json';
import { showFailure, showWarning } from '../ui/snack_bars';
import { accountCache } from './account_cache';
import { closeAccountPages } from './account_pages';
import { type Entitlements, readEntitlements } from './entitlements';
import { appLock } from './lock/app_lock';
import { loginProfiles } from './login_profiles';
import { Refreshable } from './refreshable';

export type User = Omit<SessionRecord, 'token'>;

/**
 * Delays before each new check of a session after a 401, because a server also rejects valid sessions
 * while it starts.
 */
const RECHECK_DELAYS_MS = [1000, 2000, 4000, 6000];

/**
 * The user's account with the service: who is signed in, and what they own. If the server doesn't send
 * some of the data during a refresh, the old data is kept and the refresh resolves with false.
 */
class Account extends Refreshable<boolean> {
  /** The signed-in user; null if nobody is signed in, and until the stored session has been read. */
  user: User | null = null;
  /** What the user owns. Its value is null until the server has sent it. */
  entitlementsState = this.newEntitlementsState('');
  /** Notified when the user signs out, in this tab or another one, but not when the session ends by itself. */
  readonly signOuts = new Listeners<void>();
  private token = '';
  /**
   * A token from the older sign-in form or from another tab. `/me` may not know it yet, so a 401 ends
   * the session only after `/me` has accepted the token or the app has restarted.
   */
  private provisionalToken = '';
  private pendingCheck: Promise<boolean> | null = null;
  /** Checks the session again after the server has rejected it. */
  private pendingRecheck: Promise<void> | null = null;
  private isFollowingOtherTabs = false;

  constructor() {
    super();
    makeObservable<Account, 'setSession'>(this, {
      user: observableRef,
      entitlementsState: observableRef,
      setSession: action,
    });
  }

  get entitlements(): Entitlements | null {
    return this.entitlementsState.value;
  }

  /**
   * Returns the balance that pays for gifts sent under this name; null if unknown. The account pays only
   * for its own names, not for guests or for users of somebody else's name.
   */
  balanceForGiftsFrom(nameId: number): number | null {
    const isOwn = this.entitlements?.names.some((name) => name.nameId === nameId);
    const isPayer = wallet.payer === null ? isOwn : wallet.payer === nameId;
    return isPayer ? wallet.balance : null;
  }

  /** Restores the user who is signed in on this device, then refreshes their data in the background. */
  async open(): Promise<void> {
    await this.syncWithDevice();
    // Use the account's name as the default nickname for entering rooms, unless the user has chosen one
    // in the meantime.
    model.ownNickname ||= asNickname(this.user?.name ?? '');
    void this.refresh();
  }

  /**
   * Signs in the user to whom the token belongs. Resolves with false if the server's reply doesn't
   * identify them.
   */
  async signIn(token: string): Promise<boolean> {
    const me = await controlPanel.getJson('/me', token);
    return isAccepted(me) && this.signInAs({ ...objectOf(me.data), token }, '');
  }

  /**
   * Signs in the user described in a server reply that also contains their token. Resolves with false if
   * the id or token is missing.
   */
  async signInAs(
    description: JsonObject,
    provisionalToken = displayTextOf(description.token),
  ): Promise<boolean> {
    const record = { ...readUser(description), token: displayTextOf(description.token) };
    if (!record.id || !record.token) return false;
    this.provisionalToken = provisionalToken;
    await saveSessionRecord(record);
    this.setSession(record);
    wallet.beginRequest()(description);
    if (record.name) model.changeNextIdentity({ ownNickname: asNickname(record.name) });
    void this.refresh();
    return true;
  }

  /**
   * Requests data for the current user. Resolves with null if there is no usable reply, or if the user
   * has changed in the meantime.
   */
  async getJson(path: string): Promise<JsonObject | null> {
    const { token } = this;
    const request = controlPanel.getJson(path, token);
    const checked = path === '/me' ? request : this.withSessionCheck(request);
    const reply = await checked.catch(() => null);
    await this.syncWithDevice();
    return token === this.token ? reply : null;
  }

  /**
   * Sends a change on behalf of the current user. Resolves with a refusal if they have signed out in the
   * meantime.
   */
  async send(
    method: 'postJson' | 'patchJson' | 'deleteJson',
    path: string,
    body: JsonObject | null,
    rules?: ReplyRules,
  ): Promise<Outcome> {
    const { token, user } = this;
    const request = controlPanel[method](path, body, token);
    const outcome = await outcomeOf(this.withSessionCheck(request), rules);
    await this.syncWithDevice();
    if (!this.user || this.user.id !== user?.id) return localRefusal(tr('account_session_ended'));
    // The items on screen may no longer exist on the server.
    if (outcome.status === 'refused') void this.refresh();
    return outcome;
  }

  /**
   * Finds out whether a 401 means that the session is invalid. It may also refer to the request itself,
   * such as a wrong password, and error codes differ between servers. So the session counts as invalid
   * unless `/me` recognizes the user.
   */
  private async withSessionCheck(request: Promise<JsonObject | null>): Promise<JsonObject | null> {
    const reply = await request;
    if (reply?.statusCode !== 401 || !this.token) return reply;
    const isKnown = await this.checkUser();
    return isKnown ? reply : { ok: false, statusCode: 401, error: 'NOT_AUTHENTICATED' };
  }

  /** Ends the session on this device immediately, and on the server in the background. */
  async signOut(): Promise<void> {
    const { token } = this;
    this.signOuts.emit();
    await this.clearLocalData();
    // Later, because the user may close the app at any moment, and deleting the data is more important.
    sessionStore.announceSignOut().catch((error) => console.debug('[Account]', error));
    if (token) controlPanel.postJson('/auth/logout', {}, token).catch(() => {});
  }

  /**
   * Deletes the account's data from this device, but keeps the user's preferences in case they return. Never
   * rejects: even if the device can't save this, the user is signed out until the app restarts.
   */
  async clearLocalData(): Promise<void> {
    const { user } = this;
    this.clearMemory();
    await Promise.all([
      sessionStore.remove(),
      appLock.remove(),
      accountCache.clear(),
      loginProfiles.dropAccountPasswords(user?.id ?? ''),
    ]).catch((error) => console.debug('[Account]', error));
  }

  /**
   * Applies the session stored on this device, which may date from before a restart or come from another
   * tab.
   */
  async syncWithDevice(): Promise<void> {
    if (!this.isFollowingOtherTabs) {
      this.isFollowingOtherTabs = true;
      await sessionStore.onChangeElsewhere(() => this.applyOtherTab());
      await sessionStore.onSignOutElsewhere(() => this.signOuts.emit());
    }
    const record = await sessionStore.read();
    if ((record?.token ?? '') === this.token) return;
    // After being suspended, this tab may find another user signed in without having been notified that
    // the previous user signed out.
    if (!record || (this.user && this.user.id !== record.id)) this.clearMemory();
    if (record) this.setSession(record);
  }

  private async applyOtherTab(): Promise<void> {
    const { token } = this;
    await this.syncWithDevice();
    if (this.token === token) return;
    this.provisionalToken = this.token;
    void this.refresh();
  }

  /** Removes all data of the account from this tab's memory. */
  private clearMemory(): void {
    if (model.nextIdentity.ownNickname === this.user?.name) {
      model.changeNextIdentity({ ownNickname: asNickname('') });
    }
    clearNextProtectedName();
    appLock.isOpen = false;
    this.setSession(null);
  }

  private setSession(record: SessionRecord | null): void {
    if (this.user && this.user.id !== record?.id) closeAccountPages();
    this.token = record?.token ?? '';
    this.user = record;
    wallet.reset();
    this.entitlementsState = this.newEntitlementsState(record?.id ?? '');
    this.currentRead = null;
    this.pendingCheck = null;
    this.pendingRecheck = null;
  }

  protected async read(): Promise<boolean> {
    await this.syncWithDevice();
    if (!this.token) return false;
    const [user, entitlements] = await Promise.all([
      this.checkUser(),
      this.entitlementsState.load(),
    ]);
    return user && entitlements !== null;
  }

  /**
   * Resolves with whether it makes sense to repeat a request that needs the session. If the server rejects
   * the session, this waits for the recheck, which may sign the user out.
   */
  async confirmSession(): Promise<boolean> {
    if (!this.user) return false;
    const isKnown = await this.checkUser();
    if (isKnown || !this.pendingRecheck) return isKnown;
    await this.pendingRecheck;
    return this.user !== null;
  }

  /** Resolves with whether the server recognizes the user. Concurrent calls share one request. */
  private checkUser(): Promise<boolean> {
    if (!this.pendingCheck) {
      const check = this.readUser().finally(() => {
        if (this.pendingCheck === check) this.pendingCheck = null;
      });
      this.pendingCheck = check;
    }
    return this.pendingCheck;
  }

  private async readUser(): Promise<boolean> {
    const updateWallet = wallet.beginRequest();
    const me = await this.getJson('/me');
    if (this.isSessionRejectedBy(me)) this.pendingRecheck ??= this.recheckSession();
    if (!this.user || !isAccepted(me) || !isJsonObject(me.data)) return false;
    this.provisionalToken = '';
    const { id, name, email } = this.user;
    const updated = readUser(me.data);
    this.user = { ...updated, id, name: updated.name || name, email: updated.email || email };
    updateWallet(me.data);
    await saveSessionRecord({ ...this.user, token: this.token });
    return true;
  }

  private isSessionRejectedBy(me: JsonObject | null): boolean {
    return me?.statusCode === 401 && this.token !== this.provisionalToken;
  }

  /** Signs the user out if the server keeps rejecting the session. Until then, everything remains usable. */
  private async recheckSession(): Promise<void> {
    const { token } = this;
    let isRejected = true;
    for (const delay of RECHECK_DELAYS_MS) {
      await sleep(platform.clock, delay);
      if (this.token !== token) return;
      isRejected = this.isSessionRejectedBy(await this.getJson('/me'));
      if (!isRejected) break;
    }
    const { hasPin } = await appLock.state();
    if (this.token !== token) return;
    this.pendingRecheck = null;
    if (!isRejected) return void this.refresh();
    showWarning(sessionEndedText(hasPin), tr('info'));
    await this.clearLocalData();
  }

  private newEntitlementsState(userId: string): LaggingValue<Entitlements | null> {
    const load = async () => {
      const reply = await this.getJson('/entitlements');
      // Some servers send an empty list instead of an empty object.
      const hasData = isJsonObject(reply?.data) || textOf(reply?.data) === '[]';
      if (!isAccepted(reply) || !hasData) return null;
      const entitlements = readEntitlements(objectOf(reply.data));
      await loginProfiles
        .saveServerNames(entitlements.names)
        .catch((error) => console.debug('[Account]', error));
      return entitlements;
    };
    return new LaggingValue(`possessions of ${userId}`, load, null);
  }
}

export const account = new Account();

/** Tells the user that the session has ended and, if they had a PIN, that it was removed with it. */
export function sessionEndedText(hadPin: boolean): string {
  return tr(hadPin ? 'account_session_ended_pin' : 'account_session_ended');
}

/** Shows why a request failed, unless the user has just been told that their session has ended. */
export function showAccountFailure(failure: Failure): void {
  if (account.user) showFailure(tr('error'), failureText(failure));
}

/**
 * Clears the protected name selected for entering the next room, because the account may no longer own
 * it. Protected names of other people are cleared, too, but remain in the saved logins.
 */
export function clearNextProtectedName(): void {
  if (model.nextIdentity.loginType !== '3') return;
  const ownNickname = asNickname('');
  model.changeNextIdentity({ loginType: '1', ownNameId: 0, ownNickname, namePassword: '' });
}

function readUser(user: JsonObject): User {
  return {
    id: pickDisplayText(user, 'id', 'user_id'),
    name: decodeNickname(pickDisplayText(user, 'username', 'name', 'nickname')),
    email: pickDisplayText(user, 'email'),
    avatarIndex: integerOf(firstOf(user, 'avatarIndex', 'avatar', 'image_index')),
  };
}

/**
 * Saves the session record. If the device has no space for it, the user stays signed in until the app is
 * closed.
 */
async function saveSessionRecord(record: SessionRecord): Promise<void> {
  await sessionStore.write(record).catch((error) => console.debug('[Account]', error));
}
