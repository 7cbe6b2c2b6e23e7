import { letters } from './letters';

/** The first letter of a name, with all its marks. */
export function initialOf(name: string): string {
  const [first] = letters.segment(name.trim());
  return first?.segment.toUpperCase() ?? '?';
}
