import { makeAutoObservable, reaction, runInAction } from 'mobx';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { Outcome } from '../../remote/outcome';
import { openAuthArea } from '../../remote/session_store';
import { integerOf, objectOf, textOf } from '../../text/lenient_json';
import { account } from '../account';
import { createCodeSignIn, requestCode } from './sign_in';

const KEY = 'awaited_code';
const CODE_LIFETIME_MS = 600_000;

/**
 * The sign-in code that the server has sent by email. The address is stored on the device, because
 * phones may kill the page while the user looks for the email, and servers don't send another code for a
 * while.
 */
class PendingEmailCode {
  /** The address to which the code was sent; "" if no code is pending. */
  email = '';
  private signIn = createCodeSignIn('');
  private expiryTimer: Timer | null = null;
  private isRestored = false;

  constructor() {
    makeAutoObservable<this, 'signIn' | 'expiryTimer' | 'isRestored'>(this, {
      signIn: false,
      expiryTimer: false,
      isRestored: false,
    });
    // Once the user has signed in by any means, the code is no longer needed.
    reaction(
      () => account.user !== null,
      (isSignedIn) => isSignedIn && void this.forget(),
    );
  }

  /**
   * Requests a code. If the reply is lost, the code may have been sent anyway. If the server refuses to
   * send another code yet, it has already sent one.
   */
  async request(email: string): Promise<Outcome> {
    const outcome = await requestCode(email);
    const wasSentBefore = outcome.status === 'refused' && outcome.code === 'OTP_COOLDOWN';
    const mayHaveCode = outcome.status !== 'refused' || (wasSentBefore && email !== this.email);
    if (mayHaveCode) void this.savePending(email);
    return outcome;
  }

  private async savePending(email: string): Promise<void> {
    this.startWaiting(email, CODE_LIFETIME_MS);
    const value = { email, until: Math.round(platform.clock.now()) + CODE_LIFETIME_MS };
    await (await openAuthArea()).write(KEY, value).catch((error) => console.debug('[Code]', error));
  }

  /**
   * Restores a code that was pending when the page was closed. Resolves with true if there was one, but
   * only on the first call.
   */
  async restore(): Promise<boolean> {
    if (this.isRestored) return false;
    this.isRestored = true;
    const { email, until } = objectOf((await openAuthArea()).read(KEY));
    const remainingMs = integerOf(until) - platform.clock.now();
    if (this.email || remainingMs <= 0) return false;
    this.startWaiting(textOf(email), remainingMs);
    return true;
  }

  /** Signs in with the code. Resolves with an error message for the user, or with undefined on success. */
  signInWith(code: string): Promise<string | undefined> {
    return this.signIn(code);
  }

  private async forget(): Promise<void> {
    this.expiryTimer?.cancel();
    runInAction(() => {
      this.email = '';
    });
    await (await openAuthArea()).remove(KEY);
  }

  private startWaiting(email: string, remainingMs: number): void {
    this.expiryTimer?.cancel();
    this.email = email;
    this.signIn = createCodeSignIn(email);
    this.expiryTimer = platform.clock.after(remainingMs, () => void this.forget());
  }
}

export const pendingEmailCode = new PendingEmailCode();
