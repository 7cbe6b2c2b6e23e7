import type { EntranceEffect } from '../rooms/member';

/** The entrance effects that users can choose in their profile, by the id that is stored there. */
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
