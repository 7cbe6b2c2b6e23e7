import type { Member } from '../../model/members';
import type { Nickname } from '../../model/nicknames';
import { messageMediaUrl } from '../../remote/endpoints';
import { tierOf } from '../../session/member_reader';
import { decodeNickname } from '../../text/decode_nickname';
import { tryDecodeUri } from '../../text/decode_uri';
import {
  integerOf,
  isJsonObject,
  isUsable,
  type JsonObject,
  listOf,
  pickText,
  textOf,
} from '../../text/lenient_json';
import { formatServerTime } from '../../text/server_date';
import { pick, pickBoolean, pickCount } from './pick';

/**
 * The fields that people fill in about themselves, with the keys that servers use for each field. The
 * first key with a value counts.
 */
const FIELDS = {
  status: ['S14', 'state'],
  gender: ['S07', 'prof_06'],
  birth: ['S08', 'prof_07'],
  country: ['S09', 'prof_08'],
  residence: ['S10', 'prof_09'],
  marital: ['S11', 'prof_10'],
  job: ['S12', 'prof_11'],
  about: ['S13', 'prof_12'],
  /** The key of a preset background, or a URL. */
  background: ['S15', 'back'],
  /** The effect that is shown when the user enters a room. */
  entranceEffect: ['entry_fx', 'S26'],
} as const;

export type ProfileField = keyof typeof FIELDS;
export const PROFILE_FIELDS = Object.keys(FIELDS) as readonly ProfileField[];

/** The picture's URL, or "" for none. Until the server has sent the URL, the picture itself. */
type Picture = string | Blob;

/** How much time somebody spent on an activity, as text and as a share of their total time from 0 to 1. */
export interface Activity {
  readonly duration: string;
  readonly share: number | undefined;
}

export interface Photo {
  /** The photo's id; "" if the photo comes from the room and not from the profile. */
  readonly id: string;
  readonly picture: Picture;
}

export interface Profile extends Readonly<Record<ProfileField, string>> {
  readonly id: string;
  readonly name: string;
  readonly avatar: string;
  readonly cover: string;
  /** The tier of the user's name, from 0 to 7. */
  readonly tier: number;
  /** The last day of the tier, in the server's date format. */
  readonly tierEnds: string;
  readonly views: number;
  readonly likes: number;
  readonly gifts: number;
  readonly isLiked: boolean;
  readonly talk: Activity;
  readonly camera: Activity;
  readonly presence: Activity;
  /** The user's photos; undefined if the server's reply doesn't contain a list of photos. */
  readonly photos: readonly Photo[] | undefined;
  /**
   * The fields that the server has sent, even if they are empty. Other fields may have a value on the
   * server.
   */
  readonly knownFields: ReadonlySet<ProfileField>;
}

/** A moment or a story. Stories have a picture, and disappear after a day. */
export interface Post {
  readonly id: string;
  readonly text: string;
  readonly picture: Picture;
  readonly createdAt: string;
  readonly views: number;
  readonly likes: number;
  readonly commentCount: number;
  readonly isLiked: boolean;
}

export type PostKind = 'moment' | 'story';

export interface ProfileComment {
  readonly id: string;
  readonly text: string;
  readonly picture: string;
  readonly createdAt: string;
  readonly byName: Nickname;
  /** The author of the comment to which this one replies; "" for none. */
  readonly parentName: Nickname;
}

const LINE_BREAK = '↕↕↕';

/** Decodes a text that can have several lines. Older clients have also URL-encoded it. */
export function decodeText(text: string): string {
  return tryDecodeUri(text).replaceAll(LINE_BREAK, '\n');
}

export const encodeLines = (text: string) => text.trim().replace(/\r?\n/g, LINE_BREAK);

const PICTURE_KEYS = 'image_url imageUrl url file_url fileUrl path story_url storyUrl';
const TIME_KEYS = 'created_at createdAt date time';

const TEXT_KEYS = {
  moment: 'text text_content textContent body caption',
  story: 'caption text title',
};

/** Reads a post. `wasLiked` is used if the server doesn't say whether the user likes it. */
export function readPost(kind: PostKind, map: JsonObject, wasLiked = (_id: string) => false): Post {
  const id = pick(map, 'id story_id storyId moment_id momentId');
  return {
    id,
    text: pick(map, TEXT_KEYS[kind]),
    picture: messageMediaUrl(pick(map, PICTURE_KEYS)),
    createdAt: formatServerTime(pick(map, TIME_KEYS)),
    views: pickCount(map, 'views view_count viewCount'),
    likes: pickCount(map, 'like_count likeCount likes'),
    commentCount: pickCount(map, 'comment_count commentCount comments'),
    isLiked: pickBoolean(map, 'liked_by_me likedByMe liked', wasLiked(id)),
  };
}

export function readComment(map: JsonObject): ProfileComment {
  return {
    id: pick(map, 'id comment_id commentId'),
    text: pick(map, 'text text_body textBody body comment'),
    picture: messageMediaUrl(pick(map, PICTURE_KEYS)),
    createdAt: formatServerTime(pick(map, TIME_KEYS)),
    byName: decodeNickname(pick(map, 'by_name byName name nickname')),
    parentName: decodeNickname(pick(map, 'parent_name parentName')),
  };
}

/** Returns the fields with the keys that requests use. */
export function requestFields(
  profile: Profile,
  fields: readonly ProfileField[],
): Readonly<Record<string, string>> {
  // Skip keys such as `S14`, which occur only in replies.
  const nameOf = (field: ProfileField) => FIELDS[field].find((name) => !/^S\d/.test(name))!;
  const texts = { ...profile, about: encodeLines(profile.about) };
  return Object.fromEntries(fields.map((field) => [nameOf(field), texts[field].trim()]));
}

