import { createHash } from 'node:crypto';
import { networkOf } from '../../src/text/client_network';
import { Refusal } from '../protocol/refusal';
import { RecentMap } from '../shared/recent_map';
import type { ProtectedName } from './names';

/** Wrong passwords that cost nothing: people mistype. */
const FREE = 5;
/** From so many on, all over a secret or an address, nobody mistypes. */
const ATTACK = 50;
const FIRST_WAIT_MS = 5000;
const LONGEST_WAIT_MS = 60_000;
const FORGOTTEN_MS = 15 * 60_000;
const MAX_REMEMBERED = 20_000;
/** Wrong passwords that are known when they come again. */
const MAX_KEPT = 5;

interface Wrong {
  count: number;
  /** Their hashes: what somebody mistypes may be their password elsewhere. */
  latest: readonly string[];
  at: number;
  waitsUntil: number;
}

/**
 * Whoever guesses passwords has to wait longer and longer. Each address waits for itself, so nobody
 * can keep the owner of a name out from elsewhere.
 */
export class Guesses {
  /** By what the password opens, by the address, and by both together. */
  private readonly wrong = new RecentMap<string, Wrong>(MAX_REMEMBERED);

  /** What `find` has for the password, undefined for a wrong one. Refuses whoever has to wait. */
  open<T>(
    secret: string,
    address: string,
    password: string,
    find: () => T | false | undefined,
  ): T | undefined {
    const network = networkOf(address);
    const both = `${secret} from ${network}`;
    const before = this.of(both);
    // Clients that come back by themselves repeat what they keep: that is no new guess.
    const hash = createHash('sha256').update(password).digest('base64');
    const isRepeated = password === '' || before.latest.includes(hash);
    if (before.waitsUntil > Date.now()) {
      if (isRepeated) return undefined;
      throw new Refusal('TOO_MANY_TRIES');
    }
    const found = find();
    if (found) return found;
    if (!isRepeated) {
      const total = Math.max(this.count(secret).count, this.count(network).count);
      const here = this.count(both);
      here.latest = [hash, ...before.latest].slice(0, MAX_KEPT);
      here.waitsUntil = here.at + waitAfter(here.count, total);
    }
    return undefined;
  }

  openName({ nameId, password }: ProtectedName, address: string, typed: string): boolean {
    return !!this.open(`name ${nameId}`, address, typed, () => typed === password);
  }

  private count(key: string): Wrong {
    const before = this.of(key);
    const wrong = { ...before, count: before.count + 1, at: Date.now() };
    this.wrong.set(key, wrong);
    return wrong;
  }

  private of(key: string): Wrong {
    const found = this.wrong.get(key);
    const isFresh = found && found.at > Date.now() - FORGOTTEN_MS;
    return isFresh ? found : { count: 0, latest: [], at: 0, waitsUntil: 0 };
  }
}

function waitAfter(count: number, total: number): number {
  if (total >= ATTACK) return LONGEST_WAIT_MS;
  return count < FREE ? 0 : Math.min(FIRST_WAIT_MS * 2 ** (count - FREE), LONGEST_WAIT_MS);
}
