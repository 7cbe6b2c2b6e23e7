/*
 * Turns profiles, photos, posts and comments into the objects that clients receive. The functions
 * only read the state. Where a `viewer` is passed, it is looked up among those who liked or viewed
 * the item, so the same item can look different to two viewers.
 */
import { isoTimestamp } from '../shared/iso_timestamp';
import type { ProtectedName } from '../state/names';
import { type Comment, FACTS, type Fact, type Post, type Profile } from '../state/profiles';
import type { ServiceState } from '../state/service_state';

// Converts profiles to the format that clients expect, in which most fields have numbers instead of names.

const CLASSES = ['R', 'R', 'C', 'VIP_Bronze', 'VIP_Silver', 'VIP_Gold', 'VIP_Daimond', 'VIP_Owner'];

/**
 * The `Record` type makes the compiler demand a key for each fact, so a new fact can't be left out
 * of the reply unnoticed.
 */
const FACT_KEYS: Record<Fact, string> = {
  gender: 'S07',
  birth: 'S08',
  country: 'S09',
  residence: 'S10',
  marital: 'S11',
  job: 'S12',
  about: 'S13',
  status: 'S14',
  background: 'S15',
  entranceEffect: 'S26',
};

export function describeProfile(
  { accounts, profiles }: ServiceState,
  name: ProtectedName,
  viewer: string,
): object {
  // The sets of views and likes hold viewers, so their sizes count different viewers and not
  // repeated visits.
  const { facts, avatar, cover, views, likes, gifts, spent } = profiles.of(name.nameId);
  return {
    S01: avatar,
    S02: String(views.size),
    S04: durationOf(spent.presence),
    S06: name.nickname,
    S16: CLASSES[name.tier],
    S17: String(name.nameId),
    S18: String(gifts),
    S19: accounts.ownerOf(name.nameId)?.names.get(name.nameId) ?? '',
    S23: String(likes.size),
    S24: likes.has(viewer) ? '1' : '0',
    S25: cover,
    talkDuration: durationOf(spent.talk),
    talkPercent: shareOf(spent.talk, spent.presence),
    cameraDuration: durationOf(spent.camera),
    cameraPercent: shareOf(spent.camera, spent.presence),
    ...Object.fromEntries(FACTS.map((fact) => [FACT_KEYS[fact], facts[fact]])),
  };
}

export const describePhotos = ({ photos }: Profile): object[] =>
  photos.map(({ id, picture }) => ({ P01: picture, P02: String(id) }));

export function describePost(post: Post, viewer: string): object {
  return {
    id: String(post.id),
    text: post.text,
    image_url: post.picture,
    created_at: isoTimestamp(post.at),
    views: post.views.size,
    like_count: post.likes.size,
    comment_count: post.comments.length,
    liked_by_me: post.likes.has(viewer),
    viewed: post.views.has(viewer),
  };
}

/**
 * A comment that answers no other has empty strings for its parent.
 */
export function describeComment({ id, text, at, byName, parent }: Comment): object {
  return {
    id: String(id),
    text,
    image_url: '',
    created_at: isoTimestamp(at),
    by_name: byName,
    parent_id: parent ? String(parent.id) : '',
    parent_name: parent?.byName ?? '',
  };
}

/** A duration such as "12:05:09", which needs no translation. */
function durationOf(ms: number): string {
  const seconds = Math.floor(ms / 1000);
  // 43,509,000 ms are 43,509 seconds, which gives 12 hours, 5 minutes and 9 seconds. The fractions
  // are cut off in the next step. Hours don't wrap at 24, so 100 hours become "100:00:00".
  const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60];
  return parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
}

/**
 * A whole percentage: 1 of 3 gives "33". If `whole` is 0, dividing by 1 instead avoids "NaN", and
 * 0 of 0 gives "0".
 */
const shareOf = (part: number, whole: number) => String(Math.round((100 * part) / (whole || 1)));
