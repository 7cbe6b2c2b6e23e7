/*
 * Checks when a player's departure ends a game. Each row is turned into a server record and read
 * by `readGameRecord` first, so the cases also cover how the status is derived: a `winner` makes
 * an "active" game count as ended.
 */
import { expect, test } from 'vitest';
import type { JsonObject } from '../../text/lenient_json';
import { endsWithout } from './seats';
import { readGameRecord } from './server_games';

const OWN_ID = 5;
const OTHER_ID = 9;
const XO = { seats: { X: OWN_ID, O: OTHER_ID }, turn: 'O' };

// The "rps" case has a score but no seats, so the first player gets seat A. "wheel" has no
// lettered seats and "ludo" only a plain list, so those games go on.
test.each<[string, string, JsonObject, readonly number[], boolean]>([
  ['xo', 'active', XO, [OWN_ID, OTHER_ID], true],
  // Some servers don't send a status.
  ['xo', '', XO, [OWN_ID, OTHER_ID], true],
  ['xo', 'active', { ...XO, winner: 'draw' }, [OWN_ID, OTHER_ID], false],
  // Some servers still report "active" after the others have left.
  ['xo', 'active', { seats: { X: OWN_ID } }, [OWN_ID], false],
  ['xo', 'lobby', { seats: { X: OWN_ID } }, [OWN_ID], false],
  ['xo', 'active', { seats: { X: 8, O: OTHER_ID } }, [8, OTHER_ID], false],
  ['rps', 'active', { score: {} }, [OWN_ID, OTHER_ID], true],
  ['wheel', 'active', { turnNameId: OWN_ID }, [OWN_ID, OTHER_ID], false],
  ['ludo', 'active', { seats: [OWN_ID, OTHER_ID] }, [OWN_ID, OTHER_ID], false],
])(
  'a "%s" game with status "%s", state %j and players %j ends if the user leaves: %s',
  (...row) => {
    const [kind, status, state, ids, endsGame] = row;
    const players = ids.map((nameId) => ({ nameId }));
    const game = readGameRecord({ gameId: '1', kind, players, state: { status, [kind]: state } });
    expect(endsWithout(OWN_ID, game!)).toBe(endsGame);
  },
);
