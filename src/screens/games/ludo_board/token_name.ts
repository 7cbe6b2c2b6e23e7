import { tr } from '../../../i18n/translations';
import { HOME_STEPS, RING_LENGTH, RING_QUARTER } from './cells';

/**
 * The screen reader label for a token after a number of steps from its start. The cells of the ring have the same
 * numbers for all players, so that users can tell which tokens they can capture. The cells of the home lane have
 * the numbers after those.
 */
export function tokenName(name: string, corner: number, steps: number): string {
  if (steps < 0) return name;
  if (steps >= HOME_STEPS) return `${name} • ${tr('ludo_event_home')}`;
  const cell = steps < RING_LENGTH ? (steps + corner * RING_QUARTER.length) % RING_LENGTH : steps;
  return `${name} • ${tr('games_cell', { number: cell + 1 })}`;
}
