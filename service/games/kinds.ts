import { backgammon } from './backgammon';
import { ludo } from './ludo';
import { noughts } from './noughts';
import { numberDraw } from './number_draw';
import { rockPaperScissors } from './rock_paper_scissors';
import type { Rules } from './rules';
import { wheel } from './wheel';

export type AnyRules = Rules<object, { type: string }>;

/**
 * Every game that rooms offer, as they list them. A new one is a file of rules and a line here; in the app, its
 * icon and board are a line in `KNOWN` of the game hub, its French name one in `i18n/game_names`.
 */
export const kinds: AnyRules[] = [ludo, noughts, rockPaperScissors, backgammon, wheel, numberDraw];
