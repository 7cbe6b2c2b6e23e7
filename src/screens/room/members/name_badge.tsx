import type { Look } from '../../../model/look';
import { badgeText } from '../../../session/members/name_with_role';
import { TierBadge } from '../../../ui/tier_badge';

interface NameBadgeProps {
  readonly nameId: number;
  readonly look: Pick<Look, 'rank' | 'tier'>;
}

/**
 * A badge beside a name, which helps to tell apart people with nearly the same name. Shows the tier
 * of a protected name, otherwise the person's role in the room.
 */
export function NameBadge({ nameId, look }: NameBadgeProps) {
  if (look.tier > 0) return <TierBadge height={16} tier={look.tier} width={16} />;
  const text = badgeText(nameId, look);
  return text && <small>{text}</small>;
}
