import { customerSubnetOf } from '../../src/text/ip_subnet';
import { Refusal } from '../protocol/refusal';
import { type Allowance, type Bucket, RateLimiter, scaleAllowance } from '../shared/rate_limiter';
import { RecentMap } from '../shared/recent_map';
import { FIRST_GUEST_ID } from './names';

/** More lines than anybody writes, but no more than others can read. */
const LINES: Allowance = { burst: 20, refillMs: 1000 };
/** For requests that stay on another user's screen until they respond. */
const PROMPTS: Allowance = { burst: 10, refillMs: 15_000 };
const STATUS_UPDATES: Allowance = { burst: 200, refillMs: 100 };

/** Limits how much one person can send to other users' phones. */
const ALLOWANCES = {
  line: LINES,
  control: LINES,
  mic: LINES,
  table: LINES,
  seat: STATUS_UPDATES,
  ownState: STATUS_UPDATES,
  typing: STATUS_UPDATES,
  /** Allows for bad connections: two members call each other again each time the call is lost. */
  call: { burst: 20, refillMs: 15_000 },
  /** Enough to fill a game table. */
  invitation: { burst: 20, refillMs: 15_000 },
  report: PROMPTS,
  watch: PROMPTS,
  knock: PROMPTS,
  firstPrivateMessage: PROMPTS,
  /** Allows a burst: messages that were queued offline arrive all at once. */
  privateMessage: { burst: 200, refillMs: 1000 },
  /** Each time somebody enters, the whole member list is sent to everybody. */
  entry: { burst: 20, refillMs: 3000 },
  /**
   * In kilobytes. Enough for a speaker to set up links to thirty phones, but
   * not to flood a connection until it breaks.
   */
  signal: { burst: 2000, refillMs: 20 },
  /** Low, since the e-mail address may belong to somebody else. */
  mail: { burst: 4, refillMs: 30_000 },
} satisfies Record<string, Allowance>;

const NEW_NAME_MS = 10 * 60_000;
/** The share of each limit that applies to new names, since anybody can create many of them. */
const NEW_NAME_SHARE = 1 / 2;

/** The usual rate of new names from one address: one by one, or a family at once. */
const ARRIVALS_PER_NETWORK: Allowance = { burst: 4, refillMs: 6000 };
/**
 * If new names arrive faster, all of them together get the limits of this many people. They may belong to one
 * person or, after a restart, to half a room behind the same mobile network.
 */
const CROWD_SIZE = 4;

const MAX_REMEMBERED = 20_000;

interface Sender {
  /** The name id, or whatever else identifies the sender, such as an e-mail address. */
  readonly nameId: number | string;
  readonly origin: { readonly address: string };
}

interface Arrival {
  readonly at: number;
  /**
   * The group with which the name permanently shares its limits, since
   * names could be created now and used later.
   */
  readonly crowd?: string;
}

/** Prevents one person from flooding others. Reconnecting doesn't reset the limits. */
export class RateLimits {
  /** False in tests, which write faster than people. */
  isEnforced = true;
  private readonly limiter = new RateLimiter();
  private readonly arrivals = new RecentMap<Sender['nameId'], Arrival>(MAX_REMEMBERED);

  require(sender: Sender, what: keyof typeof ALLOWANCES, amount = 1): void {
    if (!this.isEnforced) return;
    const { at, crowd } = this.arrivalOf(sender);
    const allowance = ALLOWANCES[what];
    const isNew = Date.now() - at < NEW_NAME_MS;
    const ownAllowance = scaleAllowance(isNew ? NEW_NAME_SHARE : 1, allowance);
    const buckets: Bucket[] = [[`${what} by ${sender.nameId}`, ownAllowance]];
    // New and older names have separate groups, so that a crowd that
    // arrives now doesn't block earlier members.
    const group = `${isNew ? 'new' : 'old'} ${crowd}`;
    if (crowd) buckets.push([`${what} by ${group}`, scaleAllowance(CROWD_SIZE, allowance)]);
    if (!this.limiter.allows(buckets, amount)) throw new Refusal('RATE_LIMIT');
    this.limiter.add(buckets, amount);
  }

  private arrivalOf({ nameId, origin }: Sender): Arrival {
    const isRegistered = typeof nameId === 'number' && nameId < FIRST_GUEST_ID;
    if (isRegistered) return { at: 0 };
    const arrival = this.arrivals.get(nameId) ?? this.arrive(customerSubnetOf(origin.address));
    this.arrivals.set(nameId, arrival);
    return arrival;
  }

  private arrive(network: string): Arrival {
    const at = Date.now();
    const buckets: Bucket[] = [[`newcomers from ${network}`, ARRIVALS_PER_NETWORK]];
    if (!this.limiter.allows(buckets)) return { at, crowd: `crowd from ${network}` };
    this.limiter.add(buckets);
    return { at };
  }
}
