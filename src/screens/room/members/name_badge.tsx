import type { Look } from '../../../model/look';
import { isRegistered } from '../../../model/people';
import { TierBadge } from '../../../ui/tier_badge';
import { rankLabel } from './ranks';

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
  const isUnknown = isRegistered(nameId) && look.rank === 0;
  return isUnknown ? null : <small>{rankLabel(look)}</small>;
}
