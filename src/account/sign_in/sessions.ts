import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../i18n/translations';
import {
  failureText,
  isAccepted,
  type Outcome,
  type Reading,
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

/** One device on which the user is signed in. */
interface DeviceSession {
  readonly id: string;
  readonly device: string;
  /** As the server writes it. */
  readonly lastSeen: string;
  readonly isCurrent: boolean;
}

/** Where the account is signed in, and what the user can do about it. */
export class Sessions {
  /** Null until the server has told them. */
  list: readonly DeviceSession[] | null = null;
  /** The new one that got no answer, "" for none. */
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

  /** What the server doesn't answer stays as it was, and who still looks at it hears of that. */
  refresh(closing: AbortSignal): Promise<void> {
    return pendingTasks.run(this, async () => {
      const answers = await Promise.all([account.refresh(), this.read()]);
      const isDone = answers.every(Boolean);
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

  /** Resolves with what went wrong, or with nothing. It ends the other sessions too. */
  async changePassword(currentPassword: string, newPassword: string): Promise<string | undefined> {
    const changeFrom = (password: string) =>
      account.send(
        'postJson',
        '/auth/password/change',
        { currentPassword: password, newPassword },
        PASSWORD_CHANGE,
      );
    // Without an answer the new one may hold already, as the current one: that is asked then.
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

  /** Without an answer, the list of the sessions shows whether those that were meant are over. */
  private endMatching(
    path: string,
    body: JsonObject,
    isTarget: (session: DeviceSession) => boolean,
    success: (count: number) => string,
  ): Promise<void> {
    return pendingTasks.run(this, async () => {
      const targetCount = this.list?.filter(isTarget).length ?? 0;
      const answer = await account.send('postJson', path, body);
      const isRead = await this.read();
      const outcome = await resolveUnanswered(
        answer,
        () => (isRead ? this.list : null),
        (sessions) => !sessions.some(isTarget),
      );
      if (outcome.status !== 'done') return showAccountFailure(outcome);
      const { deleted = targetCount } = objectOf(outcome.reply.data);
      showNotice(tr('done'), success(integerOf(deleted)));
    });
  }

  private async read(): Promise<boolean> {
    const reply = await account.ask('/auth/sessions');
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

const PASSWORD_CHANGE: Reading = {
  // The new one has been looked at before it was sent.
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

/** An Android phone also says that it is Linux, and an iPhone that it is like a Mac. */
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
