import { makeAutoObservable, observableRef } from 'mobx';
import { tr } from '../../../i18n/translations';
import { type Data, firstOf, integerOf, isMap, mapOf, wordsOf } from '../../../text/lenient';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { underWay } from '../../../ui/under_way';
import { account } from '../account';
import { tellRefusal } from '../actions';
import { isAccepted, refusalText } from '../replies';

/** One device on which the user is signed in. */
interface DeviceSession {
  readonly id: string;
  readonly device: string;
  /** As the server writes it. */
  readonly lastSeen: string;
  readonly isCurrent: boolean;
}

/** Where the account is signed in, and what the user can do about it. */
export class ProfileCenter {
  /** Null until the server has told them. */
  sessions: readonly DeviceSession[] | null = null;

  constructor() {
    makeAutoObservable(this, { sessions: observableRef });
  }

  get isBusy(): boolean {
    return underWay.has(this);
  }

  /** What the server doesn't answer stays as it was, and the user hears of it. */
  refresh(): Promise<void> {
    return underWay.run(this, async () => {
      const answers = await Promise.all([account.refresh(), this.readSessions()]);
      const isDone = answers.every(Boolean);
      if (!isDone && account.user) showFailure(tr('error'), tr('account_no_answer'));
    });
  }

  endSession({ id }: DeviceSession): Promise<void> {
    return this.act('/auth/sessions/revoke', { sessionId: id }, () =>
      tr('profile_center_device_ended'),
    );
  }

  endOtherSessions(): Promise<void> {
    return this.act('/auth/logout-others', {}, ({ data }) =>
      tr('profile_center_others_closed', { count: integerOf(mapOf(data).deleted) }),
    );
  }

  /** Resolves with what went wrong, or with nothing. It ends the other sessions too. */
  async changePassword(currentPassword: string, newPassword: string): Promise<string | undefined> {
    const body = { currentPassword, newPassword };
    const reply = await account.send('postJson', '/auth/password/change', body);
    if (!isAccepted(reply)) return refusalText(reply);
    showNotice(tr('done'), tr('profile_center_password_changed'));
    void this.readSessions();
    return undefined;
  }

  private act(path: string, body: Data, success: (reply: Data) => string): Promise<void> {
    return underWay.run(this, async () => {
      const reply = await account.send('postJson', path, body);
      await this.readSessions();
      if (isAccepted(reply)) showNotice(tr('done'), success(reply));
      else tellRefusal(reply);
    });
  }

  private async readSessions(): Promise<boolean> {
    const reply = await account.ask('/auth/sessions');
    const { items } = mapOf(reply?.data);
    if (!isAccepted(reply) || !Array.isArray(items)) return false;
    this.sessions = items.filter(isMap).map((session) => ({
      id: wordsOf(session.sessionId),
      device: deviceName(wordsOf(session.userAgent)),
      lastSeen: wordsOf(firstOf(session, 'lastSeenAt', 'createdAt')),
      isCurrent: session.current === true,
    }));
    return true;
  }
}

/** An Android phone also says that it is Linux, and an iPhone that it is like a Mac. */
const DEVICES: readonly (readonly [sign: RegExp, name: string])[] = [
  [/android/i, 'Android'],
  [/iphone|ipad|ios/i, 'iPhone / iPad'],
  [/windows/i, 'Windows'],
  [/macintosh|mac os/i, 'macOS'],
  [/linux/i, 'Linux'],
];

function deviceName(userAgent: string): string {
  return DEVICES.find(([sign]) => sign.test(userAgent))?.[1] ?? (userAgent || 'Kestro');
}
