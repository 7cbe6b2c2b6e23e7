import { subnetOf } from '../../src/text/ip_subnet';
import { Refusal } from '../protocol/refusal';
import { type Allowance, type Bucket, RateLimiter, scaleAllowance } from '../shared/rate_limiter';
import { RecentMap } from '../shared/recent_map';
import { FIRST_GUEST_ID } from './names';

/** More than anybody writes, and no more than others can read. */
const LINES: Allowance = { burst: 20, refillMs: 1000 };
/** Each stays on somebody's screen until they respond. */
const PROMPTS: Allowance = { burst: 10, refillMs: 15_000 };
const STATUS_UPDATES: Allowance = { burst: 200, refillMs: 100 };

/** The limits for what one person sends to the phones of others. */
const ALLOWANCES = {
  line: LINES,
  control: LINES,
  mic: LINES,
  table: LINES,
  seat: STATUS_UPDATES,
  ownState: STATUS_UPDATES,
  typing: STATUS_UPDATES,
  /** Two members with bad connections call each other again each time the call is lost. */
  call: { burst: 20, refillMs: 15_000 },
  /** Enough to fill a table. */
  invitation: { burst: 20, refillMs: 15_000 },
  report: PROMPTS,
  watch: PROMPTS,
  knock: PROMPTS,
  firstPrivateMessage: PROMPTS,
  /** Allows a burst: messages that were queued offline arrive all at once. */
  privateMessage: { burst: 200, refillMs: 1000 },
  /** After each entry, the whole member list is sent to everybody. */
  entry: { burst: 20, refillMs: 3000 },
  /** In kilobytes. A speaker sets up links to thirty phones, but nobody may flood a connection until it breaks. */
  signal: { burst: 2000, refillMs: 20 },
  /** The address may belong to somebody else. */
  mail: { burst: 4, refillMs: 30_000 },
} satisfies Record<string, Allowance>;

const NEW_NAME_MS = 10 * 60_000;
/** The share of a limit that somebody has while their name is new: new names cost nothing. */
const NEW_NAME_SHARE = 1 / 2;

/** The usual rate of new names from one address: one by one, or a family at once. */
const ARRIVALS_PER_NETWORK: Allowance = { burst: 4, refillMs: 6000 };
/**
 * Names that come faster share the limits of this many people. All may be the same person or, after
 * a restart, half a room behind one mobile network.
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
  /** The group with which the name shares its limits, permanently: names could be created now and used later. */
  readonly crowd?: string;
}

/** Prevents one person from flooding the others. A new connection doesn't reset the limits. */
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
    // Members who have been here for a while are not blocked by a crowd that comes now.
    const group = `${isNew ? 'new' : 'old'} ${crowd}`;
    if (crowd) buckets.push([`${what} by ${group}`, scaleAllowance(CROWD_SIZE, allowance)]);
    if (!this.limiter.allows(buckets, amount)) throw new Refusal('RATE_LIMIT');
    this.limiter.add(buckets, amount);
  }

  private arrivalOf({ nameId, origin }: Sender): Arrival {
    const isRegistered = typeof nameId === 'number' && nameId < FIRST_GUEST_ID;
    if (isRegistered) return { at: 0 };
    const arrival = this.arrivals.get(nameId) ?? this.arrive(subnetOf(origin.address));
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
