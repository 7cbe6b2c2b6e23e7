import { makeAutoObservable, reaction, runInAction } from 'mobx';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import type { Outcome } from '../../remote/outcome';
import { integerOf, objectOf, textOf } from '../../text/lenient_json';
import { account } from '../account';
import { codeSignIn, requestCode } from './sign_in';

const KEY = 'awaited_code';
const LIFE_MS = 600_000;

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
  private end: Timer | null = null;
  private isRestored = false;

  constructor() {
    makeAutoObservable<this, 'signIn' | 'end' | 'isRestored'>(this, {
      signIn: false,
      end: false,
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
    const wasBefore = outcome.status === 'refused' && outcome.code === 'OTP_COOLDOWN';
    const isNew = outcome.status !== 'refused' || (wasBefore && email !== this.email);
    if (isNew) void this.expect(email);
    return outcome;
  }

  private async expect(email: string): Promise<void> {
    this.take(email, LIFE_MS);
    const value = { email, until: Math.round(platform.clock.now()) + LIFE_MS };
    await (await openBox()).write(KEY, value).catch((error) => console.debug('[Code]', error));
  }

  /** Whether a code was awaited when the page ended: true only once. */
  async restore(): Promise<boolean> {
    if (this.isRestored) return false;
    this.isRestored = true;
    const { email, until } = objectOf((await openBox()).read(KEY));
    const rest = integerOf(until) - platform.clock.now();
    if (this.email || rest <= 0) return false;
    this.take(textOf(email), rest);
    return true;
  }

  /** Resolves as `codeSignIn` does. */
  use(code: string): Promise<string | undefined> {
    return this.signIn(code);
  }

  private async forget(): Promise<void> {
    this.end?.cancel();
    runInAction(() => {
      this.email = '';
    });
    await (await openBox()).remove(KEY);
  }

  private take(email: string, rest: number): void {
    this.end?.cancel();
    this.email = email;
    this.signIn = codeSignIn(email);
    this.end = platform.clock.after(rest, () => void this.forget());
  }
}

export const pendingEmailCode = new PendingEmailCode();
