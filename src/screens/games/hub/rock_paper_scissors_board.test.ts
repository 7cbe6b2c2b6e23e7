import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { model } from '../../../model/model';
import type { PlayedMove } from '../open_game';
import { seatOf } from '../seats';
import { readGameRecord } from '../server_games';
import { RockPaperScissorsBoard } from './rock_paper_scissors_board';

const players = [{ nameId: 9 }, { nameId: 5 }];
const gameWith = (rps: object) =>
  readGameRecord({
    gameId: '1',
    kind: 'rps',
    players,
    state: { rps: { round: 1, score: { A: 0, B: 0, ties: 0 }, ...rps } },
  })!;
const paper = { type: 'rps_choose', choice: 'paper' };
const chosen = { move: paper, game: gameWith({}) };

test.each<[string, object, PlayedMove | null, string[], boolean]>([
  ['nothing chosen', {}, null, [], true],
  ['chosen, for all that the phone knows', {}, chosen, ['Paper'], true],
  ['chosen, as the server says too', { chosen: [5] }, chosen, ['Paper'], false],
  ['chosen on another page', { chosen: [5] }, null, [], false],
  ['a new round', { round: 2, score: { A: 0, B: 0, ties: 1 } }, chosen, [], true],
  ['begun anew', { chosen: [] }, chosen, [], true],
])('%s', (_, state, lastMove, marked, canChoose) => {
  model.ownNameId = 5;
  const game = gameWith(state);
  const props = { game, isBusy: false, lastMove, onMove: () => {} };
  const page = renderToStaticMarkup(createElement(RockPaperScissorsBoard, props));
  const buttons = page.match(/<button.*?<\/button>/g)!.slice(0, 3);
  const pressed = buttons.filter((button) => button.includes('aria-pressed="true"'));
  expect(pressed.map((button) => /(\w+)<\/button>/.exec(button)?.[1])).toEqual(marked);
  expect(buttons.every((button) => !button.includes('disabled'))).toBe(canChoose);
});

test('the score counts by the letters that stand beside the names', () => {
  expect([9, 5, 7].map((nameId) => seatOf(nameId, gameWith({})))).toEqual(['A', 'B', '']);
});
