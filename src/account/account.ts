import { action, makeObservable, observableRef } from 'mobx';
import { tr } from '../i18n/translations';
import { model } from '../model/model';
import { asNickname } from '../model/nicknames';
import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import { controlPanel } from '../remote/control_panel';
import { OptimisticValue } from '../remote/optimistic_value';
import {
  type Failure,
  failureText,
  isAccepted,
  type Outcome,
  outcomeOf,
  type Reading,
  refusedFor,
} from '../remote/outcome';
import { type SessionRecord, sessionRecord } from '../remote/session_record';
import { wallet } from '../session/wallet';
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
import { readNickname } from '../text/read_nickname';
import { showFailure, showNotice } from '../ui/snack_bars';
import { accountCache } from './account_cache';
import { closeAccountPages } from './account_pages';
import { appLock } from './lock/app_lock';
import { loginProfiles } from './login_profiles';
import { type Possessions, readPossessions } from './possessions';
import { Refreshable } from './refreshable';

export type User = Omit<SessionRecord, 'token'>;

/** A server that is starting denies the sessions of those who are signed in, too: it is asked again after these. */
const RECHECK_DELAYS_MS = [1000, 2000, 4000, 6000];

/**
 * The user's account with the service: who is signed in, and what is theirs. What the server doesn't
 * answer when it is refreshed stays as it was, and the result is false.
 */
class Account extends Refreshable<boolean> {
  /** Null while nobody is signed in. */
  user: User | null = null;
  /** What is theirs, null until the server has told it. */
  possessionsState = this.newPossessionsState('');
  private token = '';
  /** Signed in by the older form or in another tab: until the next start, `/me` need not know it. */
  private provisionalToken = '';
  /** The server has denied it, and is being asked again. */
  private recheckedToken = '';
  private pendingCheck: Promise<boolean> | null = null;
  private isFollowingOtherTabs = false;

  constructor() {
    super();
    makeObservable<Account, 'setSession'>(this, {
      user: observableRef,
      possessionsState: observableRef,
      setSession: action,
    });
  }

  get possessions(): Possessions | null {
    return this.possessionsState.value;
  }

  /**
   * What is there for gifts under a name; null when it isn't known. The account pays for its own names
   * only: guests, and whoever uses the name of somebody else, have nothing of it.
   */
  balanceOf(nameId: number): number | null {
    const isOwn = this.possessions?.names.some((name) => name.nameId === nameId);
    const isPayer = wallet.payer === null ? isOwn : wallet.payer === nameId;
    return isPayer ? wallet.balance : null;
  }

  /** Takes over whoever is signed in on this device; news of them follows. */
  async open(): Promise<void> {
    await this.followDevice();
    // The name under which the user enters rooms, unless they have chosen another since.
    model.ownNickname ||= asNickname(this.user?.name ?? '');
    void this.refresh();
  }

  /** Signs in whoever the server says that the token belongs to; false when it doesn't say. */
  async signIn(token: string): Promise<boolean> {
    const me = await controlPanel.getJson('/me', token);
    return isAccepted(me) && this.adopt({ ...objectOf(me.data), token }, '');
  }

  /** Signs in the user whom the server has described, their token included. */
  async adopt(
    description: JsonObject,
    provisionalToken = displayTextOf(description.token),
  ): Promise<boolean> {
    const record = { ...readUser(description), token: displayTextOf(description.token) };
    if (!record.id || !record.token) return false;
    this.provisionalToken = provisionalToken;
    await saveSessionRecord(record);
    this.setSession(record);
    wallet.ask()(description);
    if (record.name) model.changeNextVisitor({ ownNickname: asNickname(record.name) });
    void this.refresh();
    return true;
  }

  /** The answer to the user who is signed in now; null without one, or when it was for another. */
  async ask(path: string): Promise<JsonObject | null> {
    const { token } = this;
    const request = controlPanel.getJson(path, token);
    const answer = path === '/me' ? request : this.withSessionCheck(request);
    const reply = await answer.catch(() => null);
    await this.followDevice();
    return token === this.token ? reply : null;
  }

  /** Asks for a change in the user's name. Whoever has gone meanwhile is told that they have. */
  async send(
    method: 'postJson' | 'patchJson' | 'deleteJson',
    path: string,
    body: JsonObject | null,
    reading?: Reading,
  ): Promise<Outcome> {
    const { token, user } = this;
    const request = controlPanel[method](path, body, token);
    const outcome = await outcomeOf(this.withSessionCheck(request), reading);
    await this.followDevice();
    if (!this.user || this.user.id !== user?.id) return refusedFor(tr('account_session_ended'));
    // What the user has before them may be no more.
    if (outcome.status === 'refused') void this.refresh();
    return outcome;
  }

  /**
   * A 401 may be about the session or about what was asked for, such as a wrong password, whatever code a
   * server has for either. It is the session unless `/me` knows the user.
   */
  private async withSessionCheck(request: Promise<JsonObject | null>): Promise<JsonObject | null> {
    const reply = await request;
    if (reply?.statusCode !== 401 || !this.token) return reply;
    const isKnown = await this.checkUser();
    return isKnown ? reply : { ok: false, statusCode: 401, error: 'NOT_AUTHENTICATED' };
  }

