import { expect, test } from 'vitest';
import type { JsonObject } from '../../text/lenient_json';
import { endsWithout } from './seats';
import { readGameRecord } from './server_games';

const OWN = 5;
const OTHER = 9;
const XO = { seats: { X: OWN, O: OTHER }, turn: 'O' };

test.each<[string, string, JsonObject, readonly number[], boolean]>([
  ['xo', 'active', XO, [OWN, OTHER], true],
  // Some servers don't say how it stands.
  ['xo', '', XO, [OWN, OTHER], true],
  ['xo', 'active', { ...XO, winner: 'draw' }, [OWN, OTHER], false],
  // Some servers go on calling it active when the others have left.
  ['xo', 'active', { seats: { X: OWN } }, [OWN], false],
  ['xo', 'lobby', { seats: { X: OWN } }, [OWN], false],
  ['xo', 'active', { seats: { X: 8, O: OTHER } }, [8, OTHER], false],
  ['rps', 'active', { score: {} }, [OWN, OTHER], true],
  ['wheel', 'active', { turnNameId: OWN }, [OWN, OTHER], false],
  ['ludo', 'active', { seats: [OWN, OTHER] }, [OWN, OTHER], false],
])('a game of "%s" that is "%s" at %j with %j ends without the user: %s', (...told) => {
  const [kind, status, state, ids, ends] = told;
  const players = ids.map((nameId) => ({ nameId }));
  const game = readGameRecord({ gameId: '1', kind, players, state: { status, [kind]: state } });
  expect(endsWithout(OWN, game!)).toBe(ends);
});
