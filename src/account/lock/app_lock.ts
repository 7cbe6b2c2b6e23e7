import { sleep } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { openAuthArea } from '../../remote/session_store';
import { hexOf, randomHex } from '../../text/hex';
import { integerOf, objectOf, textOf } from '../../text/lenient_json';

/**
 * The data needed to check a PIN or biometrics. Stored as a single value, so that no part of it can
 * exist alone.
 */
type Lock = {
  readonly salt: string;
  readonly pinHash: string;
  /** The biometric enrollment; "" while biometrics are off. */
  readonly biometrics: string;
  /** The number of wrong PINs since the lock was last opened. */
  readonly wrongPins: number;
};

const KEY = 'lock';

/** Makes the hash slow. A PIN has few possible values, and trying them all must take a long time. */
const HASH_ROUNDS = 100_000;

/**
 * The number of attempts without a delay, to allow for typing errors. After these, each wrong PIN
 * doubles the delay.
 */
const FREE_ATTEMPTS = 5;
const MAX_DELAY_MS = 60_000;

/** The lock that protects the account on this device: a PIN, and optionally biometrics. */
class AppLock {
  /** Whether the user has opened the lock since the app started. */
  isOpen = false;

  async state(): Promise<{ hasPin: boolean; hasBiometrics: boolean; isSlow: boolean }> {
    const lock = await this.read();
    return {
      hasPin: lock !== null,
      hasBiometrics: Boolean(lock?.biometrics),
      isSlow: lock !== null && lock.wrongPins >= FREE_ATTEMPTS,
    };
  }

  /** Whether the user has to unlock the account now. */
  async isLocked(): Promise<boolean> {
    return !this.isOpen && (await this.state()).hasPin;
  }

  /** Sets or changes the PIN. The biometrics setting doesn't change. */
  async setPin(pin: string): Promise<void> {
    const salt = randomHex(24);
    const biometrics = (await this.read())?.biometrics ?? '';
    await this.write({ salt, pinHash: await hash(pin, salt), biometrics, wrongPins: 0 });
    this.isOpen = true;
  }

  async openWithPin(pin: string): Promise<boolean> {
    const wrongPins = (await this.read())?.wrongPins ?? 0;
    // Count the attempt before checking the PIN, so that closing the app doesn't bypass the delay.
    await this.saveWrongPins(wrongPins + 1);
    if (wrongPins >= FREE_ATTEMPTS) await sleep(platform.clock, delayAfter(wrongPins));
    const lock = await this.read();
    // Check only the last attempt, so that trying in several tabs at once doesn't bypass the delay.
    if (!lock || lock.wrongPins > wrongPins + 1) return false;
    return this.finishAttempt(equalInConstantTime(await hash(pin, lock.salt), lock.pinHash));
  }

  async openWithBiometrics(): Promise<boolean> {
    const lock = await this.read();
    return this.finishAttempt(
      Boolean(lock?.biometrics) && (await platform.biometrics.check(lock!.biometrics)),
    );
  }

  /**
   * Turns on biometrics if there is a PIN. The PIN is needed as a fallback, because biometrics fail with
   * wet fingers or masks.
   */
  async turnOnBiometrics(): Promise<boolean> {
    const biometrics = (await this.read()) && (await platform.biometrics.enroll());
    const lock = await this.read();
    if (!lock || !biometrics) return false;
    await this.write({ ...lock, biometrics });
    return true;
  }

  async turnOffBiometrics(): Promise<void> {
    const lock = await this.read();
    if (lock) await this.write({ ...lock, biometrics: '' });
  }

  async remove(): Promise<void> {
    this.isOpen = false;
    await (await openAuthArea()).remove(KEY);
  }

  private async finishAttempt(isRight: boolean): Promise<boolean> {
    if (isRight) {
      this.isOpen = true;
      await this.saveWrongPins(0);
    }
    return isRight;
  }

  /** Saves the number of wrong PINs. Ignores errors, because a full device must not lock the user out. */
  private async saveWrongPins(wrongPins: number): Promise<void> {
    const lock = await this.read();
    if (!lock || lock.wrongPins === wrongPins) return;
    await this.write({ ...lock, wrongPins }).catch((error) => console.debug('[Lock]', error));
  }

  private async read(): Promise<Lock | null> {
    const lock = objectOf((await openAuthArea()).read(KEY));
    const [salt, pinHash] = [textOf(lock.salt), textOf(lock.pinHash)];
    if (!salt || !pinHash) return null;
    const wrongPins = integerOf(lock.wrongPins);
    return { salt, pinHash, biometrics: textOf(lock.biometrics), wrongPins };
  }

  private async write(lock: Lock): Promise<void> {
    await (await openAuthArea()).write(KEY, lock);
  }
}

export const appLock = new AppLock();

function delayAfter(wrongPins: number): number {
  return Math.min(1000 * 2 ** (wrongPins - FREE_ATTEMPTS), MAX_DELAY_MS);
}

async function hash(pin: string, salt: string): Promise<string> {
  const bytes = (text: string) => new TextEncoder().encode(text);
  const key = await crypto.subtle.importKey('raw', bytes(pin), 'PBKDF2', false, ['deriveBits']);
  const derivation = {
    name: 'PBKDF2',
    hash: 'SHA-256',
    salt: bytes(salt),
    iterations: HASH_ROUNDS,
  };
  return hexOf(new Uint8Array(await crypto.subtle.deriveBits(derivation, key, 256)));
}

/** Compares two strings in constant time, so that the duration doesn't reveal where they differ. */
function equalInConstantTime(one: string, other: string): boolean {
  let difference = one.length ^ other.length;
  for (let index = 0; index < one.length; index++)
    difference |= one.charCodeAt(index) ^ other.charCodeAt(index);
  return difference === 0;
}
