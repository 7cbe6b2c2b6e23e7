import { type TranslationKey, tr } from '../../i18n/translations';
import type { Member } from '../../model/members';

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

/** The label for the member's rank. Members with a protected name aren't called guests. */
export function rankLabel({ rank, tier }: Pick<Member, 'rank' | 'tier'>): string {
  if (rank === 0 && tier > 0) return tr('registered');
  const label = LABELS[Math.min(rank, LABELS.length - 1)];
  return label ? tr(label) : tr('role_unknown', { rank });
}
