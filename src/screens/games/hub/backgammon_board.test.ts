/*
 * Renders the backgammon board to static HTML as player A sees it, and checks for each turn and
 * phase whether the pass button is enabled and whether the message about having no move appears.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { model } from '../../../model/model';
import { readGameRecord } from '../server_games';
import { BackgammonBoard } from './backgammon_board';

const LEGAL_STEPS = [{ from: 5, to: 2, die: 3 }];

test.each([
  { turn: 'A', phase: 'await_move', legal: LEGAL_STEPS, canPass: true },
  { turn: 'A', phase: 'await_move', legal: [], canPass: true },
  { turn: 'A', phase: 'await_roll', legal: [], canPass: false },
  { turn: 'A', phase: 'ended', legal: [], canPass: false },
  { turn: 'B', phase: 'await_move', legal: LEGAL_STEPS, canPass: false },
])(
  'in phase $phase, with player $turn to move, player A can pass: $canPass',
  ({ canPass, ...state }) => {
    // Matches seat A below, which makes the viewer player A in every case.
    model.ownNameId = 5;
    const bg = { seats: { A: 5, B: 9 }, ...state };
    const game = readGameRecord({ gameId: '1', kind: 'bg', state: { bg } })!;
    const page = renderToStaticMarkup(
      createElement(BackgammonBoard, { game, isBusy: false, onMove: () => {} }),
    );
    // Captures the opening tag of the button. If there is no such button, the result is undefined
    // and the next check fails in either case.
    const pass = page.match(/<button[^>]*>Pass</)?.[0];
    expect(pass?.includes('disabled')).toBe(!canPass);
    const isStuck = state.phase === 'await_move' && !state.legal.length;
    expect(page.includes('No move is possible')).toBe(isStuck);
  },
);
