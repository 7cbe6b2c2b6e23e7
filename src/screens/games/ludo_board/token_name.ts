import { tr } from '../../../i18n/translations';
import { HOME, RING_LENGTH, WAY } from './cells';

/**
 * What a token is called by those who don't see it, after so many steps from its start. Cells have the same number for
 * all players, so that they know whom they can capture; those before home follow.
 */
export function tokenName(name: string, corner: number, steps: number): string {
  if (steps < 0) return name;
  if (steps >= HOME) return `${name} • ${tr('ludo_event_home')}`;
  const cell = steps < RING_LENGTH ? (steps + corner * WAY.length) % RING_LENGTH : steps;
  return `${name} • ${tr('games_cell', { number: cell + 1 })}`;
}
