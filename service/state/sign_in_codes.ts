import { Refusal } from '../protocol/refusal';
import { randomDigits } from '../shared/random_digits';
import { RecentMap } from '../shared/recent_map';

const MINUTE_MS = 60_000;
const VALID_MS = 10 * MINUTE_MS;
const COOLDOWN_MS = MINUTE_MS / 2;
const MAX_CODES_PER_HOUR = 6;
const MAX_WRONG_CODES = 5;
const MAX_ADDRESSES = 10_000;

interface Requests {
  /** "" once the code has been used. */
  code: string;
  /** When the codes in the last hour were sent, newest last. */
  sentAt: number[];
  wrongCodes: number;
}

export type SendMail = (mail: { to: string; text: string }) => void;

/** The codes that prove who owns an e-mail address. */
export class SignInCodes {
  private readonly byEmail = new RecentMap<string, Requests>(MAX_ADDRESSES);

  constructor(private readonly sendMail: SendMail) {}

  send(email: string): void {
    const now = Date.now();
    const before = this.byEmail.get(email)?.sentAt ?? [];
    const sentAt = before.filter((time) => now - time < 60 * MINUTE_MS);
    if (now - (sentAt.at(-1) ?? 0) < COOLDOWN_MS) throw new Refusal('OTP_COOLDOWN');
    if (sentAt.length >= MAX_CODES_PER_HOUR) throw new Refusal('OTP_RATE_LIMIT');
    const code = randomDigits(6);
    this.byEmail.set(email, { code, sentAt: [...sentAt, now], wrongCodes: 0 });
    this.sendMail({ to: email, text: `Your sign-in code is ${code}` });
  }

  /** Throws unless this is the latest code sent to the address. A code works only once. */
  use(email: string, code: string): void {
    const requests = this.byEmail.get(email);
    if (!requests?.code) throw new Refusal('OTP_NOT_FOUND');
    if (Date.now() - requests.sentAt.at(-1)! > VALID_MS) throw new Refusal('OTP_EXPIRED');
    if (requests.wrongCodes >= MAX_WRONG_CODES) throw new Refusal('OTP_LOCKED');
    if (code !== requests.code) {
      requests.wrongCodes += 1;
      throw new Refusal('OTP_INVALID');
    }
    requests.code = '';
  }
}
