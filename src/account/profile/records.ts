import type { Member } from '../../model/members';
import { messageMediaAddress } from '../../remote/endpoints';
import { tierOf } from '../../session/member_reader';
import { type Data, firstOf, integerOf, isMap, isUsable, listOf, textOf } from '../../text/lenient';
import { pick, pickCount, pickTruth } from './pick';

/** What people write about themselves. */
export interface Facts {
  readonly status: string;
  readonly gender: string;
  readonly birth: string;
  readonly country: string;
  readonly residence: string;
  readonly marital: string;
  readonly job: string;
  readonly about: string;
}

/** How long somebody did something, in words, and which part of their time, 0 to 1. */
export interface Activity {
  readonly duration: string;
  readonly share: number | undefined;
}

interface Photo {
  /** "" where only the room knows it. */
  readonly id: string;
  readonly address: string;
}

export interface Profile {
  readonly id: string;
  readonly name: string;
  readonly avatar: string;
  readonly cover: string;
  /** The key of a preset, or an address. */
  readonly background: string;
  /** 0 to 7. */
  readonly tier: number;
  /** The last day of the tier, as the service writes dates. */
  readonly tierEnds: string;
  readonly entranceEffect: string;
  readonly facts: Facts;
  readonly views: number;
  readonly likes: number;
  readonly gifts: number;
  readonly isLiked: boolean;
  readonly talk: Activity;
  readonly camera: Activity;
  readonly presence: Activity;
  readonly photos: readonly Photo[];
}

/** A moment; or a story, which has a picture and is gone after a day. */
export interface Post {
  readonly id: string;
  readonly text: string;
  /** "" for none. */
  readonly picture: string;
  /** As the service writes it. */
  readonly createdAt: string;
  readonly views: number;
  readonly likeCount: number;
  readonly commentCount: number;
  readonly isLiked: boolean;
}

export type PostKind = 'moment' | 'story';

export interface ProfileComment {
  readonly id: string;
  readonly text: string;
  readonly picture: string;
  readonly createdAt: string;
  readonly byName: string;
  /** Whom it answers, "" for nobody. */
  readonly parentName: string;
}

const LINE_BREAK = '↕↕↕';

/** A longer text as older clients have encoded it. */
export function decodeText(text: string): string {
  let decoded = text;
  try {
    decoded = decodeURIComponent(text);
  } catch {
    // A percent sign of the writer's own.
  }
  return decoded.replaceAll(LINE_BREAK, '\n');
}

export const encodeLines = (text: string) => text.trim().replace(/\r?\n/g, LINE_BREAK);

const PICTURE = 'image_url imageUrl url file_url fileUrl path story_url storyUrl';
const TIME = 'created_at createdAt date time';

export function readPost(map: Data): Post {
  return {
    id: pick(map, 'id story_id storyId moment_id momentId'),
    text: pick(map, 'caption text text_content textContent body title'),
    picture: messageMediaAddress(pick(map, PICTURE)),
    createdAt: pick(map, TIME),
    views: pickCount(map, 'views view_count viewCount'),
    likeCount: pickCount(map, 'like_count likeCount likes'),
    commentCount: pickCount(map, 'comment_count commentCount comments'),
    isLiked: pickTruth(map, 'liked_by_me likedByMe liked'),
  };
}

export function readComment(map: Data): ProfileComment {
  return {
    id: pick(map, 'id comment_id commentId'),
    text: pick(map, 'text text_body textBody body comment'),
    picture: messageMediaAddress(pick(map, PICTURE)),
    createdAt: pick(map, TIME),
    byName: pick(map, 'by_name byName name nickname'),
    parentName: pick(map, 'parent_name parentName'),
  };
}

/** Under which names the servers tell what the owner can change, the newest first. */
const FIELDS = {
  status: ['S14', 'state'],
  gender: ['S07', 'prof_06'],
  birth: ['S08', 'prof_07'],
  country: ['S09', 'prof_08'],
  residence: ['S10', 'prof_09'],
  marital: ['S11', 'prof_10'],
  job: ['S12', 'prof_11'],
  about: ['S13', 'prof_12'],
  background: ['S15', 'back'],
  entranceEffect: ['entry_fx', 'S26'],
} as const;

export type ProfileField = keyof typeof FIELDS;
export const PROFILE_FIELDS = Object.keys(FIELDS) as readonly ProfileField[];

/** What an answer says of the profile in it, be it that there is nothing. */
export function toldFields(answer: Data): ReadonlySet<ProfileField> {
  const item = profileMapOf(answer) ?? {};
  const isTold = (field: ProfileField) => FIELDS[field].some((name) => item[name] != null);
  return new Set(PROFILE_FIELDS.filter(isTold));
}

