import { createHash } from 'node:crypto';
import { customerSubnetOf } from '../../src/text/ip_subnet';
import { Refusal } from '../protocol/refusal';
import type { Origin } from '../rooms/member';
import { type Allowance, type Bucket, RateLimiter } from '../shared/rate_limiter';
import { RecentMap } from '../shared/recent_map';
import type { ProtectedName } from './names';

/** Slightly less than the minute that users are asked to wait. */
const REFILL_MS = 55_000;
/** Limits the wrong passwords for one secret from one device. Allows for typing errors. */
const PER_DEVICE: Allowance = { burst: 5, refillMs: REFILL_MS };
/** Limits the wrong passwords from all devices at one address, since a client can send any device id. */
const PER_NETWORK: Allowance = { burst: 9, refillMs: REFILL_MS };
/**
 * More wrong passwords than this, for one secret or from one address, count as an attack. Until it is over,
 * each address has only one try a minute for this secret, or this address only one for each secret.
 */
const ATTACK_THRESHOLD: Allowance = { burst: 50, refillMs: REFILL_MS };
const PER_NETWORK_IN_ATTACK: Allowance = { burst: 1, refillMs: REFILL_MS };
const MAX_REMEMBERED = 20_000;

/**
 * Makes people who guess passwords wait, but nobody else: other users at the same address still get in, unless
 * the guesses seem to come from many devices, and nobody can lock out the owner of a name from another address.
 */
export class PasswordThrottle {
  private readonly limiter = new RateLimiter();
  /** Only hashes of the wrong passwords are stored, since a mistyped password may be valid elsewhere. */
  private readonly wrongPasswords = new RecentMap<string, true>(MAX_REMEMBERED);

  /** Returns what `find` returns for the password; undefined if it is wrong. Throws if the client has to wait. */
  check<T>(
    secret: string,
    { address, device }: Origin,
    password: string,
    find: () => T | false | undefined,
  ): T | undefined {
    const network = customerSubnetOf(address);
    const localKey = `${secret} from ${network}`;
    const hash = createHash('sha256').update(`${localKey}: ${password}`).digest('base64');
    // Clients that reconnect automatically repeat their saved password, which doesn't count as a new guess.
    const isGuess = password !== '' && !this.wrongPasswords.has(hash);
    const attackBuckets: Bucket[] = [
      [secret, ATTACK_THRESHOLD],
      [network, ATTACK_THRESHOLD],
    ];
    const localBuckets: Bucket[] = [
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

  /** Checks the password of a name. The owner's devices never have to wait, whatever others at the address do. */
  checkName({ nameId, password, devices }: ProtectedName, origin: Origin, typed: string): boolean {
    const isRight = () => typed === password;
    return devices.has(origin.device)
      ? isRight()
      : !!this.check(`name ${nameId}`, origin, typed, isRight);
  }
}
