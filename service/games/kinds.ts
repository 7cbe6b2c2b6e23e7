import { backgammon } from './backgammon';
import { ludo } from './ludo';
import { numberDraw } from './number_draw';
import { rockPaperScissors } from './rock_paper_scissors';
import type { Rules } from './rules';
import { ticTacToe } from './tic_tac_toe';
import { wheel } from './wheel';

export type AnyRules = Rules<object, { type: string }>;

/**
 * All games that rooms offer, in the order of their list. To add a game, write its rules in
 * a new file and list them here. In the app, add the game's icon and board to the game hub,
 * and its French name to `i18n/game_names`.
 */
export const gameKinds: AnyRules[] = [
  ludo,
  ticTacToe,
  rockPaperScissors,
  backgammon,
  wheel,
  numberDraw,
];
