import { letterSegmenter } from './letter_segmenter';

/** The first letter of a name, including its accents and vowel marks. */
export function firstLetterOf(name: string): string {
  const [first] = letterSegmenter.segment(name.trim());
  return first?.segment.toUpperCase() ?? '?';
}