/** The profile that an answer brings, undefined for one without. */
export function readProfile(answer: Data, askedId: string): Profile | undefined {
  const item = profileMapOf(answer);
  if (!item) return undefined;
  const text = (key: string, other = '') => textOf(firstOf(item, key, other));
  return {
    id: cleanId(item.S17) || askedId,
    name: text('S06', 'nickname'),
    avatar: messageMediaAddress(text('S01')),
    cover: messageMediaAddress(text('S25')),
    background: text(...FIELDS.background),
    tier: tierOf(item.S16),
    tierEnds: text('S19', 'date_end'),
    entranceEffect:
      text(...FIELDS.entranceEffect)
        .split(',')
        .map(textOf)
        .find(Boolean) ?? '',
    facts: {
      status: decodeText(text(...FIELDS.status)),
      gender: text(...FIELDS.gender),
      birth: text(...FIELDS.birth),
      country: text(...FIELDS.country),
      residence: text(...FIELDS.residence),
      marital: text(...FIELDS.marital),
      job: text(...FIELDS.job),
      about: decodeText(text(...FIELDS.about)),
    },
    views: integerOf(item.S02),
    likes: integerOf(item.S23),
    gifts: integerOf(item.S18),
    isLiked: text('S24') === '1',
    talk: {
      duration: pick(item, activityKeys('talk', 'mic', 'Duration', 'Time')),
      share: shareOf(item, activityKeys('talk', 'mic', 'Percent')),
    },
    camera: {
      duration: pick(item, activityKeys('camera', 'cam', 'Duration', 'Time')),
      share: shareOf(item, activityKeys('camera', 'cam', 'Percent')),
    },
    presence: {
      duration: pick(
        item,
        'presenceDuration presence_duration onlineDuration online_duration timeOnline time_online S04',
      ),
      // Here the first that says anything counts, be it a number or not.
      share: shareIn(pick(item, 'presencePercent presence_percent available S20')),
    },
    photos: listOf(answer.profimages)
      .filter(isMap)
      .map(({ P01, P02 }) => ({ id: textOf(P02), address: messageMediaAddress(textOf(P01)) }))
      .filter(({ address }) => address !== ''),
  };
}

function profileMapOf(answer: Data): Data | undefined {
  const { profitems, profile, data } = answer;
  const forms = [listOf(profitems)[0], profile, isMap(data) ? data.profile : undefined];
  return forms.find(isMap);
}

/** Such as "talkDuration talk_duration micDuration mic_duration". */
function activityKeys(name: string, short: string, ...facts: readonly string[]): string {
  const keys = [name, short].flatMap((kind) =>
    facts.flatMap((fact) => [`${kind}${fact}`, `${kind}_${fact.toLowerCase()}`]),
  );
  return keys.join(' ');
}

/** The first of the percentages that can be read. */
function shareOf(item: Data, keys: string): number | undefined {
  return keys
    .split(' ')
    .map((key) => shareIn(textOf(item[key])))
    .find((share) => share !== undefined);
}

function shareIn(percent: string): number | undefined {
  const number = Number(percent || Number.NaN);
  return Number.isFinite(number) ? Math.min(Math.max(number, 0), 100) / 100 : undefined;
}

/** How much of a profile an answer tells, to choose the richest of several. */
export function richness(answer: Data): number {
  const item = profileMapOf(answer);
  return item ? Object.values(item).filter((value) => isUsable(textOf(value))).length : -1;
}

export function cleanId(value: unknown): string {
  const id = textOf(value);
  return id !== '0' && isUsable(id) ? id : '';
}

const NO_ACTIVITY: Activity = { duration: '', share: undefined };

/** What the room itself knows of a member. */
export function profileOfMember(member: Member): Profile {
  const avatar = messageMediaAddress(member.avatarUrl);
  const status = decodeText(member.statusText);
  return {
    id: cleanId(member.profileId) || String(member.nameId),
    name: member.nickname,
    avatar,
    cover: '',
    background: member.background,
    tier: member.tier,
    tierEnds: '',
    entranceEffect: '',
    facts: {
      status,
      gender: '',
      birth: '',
      country: '',
      residence: '',
      marital: '',
      job: '',
      about: status,
    },
    views: 0,
    likes: 0,
    gifts: 0,
    isLiked: false,
    talk: NO_ACTIVITY,
    camera: NO_ACTIVITY,
    presence: NO_ACTIVITY,
    photos: avatar ? [{ id: '', address: avatar }] : [],
  };
}
