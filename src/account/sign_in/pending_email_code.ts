import { makeAutoObservable, reaction, runInAction } from 'mobx';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { Outcome } from '../../remote/outcome';
import { integerOf, objectOf, textOf } from '../../text/lenient_json';
import { account } from '../account';
import { codeSignIn, requestCode } from './sign_in';

const KEY = 'awaited_code';
const CODE_LIFETIME_MS = 600_000;

/** Beside the session that the code will bring. */
const openBox = () => platform.storage.openEncrypted('auth_box');

/**
 * The code that is on its way by e-mail. Phones end the page while its user looks for it there, and
 * servers send no second one for a while.
 */
class PendingEmailCode {
  /** To whom it was sent, "" while none is awaited. */
  email = '';
  private signIn = codeSignIn('');
  private expiryTimer: Timer | null = null;
  private isRestored = false;

  constructor() {
    makeAutoObservable<this, 'signIn' | 'expiryTimer' | 'isRestored'>(this, {
      signIn: false,
      expiryTimer: false,
      isRestored: false,
    });
    // In whichever way: nobody waits for it any more.
    reaction(
      () => account.user !== null,
      (isSignedIn) => isSignedIn && void this.forget(),
    );
  }

  /** Has a code sent. Without an answer it may be on its way, and a server that sends none yet has before. */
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
    await (await openBox()).write(KEY, value).catch((error) => console.debug('[Code]', error));
  }

  /** Whether a code was awaited when the page ended: true only once. */
  async restore(): Promise<boolean> {
    if (this.isRestored) return false;
    this.isRestored = true;
    const { email, until } = objectOf((await openBox()).read(KEY));
    const remainingMs = integerOf(until) - platform.clock.now();
    if (this.email || remainingMs <= 0) return false;
    this.startWaiting(textOf(email), remainingMs);
    return true;
  }

  /** Resolves as `codeSignIn` does. */
  use(code: string): Promise<string | undefined> {
    return this.signIn(code);
  }

  private async forget(): Promise<void> {
    this.expiryTimer?.cancel();
    runInAction(() => {
      this.email = '';
    });
    await (await openBox()).remove(KEY);
  }

  private startWaiting(email: string, remainingMs: number): void {
    this.expiryTimer?.cancel();
    this.email = email;
    this.signIn = codeSignIn(email);
    this.expiryTimer = platform.clock.after(remainingMs, () => void this.forget());
  }
}

export const pendingEmailCode = new PendingEmailCode();
