/*
 * Keeps the account's protected names in a MobX store and carries out the owner's actions on them.
 * Creating, renaming and deleting follow one path: send the request, refresh the list, then use
 * the refreshed names to settle a request whose reply was lost. Confirmed changes are carried over
 * to the saved logins, and a deletion also to the identity chosen for the next room. The default
 * name is kept in the preferences by account id, apart from the server's data.
 */
import { makeAutoObservable } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import type { StoredValue } from '../../platform/device_storage';
import {
  type Failure,
  failureText,
  isOk,
  type Outcome,
  type ReplyRules,
  resolveUnanswered,
} from '../../remote/outcome';
import { integerOf, isJsonObject, type JsonObject, textOf } from '../../text/lenient_json';
import { plainNick } from '../../text/plain_text';
import { pendingTasks } from '../../ui/pending_tasks';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { account, clearNextProtectedName } from '../account';
import { openPreferences } from '../account_cache';
import { loginProfiles, safeAvatarIndex } from '../login_profiles';
import { forgetPurchaseOf } from '../store/ordering';
import { isExpired } from './expiry';
import { fetchNames } from './fetch_names';
import { NAME_MESSAGES, type OwnName, readName } from './own_name';
import { creationTime, OwnedList } from './owned_list';

export const NAME_ORDERS = ['default', 'newest', 'oldest', 'az', 'za', 'uses'] as const;
type NameOrder = (typeof NAME_ORDERS)[number];

/** The preference key for each account's default name. */
const DEFAULT_NAMES_KEY = 'kestro_my_names_primary_v1';
/** The key of a default name that an older version saved without its account. */
const ANY_ACCOUNT = '';

/** The account's protected names, and the actions available to their owner. */
export class OwnNames {
  readonly list = new OwnedList<OwnName>({
    kind: 'names',
    load: fetchNames,
    read: readName,
  });
  order: NameOrder = 'default';
  /**
   * Empty while the preferences are being read and when nothing was chosen; `defaultId` then falls
   * back to the first name in the list.
   */
  private chosenDefault = '';
  private readonly owner = account.user?.id ?? '';

  constructor() {
    // The `list` field is never reassigned, so MobX doesn't need to track the reference.
    makeAutoObservable(this, { list: false });
    void readDefaultIds().then((defaults) =>
      this.applyDefault(textOf(defaults[this.owner] ?? defaults[ANY_ACCOUNT])),
    );
  }

  /** The id of the default name: the one that the user has chosen, or else the first name. */
  get defaultId(): string | undefined {
    return this.chosenDefault || this.list.items[0]?.id;
  }

  get visibleNames(): readonly OwnName[] {
    return this.list.filterAndSort(({ nickname }) => nickname, this.comparison);
  }

  sort(order: NameOrder): void {
    this.order = order;
  }

  async setDefault({ id }: OwnName): Promise<void> {
    // Applied before the preferences are touched, so the choice holds for this session even if the
    // write fails.
    this.applyDefault(id);
    // The stored object is read again and spread, because writing only this account's entry would
    // erase the defaults of other accounts.
    const defaults = { ...(await readDefaultIds()), [this.owner]: id } as StoredValue;
    const area = await openPreferences();
    await area.write(DEFAULT_NAMES_KEY, defaults).catch((error) => console.debug('[Names]', error));
  }

  /** Whether a request about this name is pending. */
  isPending({ id }: OwnName): boolean {
    return pendingTasks.has(taskOf(id));
  }

  /** Selects the name for the next room if the server confirms that the account owns it. */
  selectForNextRoom(name: OwnName): Promise<void> {
    // Deletion uses the same task key, so `isPending` covers both actions.
    return pendingTasks.run(taskOf(name.id), () => this.confirmAndUse(name));
  }

