import { type Look, UNKNOWN_LOOK } from '../../model/look';
import { model } from '../../model/model';
import { shownNick } from '../../model/nicknames';
import { isRegistered } from '../../model/people';
import { bidiIsolate } from '../../text/bidi';
import type { Person } from '../member_reader';
import { rankLabel } from './ranks';

// How they are called who write to the user, or ask something of them: anybody may bear nearly the same name.

/** What the bearer of the name is in the room; "" for a registered name without a rank, which says enough. */
export function badgeText(nameId: number, look: Pick<Look, 'rank' | 'tier'>): string {
  return isRegistered(nameId) && look.rank === 0 ? '' : rankLabel(look);
}

/** For notifications and sentences. What the person is comes first: of a long name the end may be cut. */
export function nameWithRole({ nameId, nickname }: Person): string {
  const name = shownNick(nickname, nameId);
  const badge = badgeText(nameId, model.room.members.find(nameId) ?? UNKNOWN_LOOK);
  return badge ? `${badge} • ${bidiIsolate(name)}` : name;
}
