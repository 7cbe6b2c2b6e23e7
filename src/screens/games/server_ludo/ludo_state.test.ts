/*
 * Checks how server data becomes a Ludo state, how that state is put into words, and how the
 * options for a new table influence each other. The reading tests pass raw JSON through the same
 * functions as the app, from the game record to `readLudo`, so they cover the defaults and limits
 * on the way.
 */
import { expect, test } from 'vitest';
import { translations } from '../../../i18n/translations';
import { stripIsolateMarks } from '../../../text/bidi';
import type { JsonObject } from '../../../text/lenient_json';
import { readGameRecord, readTable } from '../server_games';
import { readLudo, readLudoTable } from './ludo_state';
import { lastEventText, seatName, tableSummary } from './ludo_text';
import { NewTable } from './new_table';

const OWN = 5;
/**
 * `state` comes last, so `record` can add fields such as `players` or `status`, but can't replace
 * the Ludo state under test.
 */
const read = (ludo: JsonObject, record: JsonObject = {}) =>
  readLudo(readGameRecord({ gameId: '1', kind: 'Ludo', ...record, state: { ludo } })!, OWN);

// "x" and 0 both read as 0 and are dropped, which leaves two seats. `turnIdx` 7 is beyond them and
// falls back to the first seat, `maxPlayers` 9 is cut to 4, and the tokens 2 and "2" count once.
test('missing and malformed fields of a table are ignored', () => {
  const table = read({
    phase: 'await_roll',
    seats: ['5', 'x', 0, '-1234'],
    turnIdx: 7,
    maxPlayers: 9,
    legal: [{ tokenIndex: 2 }, { tokenIndex: '2' }, { tokenIndex: -1 }, 5, {}],
    stake: -10,
    bots: { 5: 1 },
  });
  expect(table.seats.map(({ nameId, isBot }) => [nameId, isBot])).toEqual([
    [5, false],
    [-1234, true],
  ]);
  expect(table).toMatchObject({
    turnSeat: { nameId: 5 },
    maxSeats: 4,
    movableTokens: [2],
    stake: 0,
  });
  // The bot has no name from the server, so its name comes from the id: 1234 % 1000 = 234.
  expect(table.seats[1]).toMatchObject({ nickname: 'Bot 234', tokens: [-1, -1, -1, -1] });
  expect(read({}).turnSeat).toBeUndefined();
  expect(read({ seats: [5] }, { status: 'lobby' }).turnSeat).toBeUndefined();
});

test('the summary of a table shows whose turn it is, the winner and the stake', async () => {
  await translations.use('ar');
  const players = [{ nameId: 8, nickname: 'نور' }];
  const seats = { phase: 'await_roll', seats: [5, 8, 9], turnIdx: 1, maxPlayers: 4 };
  const summary = (change: JsonObject) =>
    stripIsolateMarks(tableSummary(read({ ...seats, ...change }, { players })));
  expect(summary({})).toBe('الدور على نور • كلاسيكي • 3/4 • مشاهدين 0');
  expect(summary({ turnIdx: 0, stake: 50, pot: 150 })).toBe(
    'دورك الآن • كلاسيكي • 3/4 • رهان 50 • الجائزة 150',
  );
  // Three of four seats are taken, so the missing player is reported instead of the turn.
  expect(summary({ mode: 'team2v2' })).toBe('Team Up 2v2 يحتاج 4 مقاعد قبل البدء • 3/4');
  expect(summary({ phase: 'lobby' })).toBe('بانتظار اللاعبين • كلاسيكي • 3/4 • مشاهدين 0');
  expect(summary({ winnerNameId: 8 })).toBe('الفائز: نور');
  expect(summary({ mode: 'team2v2', winnerNameId: 8, winnerTeam: 1 })).toBe(
    'الفائز: الفريق الأحمر',
  );
  // Without `players` in the record no nickname is known, and the id takes its place.
  expect(seatName(read(seats).seats[2]!)).toBe('#9');
  const capture = read({ last: { type: 'capture', roll: 6, reason: '' } });
  expect(stripIsolateMarks(lastEventText(capture))).toBe('آخر حدث: أكل حجر • 6');
  await translations.use('en');
});

test('a listed table has four seats in team mode, and two to four in the other modes', () => {
  const seats = (data: JsonObject) => readLudoTable(readTable(data)).maxPlayers;
  expect(
    [{ mode: 'team2v2', maxPlayers: 2 }, { maxPlayers: 9 }, { maxPlayers: 1 }, {}].map(seats),
  ).toEqual([4, 4, 2, 4]);
});

test('changing an option for a new Ludo table adjusts options that would conflict with it', () => {
  const table = new NewTable();
  table.chooseMode('coins');
  expect(table.config).toEqual({ mode: 'coins', maxPlayers: 4, stake: 10 });
  table.chooseStake(0);
  expect(table.config).toEqual({ mode: 'classic', maxPlayers: 4 });
  // Three bots fit at four seats; going down to two seats leaves room for one. The stake of 50
  // then turns the classic table into one for coins.
  table.chooseBots(3);
  table.chooseSeats(2);
  table.chooseStake(50);
  expect(table.config).toEqual({ mode: 'coins', maxPlayers: 2, bots: 1, stake: 50 });
  table.chooseMode('team2v2');
  table.chooseSeats(2);
  expect(table.seats).toBe(4);
});
