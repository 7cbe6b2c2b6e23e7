import { subnetOf } from '../../src/text/ip_subnet';
import { Refusal } from '../protocol/refusal';
import { type Allowance, type Measure, RateLimiter, times } from '../shared/rate_limiter';
import { RecentMap } from '../shared/recent_map';
import { FIRST_GUEST_ID } from './names';

/** More than anybody writes, and no more than others can read. */
const LINES: Allowance = { atOnce: 20, everyMs: 1000 };
/** Each lies on somebody's screen until they answer. */
const PROMPTS: Allowance = { atOnce: 10, everyMs: 15_000 };
const STATUS_UPDATES: Allowance = { atOnce: 200, everyMs: 100 };

/** What one person may send that shows on the phones of others. */
const ALLOWANCES = {
  line: LINES,
  control: LINES,
  mic: LINES,
  table: LINES,
  seat: STATUS_UPDATES,
  ownState: STATUS_UPDATES,
  typing: STATUS_UPDATES,
  /** Two whose line keeps breaking begin anew each time. */
  call: { atOnce: 20, everyMs: 15_000 },
  /** Until a table is full. */
  invitation: { atOnce: 20, everyMs: 15_000 },
  report: PROMPTS,
  watch: PROMPTS,
  knock: PROMPTS,
  greeting: PROMPTS,
  /** Those that waited for a connection come all together. */
  letter: { atOnce: 200, everyMs: 1000 },
  /** Each has the whole list of members sent to everybody. */
  entry: { atOnce: 20, everyMs: 3000 },
  /** In kilobytes: who speaks links thirty phones, and nobody's line may be filled until it breaks. */
  signal: { atOnce: 2000, everyMs: 20 },
  /** To whomever the address belongs. */
  mail: { atOnce: 4, everyMs: 30_000 },
} satisfies Record<string, Allowance>;

const NEW_NAME_MS = 10 * 60_000;
/** What somebody has of it while their name is new: that costs nothing. */
const NEW_NAME_SHARE = 1 / 2;

/** How people bring new names from an address: one by one, or as a family. */
const ARRIVALS_PER_NETWORK: Allowance = { atOnce: 4, everyMs: 6000 };
/**
 * The names that come faster have together what so many people have. One person may be behind them all, or, after
 * a restart, half a room behind one mobile network.
 */
const CROWD_SIZE = 4;

const MAX_REMEMBERED = 20_000;

interface Sender {
  /** Or what else somebody goes by. */
  readonly nameId: number | string;
  readonly origin: { readonly address: string };
}

interface Arrival {
  readonly at: number;
  /** With whom they share a measure: for good, since names can be kept for later. */
  readonly crowd?: string;
}

/** Keeps one person from flooding the others. A new connection gives nobody a new allowance. */
export class RateLimits {
  /** Tests write faster than people. */
  isEnforced = true;
  private readonly limiter = new RateLimiter();
  private readonly arrivals = new RecentMap<Sender['nameId'], Arrival>(MAX_REMEMBERED);

  require(sender: Sender, what: keyof typeof ALLOWANCES, amount = 1): void {
    if (!this.isEnforced) return;
    const { at, crowd } = this.arrivalOf(sender);
    const allowance = ALLOWANCES[what];
    const isNew = Date.now() - at < NEW_NAME_MS;
    const ownAllowance = times(isNew ? NEW_NAME_SHARE : 1, allowance);
    const buckets: Measure[] = [[`${what} by ${sender.nameId}`, ownAllowance]];
    // Who has been there for a while is not silenced by a crowd that comes now.
    const group = `${isNew ? 'new' : 'old'} ${crowd}`;
    if (crowd) buckets.push([`${what} by ${group}`, times(CROWD_SIZE, allowance)]);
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
    const buckets: Measure[] = [[`newcomers from ${network}`, ARRIVALS_PER_NETWORK]];
    if (!this.limiter.allows(buckets)) return { at, crowd: `crowd from ${network}` };
    this.limiter.add(buckets);
    return { at };
  }
}