  private async confirmAndUse(name: OwnName): Promise<void> {
    const { id, nickname, avatar, endsAt } = name;
    if (isExpired(endsAt)) return showFailure(tr('error'), tr('names_over'));
    const outcome = await account.send('postJson', `${pathOf(name)}/token`, {}, CONFIRMATION);
    if (outcome.status !== 'done') {
      const isRefused = outcome.status === 'refused';
      return showFailure(tr('error'), tr(isRefused ? 'names_not_confirmed' : 'account_no_answer'));
    }
    // A negative index means that the name has no avatar, so the icon chosen earlier stays.
    const icon = avatar < 0 ? model.chosenAvatarIcon : safeAvatarIndex(avatar);
    const identity = { namePassword: '', loginType: '3' } as const;
    const serverNameId = integerOf(id);
    model.changeNextIdentity({
      ...identity,
      ownNameId: serverNameId,
      ownNickname: nickname,
      chosenAvatarIcon: icon,
    });
    // The entry dialog is filled in from the last login, so keep that login's room passwords.
    const last = await loginProfiles.loadLastProfile();
    // Only the passwords are taken from the last login; the name, avatar and login type are
    // replaced.
    const { roomPasswords = {}, accountPasswords = {} } = last ?? {};
    const passwords = { roomPasswords, accountPasswords };
    // If the device has no space for the login, the selected name is used until the app is closed.
    await loginProfiles
      .saveLastProfile({ ...identity, ...passwords, name: nickname, avatar: icon, serverNameId })
      .catch((error) => console.debug('[Names]', error));
    await this.setDefault(name);
    showNotice(tr('done'), tr('names_in_use', { name: nickname }));
  }

  /**
   * `create`, `rename` and `changeSecret` resolve with an error message for the user, or with undefined
   * on success.
   */
  async create(text: string): Promise<string | undefined> {
    // A lost reply can't tell the new id, so the ids known beforehand are kept. With 1 and 2
    // before and 3 afterwards, only 3 can count as the created name.
    const before = new Set(this.list.items.map(({ id }) => id));
    return this.sendName(
      text,
      (nickname) => account.send('postJson', '/names', { nickname }, CREATION),
      ({ id }) => !before.has(id),
    );
  }

  async rename(name: OwnName, text: string): Promise<string | undefined> {
    const refusal = await this.sendName(
      text,
      async (nickname) => {
        const change = { nickname };
        const response = await account.send('patchJson', pathOf(name), change, RENAMING);
        const renamed = (row: JsonObject) =>
          textOf(row.id) === name.id ? { ...row, ...change } : row;
        if (response.status === 'done') this.list.write((rows) => rows.map(renamed));
        return response;
      },
      ({ id }) => id === name.id,
    );
    // Saved logins change only once the rename is confirmed, and the text is trimmed just as it
    // was for the request.
    if (!refusal) await loginProfiles.changeByNameIds([name.id], () => ({ name: text.trim() }));
    return refusal;
  }

  async changeSecret(
    name: OwnName,
    secret: 'un_pass' | 'un_code',
    digits: string,
  ): Promise<string | undefined> {
    const outcome = await account.send('patchJson', pathOf(name), { [secret]: digits });
    if (outcome.status !== 'done') return failureText(outcome);
    if (secret === 'un_pass') {
      // A login saved without a password keeps its empty value, so the new password is stored only
      // where an old one was.
      await loginProfiles.changeByNameIds([name.id], ({ namePassword }) => ({
        namePassword: namePassword && digits,
      }));
    }
  }

  /** Deletes the names sequentially, then shows how many were deleted. */
  async delete(ids: readonly string[]): Promise<void> {
    // Collected first, because the rows disappear from the list as deletions succeed, and the
    // nicknames are needed afterwards.
    const nicknames = new Map(this.list.items.map(({ id, nickname }) => [id, nickname]));
    this.list.markBusy();
    const responses = new Map<string, Outcome>();
    for (const id of ids) {
      await pendingTasks.run(taskOf(id), async () => {
        const response = await account.send('deleteJson', pathOf({ id }), null);
        responses.set(id, response);
        if (response.status !== 'done') return;
        this.list.write((rows) => rows.filter((row) => textOf(row.id) !== id));
      });
    }
    // One refresh after the whole batch; the checks below need a list loaded after the last
    // request.
    await this.refreshLists();
    const deletedIds: string[] = [];
    let unanswered: Failure | undefined;
    for (const [id, response] of responses) {
      // If the reply for id 5 was lost and the refreshed list has no 5, the deletion counts as
      // done.
      const outcome = await this.resolveUnanswered(response, (names) =>
        names.every((name) => name.id !== id),
      );
      if (outcome.status === 'done') {
        deletedIds.push(id);
        await forgetPurchaseOf(nicknames.get(id) ?? '');
      } else if (outcome.status === 'unanswered') unanswered = outcome;
    }
    this.list.deselect(ids);
    // `ownNameId` is a number while the deleted ids are strings, so it is converted before the
    // comparison.
    if (deletedIds.includes(String(model.nextIdentity.ownNameId))) clearNextProtectedName();
    await loginProfiles.changeByNameIds(deletedIds, () => null);
    if (deletedIds.length > 0)
      showNotice(tr('done'), tr('names_deleted', { count: deletedIds.length }));
    // With two deletions done and one unanswered, the user gets both the notice and this failure.
    // The text below appears only if nothing was deleted and nothing is in doubt.
    if (unanswered) showFailure(tr('error'), failureText(unanswered));
    else if (deletedIds.length === 0) showFailure(tr('error'), tr('names_none_deleted'));
  }

