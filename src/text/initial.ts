import { letters } from './letters';

/** The first letter of a name, including its accents and vowel marks. */
export function initialOf(name: string): string {
  const [first] = letters.segment(name.trim());
  return first?.segment.toUpperCase() ?? '?';
}
