import { type Look, UNKNOWN_LOOK } from '../../model/look';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { shownNick } from '../../model/nicknames';
import { bidiIsolate } from '../../text/bidi';
import type { Person } from '../member_reader';
import { rankLabel } from './ranks';

// People who write to the user or request something are shown with their role, since somebody else may
// have nearly the same name.

/** A person's role in the room, or "" for people who have a registered name but no rank. */
export function badgeText(nameId: number, look: Pick<Look, 'rank' | 'tier'>): string {
  return isRegistered(nameId) && look.rank === 0 ? '' : rankLabel(look);
}

/** For notifications and sentences. The role comes first, since the end of a long name may be cut off. */
export function nameWithRole({ nameId, nickname }: Person): string {
  const name = shownNick(nickname, nameId);
  const badge = badgeText(nameId, model.room.members.find(nameId) ?? UNKNOWN_LOOK);
  return badge ? `${badge} • ${bidiIsolate(name)}` : name;
}
