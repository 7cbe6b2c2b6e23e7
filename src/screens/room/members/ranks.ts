/*
 * Turns a numeric rank into translated text, using the rank as an index into a table.
 */
import { type TranslationKey, tr } from '../../../i18n/translations';

const LABELS: readonly TranslationKey[] = [
  'role_guest',
  'role_member',
  'role_admin',
  'role_super_admin',
  'role_master',
  'role_master',
  'role_general_master',
  'role_general_root',
  'role_server',
  'role_administration',
  'role_owner',
];

/** What a member of that rank is called. */
export function rankLabel(rank: number): string {
  // Ranks above 10 count as 10; a negative rank finds no label and is shown as its number in the
  // fallback text.
  const label = LABELS[Math.min(rank, LABELS.length - 1)];
  return label ? tr(label) : tr('role_unknown', { rank });
}
