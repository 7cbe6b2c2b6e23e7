import { createHash } from 'node:crypto';
import { subnetOf } from '../../src/text/ip_subnet';
import { Refusal } from '../protocol/refusal';
import type { Origin } from '../rooms/member';
import { type Allowance, type Measure, RateLimiter } from '../shared/rate_limiter';
import { RecentMap } from '../shared/recent_map';
import type { ProtectedName } from './names';

/** Less than the minute that people are told to wait. */
const REFILL_MS = 55_000;
/** Wrong passwords for one secret that somebody may try: people mistype. */
const PER_DEVICE: Allowance = { atOnce: 5, everyMs: REFILL_MS };
/** All at one address together: a device can call itself anything. */
const PER_NETWORK: Allowance = { atOnce: 9, everyMs: REFILL_MS };
/** From so many on, for one secret or from one address, nobody mistypes: then each address has one for each secret. */
const ATTACK_THRESHOLD: Allowance = { atOnce: 50, everyMs: REFILL_MS };
const PER_NETWORK_IN_ATTACK: Allowance = { atOnce: 1, everyMs: REFILL_MS };
const MAX_REMEMBERED = 20_000;

/**
 * Whoever guesses passwords has to wait. They do so by themselves: others at the same address still get in, and
 * nobody can keep the owner of a name out from elsewhere.
 */
export class PasswordThrottle {
  private readonly limiter = new RateLimiter();
  /** Hashes of wrong passwords: what somebody mistypes may be their password elsewhere. */
  private readonly wrongPasswords = new RecentMap<string, true>(MAX_REMEMBERED);

  /** What `find` has for the password, undefined for a wrong one. Refuses whoever has to wait. */
  check<T>(
    secret: string,
    { address, device }: Origin,
    password: string,
    find: () => T | false | undefined,
  ): T | undefined {
    const network = subnetOf(address);
    const localKey = `${secret} from ${network}`;
    const hash = createHash('sha256').update(`${localKey}: ${password}`).digest('base64');
    // Clients that come back by themselves repeat what they keep: that is no new guess.
    const isGuess = password !== '' && !this.wrongPasswords.has(hash);
    const attackBuckets: Measure[] = [
      [secret, ATTACK_THRESHOLD],
      [network, ATTACK_THRESHOLD],
    ];
    const localBuckets: Measure[] = [
      [`${localKey} by ${device}`, PER_DEVICE],
      [localKey, this.limiter.allows(attackBuckets) ? PER_NETWORK : PER_NETWORK_IN_ATTACK],
    ];
    if (isGuess && !this.limiter.allows(localBuckets)) throw new Refusal('TOO_MANY_TRIES');
    const found = find();
    if (found) return found;
    if (isGuess) {
      this.wrongPasswords.set(hash, true);
      this.limiter.add([...localBuckets, ...attackBuckets]);
    }
    return undefined;
  }

  /** The owner's device has no need to guess, and does not wait for what others nearby do. */
  checkName({ nameId, password, devices }: ProtectedName, origin: Origin, typed: string): boolean {
    const isRight = () => typed === password;
    return devices.has(origin.device)
      ? isRight()
      : !!this.check(`name ${nameId}`, origin, typed, isRight);
  }
}
