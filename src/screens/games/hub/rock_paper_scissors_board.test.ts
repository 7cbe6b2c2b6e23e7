/*
 * Renders the board to static markup and reads from its buttons which choice is marked and whether
 * the choices can be tapped. Each case combines a server state with the user's last move, because
 * the board needs both to decide. A last test fixes which player gets which seat.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { model } from '../../../model/model';
import type { PlayedMove } from '../open_game';
import { seatOf } from '../seats';
import { readGameRecord } from '../server_games';
import { RockPaperScissorsBoard } from './rock_paper_scissors_board';

const players = [{ nameId: 9 }, { nameId: 5 }];
/**
 * The spread is shallow: a case that gives a `score` replaces the whole score and must list all
 * three counts.
 */
const gameWith = (rps: object) =>
  readGameRecord({
    gameId: '1',
    kind: 'rps',
    players,
    state: { rps: { round: 1, score: { A: 0, B: 0, ties: 0 }, ...rps } },
  })!;
const paper = { type: 'rps_choose', choice: 'paper' };
/**
 * The move was made in round 1 with a score of zeros, so it belongs to any state that keeps both.
 */
const chosen = { move: paper, game: gameWith({}) };

test.each<[string, object, PlayedMove | null, string[], boolean]>([
  ['offers all choices at first', {}, null, [], true],
  ['marks the choice that the user has sent', {}, chosen, ['Paper'], true],
  [
    'marks the choice and disables all buttons once the server has confirmed it',
    { chosen: [5] },
    chosen,
    ['Paper'],
    false,
  ],
  [
    'offers no choices if the user has already chosen on another page',
    { chosen: [5] },
    null,
    [],
    false,
  ],
  [
    'offers all choices again in a new round',
    { round: 2, score: { A: 0, B: 0, ties: 1 } },
    chosen,
    [],
    true,
  ],
  ['offers all choices again after a reset', { chosen: [] }, chosen, [], true],
])('%s', (_, state, lastMove, marked, canChoose) => {
  // The user is the second player, so `chosen: [5]` in the cases means the user's own choice.
  model.ownNameId = 5;
  const game = gameWith(state);
  const props = { game, isBusy: false, lastMove, onMove: () => {} };
  const page = renderToStaticMarkup(createElement(RockPaperScissorsBoard, props));
  // The three choices come first in the markup. The slice drops the reset button.
  const buttons = page.match(/<button.*?<\/button>/g)!.slice(0, 3);
  const pressed = buttons.filter((button) => button.includes('aria-pressed="true"'));
  expect(pressed.map((button) => /(\w+)<\/button>/.exec(button)?.[1])).toEqual(marked);
  expect(buttons.every((button) => !button.includes('disabled'))).toBe(canChoose);
});

test('in the score, the first player is A and the second player is B', () => {
  expect([9, 5, 7].map((nameId) => seatOf(nameId, gameWith({})))).toEqual(['A', 'B', '']);
});
