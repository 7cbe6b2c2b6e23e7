import { type Data, pickText } from '../../text/lenient';

/** What has to be asked for again: all of the profile, or only its stories and moments. */
export type ProfileChange = 'profile' | 'posts';

type Listener = (nameId: number, change: ProfileChange) => void;

const listeners = new Set<Listener>();

/** Tells of every change to the profile of somebody in the room. Returns what ends that. */
export function onProfileChange(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export function tellProfileChange(nameId: number, change: ProfileChange): void {
  for (const listener of listeners) listener(nameId, change);
}

export function changeIn(data: Data): ProfileChange {
  const reason = pickText(data, 'reason', 'type').toLowerCase();
  const isAboutPosts =
    /story|moment/.test(reason) || data.storiesChanged === true || data.momentsChanged === true;
  return isAboutPosts ? 'posts' : 'profile';
}
