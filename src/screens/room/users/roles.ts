/*
 * Turns the text of a rank into its translated name, with a numbered fallback for a rank that has
 * none.
 */
import { type TranslationKey, tr } from '../../../i18n/translations';
import { integerOf } from '../../../text/lenient';

/**
 * The index is the rank, so 4 and 5 share a name through two entries.
 */
const ROLES: readonly TranslationKey[] = [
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
export function roleLabel(rankText: string): string {
  const rank = integerOf(rankText);
  // Ranks above 10 count as 10; a negative one finds no entry.
  const role = ROLES[Math.min(rank, ROLES.length - 1)];
  return role ? tr(role) : tr('role_unknown', { rank });
}