  /** Ends the session here at once, and on the server as soon as it hears of it. */
  async signOut(): Promise<void> {
    const { token } = this;
    await this.forget();
    if (token) controlPanel.postJson('/auth/logout', {}, token).catch(() => {});
  }

  /** Leaves only what the user has arranged, for their return. */
  async forget(): Promise<void> {
    const { user } = this;
    this.clearMemory();
    await Promise.all([
      sessionRecord.remove(),
      appLock.remove(),
      accountCache.forget(),
      loginProfiles.dropAccountPasswords(user?.id ?? ''),
    ]);
  }

  /** Takes over whoever the device has signed in: before this start, or in another tab. */
  async followDevice(): Promise<void> {
    if (!this.isFollowingOtherTabs) {
      this.isFollowingOtherTabs = true;
      await sessionRecord.onChangeElsewhere(() => this.applyOtherTab());
    }
    const record = await sessionRecord.read();
    if ((record?.token ?? '') === this.token) return;
    // One that has slept may find another user signed in, without having heard that the last one has gone.
    if (!record || (this.user && this.user.id !== record.id)) this.clearMemory();
    if (record) this.setSession(record);
  }

  private async applyOtherTab(): Promise<void> {
    const { token } = this;
    await this.followDevice();
    if (this.token === token) return;
    this.provisionalToken = this.token;
    void this.refresh();
  }

  /** Nothing of the account stays in this copy of the app. */
  private clearMemory(): void {
    if (model.nextVisitor.ownNickname === this.user?.name) {
      model.changeNextVisitor({ ownNickname: asNickname('') });
    }
    clearNextVisitorName();
    appLock.isOpen = false;
    this.setSession(null);
  }

  private setSession(record: SessionRecord | null): void {
    if (this.user && this.user.id !== record?.id) closeAccountPages();
    this.token = record?.token ?? '';
    this.recheckedToken = '';
    this.user = record;
    wallet.forget();
    this.possessionsState = this.newPossessionsState(record?.id ?? '');
    this.reading = null;
    this.pendingCheck = null;
  }

  protected async read(): Promise<boolean> {
    await this.followDevice();
    if (!this.token) return false;
    const [user, possessions] = await Promise.all([this.checkUser(), this.possessionsState.load()]);
    return user && possessions !== null;
  }

  /** Whether the server knows who the user is, asked once at a time. */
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
    const updateWallet = wallet.ask();
    const me = await this.ask('/me');
    if (this.isSessionRejectedBy(me)) void this.recheckSession();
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

  /** Signs the user out if the server goes on denying the session. Meanwhile everything stays usable. */
  private async recheckSession(): Promise<void> {
    const { token } = this;
    if (this.recheckedToken === token) return;
    this.recheckedToken = token;
    let isRejected = true;
    for (const delay of RECHECK_DELAYS_MS) {
      await sleep(platform.clock, delay);
      if (this.token !== token) return;
      isRejected = this.isSessionRejectedBy(await this.ask('/me'));
      if (!isRejected) break;
    }
    if (this.token !== token) return;
    this.recheckedToken = '';
    if (!isRejected) return void this.refresh();
    await this.forget();
    showNotice(tr('info'), tr('account_session_ended'));
  }

  private newPossessionsState(userId: string): OptimisticValue<Possessions | null> {
    const load = async () => {
      const reply = await this.ask('/entitlements');
      // Some servers write an empty map as a list.
      const hasData = isJsonObject(reply?.data) || textOf(reply?.data) === '[]';
      if (!isAccepted(reply) || !hasData) return null;
      const possessions = readPossessions(objectOf(reply.data));
      await loginProfiles
        .saveServerNames(possessions.names)
        .catch((error) => console.debug('[Account]', error));
      return possessions;
    };
    return new OptimisticValue(`possessions of ${userId}`, load, null);
  }
}

export const account = new Account();

/** Says why something was not done, unless the user has just heard that their session is over. */
export function showAccountFailure(failure: Failure): void {
  if (account.user) showFailure(tr('error'), failureText(failure));
}

/**
 * Nobody enters another room under a protected name that their account no longer has. Names that were
 * never the account's are among the kept logins.
 */
export function clearNextVisitorName(): void {
  if (model.nextVisitor.loginType !== '3') return;
  const ownNickname = asNickname('');
  model.changeNextVisitor({ loginType: '1', ownNameId: 0, ownNickname, namePassword: '' });
}

function readUser(user: JsonObject): User {
  return {
    id: pickDisplayText(user, 'id', 'user_id'),
    name: readNickname(pickDisplayText(user, 'username', 'name', 'nickname')),
    email: pickDisplayText(user, 'email'),
    avatarIndex: integerOf(firstOf(user, 'avatarIndex', 'avatar', 'image_index')),
  };
}

/** A device that has no room for it has the user signed in until the app ends. */
async function saveSessionRecord(record: SessionRecord): Promise<void> {
  await sessionRecord.write(record).catch((error) => console.debug('[Account]', error));
}
