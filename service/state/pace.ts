import { networkOf } from '../../src/text/client_network';
import { Refusal } from '../protocol/refusal';
import { RecentMap } from '../shared/recent_map';

/** So many at once, and then one more each time. */
interface Allowance {
  atOnce: number;
  everyMs: number;
}

/** More than anybody writes, and no more than others can read. */
const LINES: Allowance = { atOnce: 20, everyMs: 1000 };
/** Those that waited for a connection come all together. */
const LETTERS: Allowance = { atOnce: 100, everyMs: 1000 };
/** Each lies on somebody's screen, or in their mail, until they answer. */
const QUESTIONS: Allowance = { atOnce: 10, everyMs: 15_000 };
const SIGNS: Allowance = { atOnce: 200, everyMs: 100 };
/** In kilobytes: who speaks links thirty phones, and nobody's line may be filled until it breaks. */
const SIGNALS: Allowance = { atOnce: 2000, everyMs: 20 };
/** Each has the whole list of members sent to everybody. After a restart all come back at once. */
const ENTRIES: Allowance = { atOnce: 100, everyMs: 1000 };

/** What shows on the phones of others, by its operation; those in small letters ask themselves. */
const ALLOWANCES = {
  CHAT_SEND: LINES,
  CHAT_CONTROL: LINES,
  ROOM_SELF_STATE: SIGNS,
  TYPING: SIGNS,
  MIC_REQUEST: LINES,
  MIC_SEAT_CLAIM: LINES,
  GAME_CREATE: LINES,
  GAME_JOIN: SIGNS,
  CALL_INVITE: QUESTIONS,
  INVITE_SEND: QUESTIONS,
  USER_REPORT: QUESTIONS,
  watch: QUESTIONS,
  knock: QUESTIONS,
  mail: QUESTIONS,
  greeting: QUESTIONS,
  profile: LINES,
  signal: SIGNALS,
  entry: ENTRIES,
  letter: LETTERS,
} as const;

/** A name costs nothing: as long as they are new, all names at an address have together what one person has. */
const NEW_MS = 10 * 60_000;
/** A family or a café has one address, and so has whoever keeps many names for later. */
const PEOPLE_AT_AN_ADDRESS = 10;

const MAX_REMEMBERED = 20_000;

/** Keeps one person from flooding the others. A new connection gives nobody a new allowance. */
export class Pace {
  /** Tests write faster than people. */
  isKept = true;
  /** When what was done until now is used up, by operation, and by member or address. */
  private readonly usedUntil = new RecentMap<string, number>(MAX_REMEMBERED);
  private readonly knownSince = new RecentMap<string, number>(MAX_REMEMBERED);

  /**
   * `who` is a name id, or what else somebody calls themselves. Of the attention of one person, whom it goes
   * `to`, all names at an address get as much as one.
   */
  require(who: number | string, address: string, op: string, { amount = 1, to = 0 } = {}): void {
    if (!this.isKept || !Object.hasOwn(ALLOWANCES, op)) return;
    const { atOnce, everyMs } = ALLOWANCES[op as keyof typeof ALLOWANCES];
    const now = Date.now();
    const network = networkOf(address);
    const person = this.isNew(`${who}`, now) ? `new names at ${network}` : who;
    const used = [
      { key: `${op} by ${person}`, people: 1 },
      { key: `${op} from ${network}`, people: PEOPLE_AT_AN_ADDRESS },
      ...(to ? [{ key: `${op} from ${network} to ${to}`, people: 1 }] : []),
    ].map(({ key, people }) => ({
      key,
      until: Math.max(this.usedUntil.get(key) ?? 0, now) + (amount * everyMs) / people,
    }));
    if (used.some(({ until }) => until > now + atOnce * everyMs)) throw new Refusal('RATE_LIMIT');
    for (const { key, until } of used) this.usedUntil.set(key, until);
  }

  private isNew(who: string, now: number): boolean {
    const since = this.knownSince.get(who) ?? now;
    this.knownSince.set(who, since);
    return now - since < NEW_MS;
  }
}
