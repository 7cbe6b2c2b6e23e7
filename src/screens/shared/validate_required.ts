import { tr } from '../../i18n/translations';

/**
 * Returns the error text for a value that needs at least `minLength` characters, not counting spaces
 * around it; null if it is long enough.
 */
export function validateRequired(value: string, minLength: number): string | null {
  const { length } = value.trim();
  if (length === 0) return tr('required');
  return length < minLength ? tr('too_short') : null;
}
