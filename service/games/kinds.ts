import { backgammon } from './backgammon';
import { ludo } from './ludo';
import { rng } from './rng';
import { rps } from './rps';
import type { Rules } from './rules';
import { wheel } from './wheel';
import { xo } from './xo';

export type AnyRules = Rules<object, { type: string }>;

/** Every game that rooms offer, as they list them. A new one is a file of rules and a line here. */
export const kinds: AnyRules[] = [ludo, xo, rps, backgammon, wheel, rng];
