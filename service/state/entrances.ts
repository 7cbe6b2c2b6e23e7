import type { EntranceEffect } from '../rooms/member';

/** What there is to choose from in a profile, by the names under which the profile keeps it. */
const TITLES = new Map([
  ['car', 'سيارة'],
  ['dragon', 'تنين'],
  ['fireworks', 'ألعاب نارية'],
  ['butterfly', 'فراشات'],
  ['sparkles', 'بريق'],
]);

export function entranceNamed(id: string): EntranceEffect | undefined {
  const title = TITLES.get(id);
  return title ? { id, url: `uploadsRoom/entrances/${id}.svg`, title } : undefined;
}
