import { type JsonObject, pickText } from '../../text/lenient_json';
import { Listeners } from '../listeners';

interface ProfileChange {
  readonly nameId: number;
  /** What has to be loaded again: the whole profile, or only its stories and moments. */
  readonly part: ProfilePart;
}

export type ProfilePart = 'profile' | 'posts';

/** Emits every profile change that the server announces. */
export const profileChanges = new Listeners<ProfileChange>();

export function readChangedPart(data: JsonObject): ProfilePart {
  const reason = pickText(data, 'reason', 'type').toLowerCase();
  const isAboutPosts =
    /story|moment/.test(reason) || data.storiesChanged === true || data.momentsChanged === true;
  return isAboutPosts ? 'posts' : 'profile';
}
