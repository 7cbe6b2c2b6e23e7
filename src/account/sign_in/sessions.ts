import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../i18n/translations';
import {
  failureText,
  isAccepted,
  type Outcome,
  type ReplyRules,
  resolveUnanswered,
} from '../../remote/outcome';
import {
  integerOf,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  pickDisplayText,
} from '../../text/lenient_json';
import { pendingTasks } from '../../ui/pending_tasks';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { account, showAccountFailure } from '../account';

/** A device on which the user is signed in. */
interface DeviceSession {
  readonly id: string;
  readonly device: string;
  /** The time of the last activity, in the server's format. */
  readonly lastSeen: string;
  readonly isCurrent: boolean;
}

/** The devices on which the account is signed in. The user can sign them out and change the password. */
export class Sessions {
  /** The signed-in devices; null until the server has sent the list. */
  list: readonly DeviceSession[] | null = null;
  /** A new password that the server hasn't confirmed because its reply was lost; "" for none. */
  private unconfirmedPassword = '';

  constructor() {
    makeAutoObservable<this, 'unconfirmedPassword'>(this, {
      list: observableRef,
      unconfirmedPassword: false,
    });
  }

  get isBusy(): boolean {
    return pendingTasks.has(this);
  }

  /**
   * Refreshes the account and the list. If some of the data can't be loaded, the old data is kept and
   * the user is notified, unless the screen has been closed.
   */
  refresh(closing: AbortSignal): Promise<void> {
    return pendingTasks.run(this, async () => {
      const results = await Promise.all([account.refresh(), this.read()]);
      const isDone = results.every(Boolean);
      if (!isDone && account.user && !closing.aborted)
        showFailure(tr('error'), tr('account_no_answer'));
    });
  }

  refreshList(): Promise<void> {
    return pendingTasks.run(this, () => this.read());
  }

  end({ id }: DeviceSession): Promise<void> {
    return this.endMatching(
      '/auth/sessions/revoke',
      { sessionId: id },
      (session) => session.id === id,
      () => tr('profile_center_device_ended'),
    );
  }

  endOthers(): Promise<void> {
    return this.endMatching(
      '/auth/logout-others',
      {},
      ({ isCurrent }) => !isCurrent,
      (count) => tr('profile_center_others_closed', { count }),
    );
  }

  /**
   * Changes the password, which also signs out the other devices. Resolves with an error message, or
   * with undefined on success.
   */
  async changePassword(currentPassword: string, newPassword: string): Promise<string | undefined> {
    const changeFrom = (password: string) =>
      account.send(
        'postJson',
        '/auth/password/change',
        { currentPassword: password, newPassword },
        PASSWORD_CHANGE,
      );
    // If the last reply was lost, the new password may already be valid, so try it as the current
    // password first.
    const mayBeChanged = newPassword === this.unconfirmedPassword;
    let outcome = mayBeChanged ? await changeFrom(newPassword) : null;
    if (outcome?.status !== 'done') {
      const isDone = ({ status }: Outcome) => status === 'done';
      outcome = await resolveUnanswered(
        changeFrom(currentPassword),
        () => changeFrom(newPassword),
        isDone,
      );
    }
    this.unconfirmedPassword = outcome.status === 'unanswered' ? newPassword : '';
    if (outcome.status !== 'done') return failureText(outcome);
    showNotice(tr('done'), tr('profile_center_password_changed'));
    void this.read();
    return undefined;
  }

  /** Ends the matching sessions. If the reply is lost, the reloaded list shows whether they have ended. */
  private endMatching(
    path: string,
    body: JsonObject,
    isTarget: (session: DeviceSession) => boolean,
    success: (count: number) => string,
  ): Promise<void> {
    return pendingTasks.run(this, async () => {
      const targetCount = this.list?.filter(isTarget).length ?? 0;
      const response = await account.send('postJson', path, body);
      const isRead = await this.read();
      const outcome = await resolveUnanswered(
        response,
        () => (isRead ? this.list : null),
        (sessions) => !sessions.some(isTarget),
      );
      if (outcome.status !== 'done') return showAccountFailure(outcome);
      const { deleted = targetCount } = objectOf(outcome.reply.data);
      showNotice(tr('done'), success(integerOf(deleted)));
    });
  }

  private async read(): Promise<boolean> {
    const reply = await account.getJson('/auth/sessions');
    if (!isAccepted(reply) || !isJsonObject(reply.data)) return false;
    this.list = listOf(reply.data.items)
      .filter(isJsonObject)
      .map((session) => ({
        id: pickDisplayText(session, 'sessionId'),
        device: deviceName(pickDisplayText(session, 'userAgent')),
        lastSeen: pickDisplayText(session, 'lastSeenAt', 'createdAt'),
        isCurrent: session.current === true,
      }));
    return true;
  }
}

const PASSWORD_CHANGE: ReplyRules = {
  // The new password was validated before it was sent, so these codes refer to the current password.
  byCode: {
    WRONG_PASSWORD: 'account_password_wrong',
    INVALID_PASSWORD: 'account_password_wrong',
    CURRENT_PASSWORD: 'account_password_wrong',
    INVALID_CREDENTIALS: 'account_password_wrong',
    INVALID_LOGIN: 'account_password_wrong',
  },
  fallback: 'profile_center_password_check',
  ignoresHints: true,
};

/** The order matters: Android phones also report Linux, and iPhones "like Mac OS X". */
const DEVICE_PATTERNS: readonly (readonly [sign: RegExp, name: string])[] = [
  [/android/i, 'Android'],
  [/iphone|ipad|ios/i, 'iPhone / iPad'],
  [/windows/i, 'Windows'],
  [/macintosh|mac os/i, 'macOS'],
  [/linux/i, 'Linux'],
];

function deviceName(userAgent: string): string {
  return (
    DEVICE_PATTERNS.find(([sign]) => sign.test(userAgent))?.[1] ?? (userAgent || 'Kestro session')
  );
}
