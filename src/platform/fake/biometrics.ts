/*
 * Simulates a fingerprint or face check whose outcome tests set through two flags.
 */
import type { Biometrics } from '../biometrics';

export class FakeBiometrics implements Biometrics {
  available = true;
  /** Whether the phone recognizes the user. */
  recognizes = true;
  checks = 0;

  async isAvailable(): Promise<boolean> {
    return this.available;
  }

  async enroll(): Promise<string | null> {
    // Runs a real check, so enrolling also raises `checks`, even if it fails.
    return (await this.check('enrollment')) ? 'enrollment' : null;
  }

  async check(enrollment: string): Promise<boolean> {
    this.checks += 1;
    return this.available && this.recognizes && enrollment === 'enrollment';
  }
}