/** Reads the profile from a reply; undefined if the reply has none. */
export function readProfile(
  reply: JsonObject,
  requestedId: string,
  wasLiked = false,
): Profile | undefined {
  const item = profileObjectIn(reply);
  if (!item) return undefined;
  const text = (...keys: readonly string[]) => pickText(item, ...keys);
  const fields = Object.fromEntries(
    PROFILE_FIELDS.map((field) => [field, firstText(item, FIELDS[field])]),
  ) as Record<ProfileField, string>;
  return {
    ...fields,
    status: decodeText(fields.status),
    about: decodeText(fields.about),
    entranceEffect: fields.entranceEffect.split(',').map(textOf).find(Boolean) ?? '',
    // Fields with a null value count, too: databases have null for fields that were never filled in.
    knownFields: new Set(
      PROFILE_FIELDS.filter((field) => FIELDS[field].some((name) => name in item)),
    ),
    id: cleanId(item.S17) || requestedId,
    name: decodeNickname(text('S06', 'nickname'), integerOf(requestedId)),
    avatar: messageMediaUrl(text('S01')),
    cover: messageMediaUrl(text('S25')),
    tier: tierOf(item.S16),
    tierEnds: text('S19', 'date_end'),
    views: integerOf(item.S02),
    likes: integerOf(item.S23),
    gifts: integerOf(item.S18),
    isLiked: pickBoolean(item, 'S24', wasLiked),
    talk: {
      duration: pick(item, activityKeys('talk', 'mic', 'Duration', 'Time')),
      share: firstShare(item, activityKeys('talk', 'mic', 'Percent')),
    },
    camera: {
      duration: pick(item, activityKeys('camera', 'cam', 'Duration', 'Time')),
      share: firstShare(item, activityKeys('camera', 'cam', 'Percent')),
    },
    presence: {
      duration: pick(
        item,
        'presenceDuration presence_duration onlineDuration online_duration timeOnline time_online S04',
      ),
      // Unlike above, the first usable text counts even if it isn't a number.
      share: parseShare(pick(item, 'presencePercent presence_percent available S20')),
    },
    photos: photosIn(reply),
  };
}

/**
 * Returns the first value that is present, even if it is empty: when a field is cleared, a later key may
 * still have the old value.
 */
function firstText(item: JsonObject, names: readonly string[]): string {
  const isPresent = (value: unknown) => value === '' || isUsable(textOf(value));
  return textOf(names.map((name) => item[name]).find(isPresent));
}

function photosIn({ profimages }: JsonObject): readonly Photo[] | undefined {
  if (!Array.isArray(profimages)) return undefined;
  return profimages
    .filter(isJsonObject)
    .map(({ P01, P02 }) => ({ id: textOf(P02), picture: messageMediaUrl(textOf(P01)) }))
    .filter(({ picture }) => picture !== '');
}

function profileObjectIn(reply: JsonObject): JsonObject | undefined {
  const { profitems, profile, data } = reply;
  const candidates = [listOf(profitems)[0], profile, isJsonObject(data) ? data.profile : undefined];
  return candidates.find(isJsonObject);
}

/** Returns, for example, "talkDuration talk_duration micDuration mic_duration". */
function activityKeys(name: string, short: string, ...suffixes: readonly string[]): string {
  const keys = [name, short].flatMap((kind) =>
    suffixes.flatMap((suffix) => [`${kind}${suffix}`, `${kind}_${suffix.toLowerCase()}`]),
  );
  return keys.join(' ');
}

/** Returns the first percentage that can be parsed, as a share from 0 to 1. */
function firstShare(item: JsonObject, keys: string): number | undefined {
  return keys
    .split(' ')
    .map((key) => parseShare(textOf(item[key])))
    .find((share) => share !== undefined);
}

function parseShare(percent: string): number | undefined {
  const number = Number(percent || Number.NaN);
  return Number.isFinite(number) ? Math.min(Math.max(number, 0), 100) / 100 : undefined;
}

/** The fields that count when profiles are compared. Servers send many others. */
const COUNTED_FIELDS = [
  ...Object.values(FIELDS).flat(),
  ...['S01', 'S02', 'S03', 'S04', 'S06', 'S16', 'S17', 'S18', 'S19', 'S23', 'S24', 'S25'],
  ...['nickname', 'name'],
];

/** Returns how complete the profile in a reply is, so that the best of several replies can be chosen. */
export function countKnownFields(reply: JsonObject): number {
  const item = profileObjectIn(reply);
  return item ? COUNTED_FIELDS.filter((name) => isUsable(textOf(item[name]))).length : -1;
}

export function cleanId(value: unknown): string {
  const id = textOf(value);
  return id !== '0' && isUsable(id) ? id : '';
}

const NO_ACTIVITY: Activity = { duration: '', share: undefined };

/** Creates a profile from what the room knows about a member. */
export function profileFromRoom(member: Member): Profile {
  const avatar = messageMediaUrl(member.avatarUrl);
  const status = decodeText(member.statusText);
  return {
    id: String(member.nameId),
    name: member.nickname,
    avatar,
    cover: '',
    background: member.background,
    tier: member.tier,
    tierEnds: '',
    entranceEffect: '',
    status,
    gender: '',
    birth: '',
    country: '',
    residence: '',
    marital: '',
    job: '',
    about: status,
    views: 0,
    likes: 0,
    gifts: 0,
    isLiked: false,
    talk: NO_ACTIVITY,
    camera: NO_ACTIVITY,
    presence: NO_ACTIVITY,
    photos: avatar ? [{ id: '', picture: avatar }] : [],
    knownFields: new Set(),
  };
}