  private async sendName(
    text: string,
    request: (nickname: string) => Promise<Outcome>,
    isTarget: (name: OwnName) => boolean,
  ): Promise<string | undefined> {
    const nickname = text.trim();
    if (!nickname) return tr('names_empty');
    const response = await request(nickname);
    // Must come between the request and the check, which would otherwise judge by names loaded
    // before the change.
    await this.refreshLists();
    const outcome = await this.resolveUnanswered(response, (names) =>
      names.some((name) => isTarget(name) && plainNick(name.nickname) === plainNick(nickname)),
    );
    return outcome.status === 'done' ? undefined : failureText(outcome);
  }

  /** Checks whether a request without a reply was carried out. Call this after refreshing the list. */
  private resolveUnanswered(
    response: Outcome,
    isDone: (names: readonly OwnName[]) => boolean,
  ): Promise<Outcome> {
    // Passed as a function so that `freshItems` is read when the check asks for it.
    return resolveUnanswered(response, () => this.list.freshItems, isDone);
  }

  private refreshLists(): Promise<void> {
    // Not awaited, because this page needs only the list of names.
    void account.refreshAfterChange();
    return this.list.refresh();
  }

  /**
   * A separate method so that MobX treats it as an action, even when it is called after a promise
   * settles.
   */
  private applyDefault(id: string): void {
    this.chosenDefault = id;
  }

  private get comparison(): (a: OwnName, b: OwnName) => number {
    const newest = (a: OwnName, b: OwnName) => creationTime(b) - creationTime(a);
    const byName = (a: OwnName, b: OwnName) => a.nickname.localeCompare(b.nickname);
    const notDefault = ({ id }: OwnName) => Number(id !== this.defaultId);
    const comparisons: Record<NameOrder, typeof newest> = {
      // The default name scores 0 and others 1, so it sorts first; two others give 0 and are
      // ordered by date, newest first.
      default: (a, b) => notDefault(a) - notDefault(b) || newest(a, b),
      newest,
      oldest: (a, b) => newest(b, a),
      az: byName,
      za: (a, b) => byName(b, a),
      uses: (a, b) => b.uses - a.uses,
    };
    return comparisons[this.order];
  }
}

async function readDefaultIds(): Promise<JsonObject> {
  const stored = (await openPreferences()).read(DEFAULT_NAMES_KEY);
  // A stored value that isn't an object is a single id without an account, so it is wrapped to
  // give callers one shape.
  return isJsonObject(stored) ? stored : { [ANY_ACCOUNT]: stored };
}

/**
 * A successful reply without a token doesn't confirm ownership.
 */
const CONFIRMATION: ReplyRules = {
  isDone: (reply) => isOk(reply) && textOf(reply.token) !== '',
};

const CREATION: ReplyRules = { byCode: NAME_MESSAGES, fallback: 'name_create_failed' };
const RENAMING: ReplyRules = { byCode: NAME_MESSAGES, fallback: 'name_update_failed' };

const taskOf = (id: string) => `name ${id}`;

/**
 * Encoding keeps a character such as a slash in the id from changing the path.
 */
const pathOf = ({ id }: { readonly id: string }) => `/names/${encodeURIComponent(id)}`;
