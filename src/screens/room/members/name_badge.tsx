import type { Look } from '../../../model/look';
import { badgeText } from '../../../session/members/name_with_role';
import { TierBadge } from '../../../ui/tier_badge';

interface NameBadgeProps {
  readonly nameId: number;
  readonly look: Pick<Look, 'rank' | 'tier'>;
}

/**
 * Stands beside a name, since anybody may be called nearly the same: the badge of a protected name, or what its
 * bearer is in the room.
 */
export function NameBadge({ nameId, look }: NameBadgeProps) {
  if (look.tier > 0) return <TierBadge height={16} tier={look.tier} width={16} />;
  const text = badgeText(nameId, look);
  return text && <small>{text}</small>;
}
