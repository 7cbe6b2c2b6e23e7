import { type Member, OWNER_RANK } from '../model/members';
import type { Named, Nickname } from '../model/nicknames';
import { decodeNickname } from '../text/decode_nickname';
import { tryDecodeUri } from '../text/decode_uri';
import {
  booleanOf,
  integerOf,
  isJsonObject,
  isUsable,
  type JsonObject,
  objectOf,
  pickText,
  textOf,
} from '../text/lenient_json';

/** The fields of a member that a message contains. */
export type MemberUpdate = { -readonly [Field in keyof Member]?: Member[Field] };

/** A person who is named in a message, but isn't necessarily in the room. */
export interface Person {
  /** 0 if the server didn't send the id. */
  readonly nameId: number;
  readonly nickname: Nickname;
}

export function readPerson(value: unknown): Person {
  const person = objectOf(value);
  const nameId = integerOf(person.nameId);
  return { nameId, nickname: decodeNickname(person.nickname, nameId) };
}

/** The nickname of the person who has caused an event, in whichever field the server sends it; "" for nobody. */
export function readActor({ actorNickname, actor }: JsonObject): Nickname {
  const { nickname: named, nameId } = isJsonObject(actor) ? actor : { nickname: actor };
  const written = pickText({ actorNickname, named }, 'actorNickname', 'named');
  return decodeNickname(written, integerOf(nameId));
}

interface FieldReader<Value> {
  /** The field's names on different servers, the preferred one first. */
  readonly names: readonly string[];
  /** Whether a preferred name in the member's profile overrides other names in the member's own data. */
  readonly includesProfile?: boolean;
  /** Returns undefined if the value is unusable. */
  readonly read: (value: unknown) => Value | undefined;
  /** The new value of the field if the received one is unusable; undefined leaves the field unchanged. */
  readonly emptyValue: Value | undefined;
}

function fieldReader<Value>(
  names: string,
  read: (value: unknown) => Value | undefined,
  emptyValue?: Value,
): FieldReader<Value> {
  return {
    names: names.split(' '),
    // Some servers send null under the names that they don't use.
    read: (value) => (value === null ? undefined : read(value)),
    emptyValue,
  };
}

const withProfile = <Value>(...of: Parameters<typeof fieldReader<Value>>): FieldReader<Value> => ({
  ...fieldReader(...of),
  includesProfile: true,
});

const flag = (names: string) => fieldReader(names, booleanOf, false);

function usableText(value: unknown): string | undefined {
  const text = textOf(value);
  return isUsable(text) ? text : undefined;
}

/** Some servers percent-encode the whole address, including its slashes. */
function photoAddress(value: unknown): string | undefined {
  const text = usableText(value);
  return text === undefined || /^https?:\/\//i.test(text) ? text : tryDecodeUri(text);
}

function usableNumber(value: unknown): number | undefined {
  return isUsable(textOf(value)) ? integerOf(value) : undefined;
}

/** The fields that are read from more than one value. */
type CombinedFields = 'nameId' | keyof Named | 'rank' | 'isOwner' | 'rights';

/** Describes how each of the other fields is read from messages. */
const FIELD_READERS: {
  readonly [Field in Exclude<keyof Member, CombinedFields | 'recentlyJoined'>]: FieldReader<
    Member[Field]
  >;
} = {
  avatarIcon: withProfile('icon usicon userIcon', usableText, '0'),
  avatarUrl: withProfile('imageUrl avatarUrl image avatar_url image_url', photoAddress, ''),
  statusText: withProfile('state status tx_state', usableText, ''),
  statusIcon: withProfile('stateCode state_code ic_state legacyState', usableNumber, 0),
  countryId: withProfile('idContry id_contry countryId country_id', usableText, ''),
  countryAr: withProfile('arContry ar_contry countryAr country_ar con_ar', usableText, ''),
  countryEn: withProfile('enContry en_contry countryEn country_en country con_eng', usableText, ''),
  deviceType: withProfile('deviceType device_type platform', usableText, ''),
  background: withProfile('back coverUrl cover_url', usableText, ''),
  nameColorType: withProfile('colorTp color_tp nameColorTp name_color_tp', usableText, '0'),
  entranceEffect: withProfile(
    'entryFxId entry_fx_id entryFx entry_fx entryEffect entry_effect',
    usableText,
    '',
  ),
  entranceUrl: fieldReader(
    'entryFxUrl entry_fx_url entryEffectUrl entry_effect_url effectUrl effect_url',
    usableText,
    '',
  ),
  tier: fieldReader(
    'fileType file_type clrType clr_type USclr_type profileType profile_type fileClass file_class S16',
    tierOf,
    0,
  ),
  micPlace: fieldReader('onMic', (onMic) => (onMic === true ? 1 : 0), 0),
  isCameraOn: flag('cameraOn'),
  writingBlocked: flag('noText no_text USno_text'),
  textMuted: flag('muteText mute_text muted'),
  privateMuted: flag('mutePrivate mute_private'),
  audioMuted: flag('muteAudio mute_audio'),
  cameraMuted: flag('muteCamera mute_camera'),
  micSelfMuted: flag('micSelfMuted'),
  outputMuted: flag('outputMuted output_muted'),
  storyCount: fieldReader('storyCount story_count stories stor S22', (count) =>
    Math.min(Math.max(integerOf(count), 0), 9999),
  ),
};

const READERS_BY_NAME = new Map(
  Object.entries(FIELD_READERS).flatMap(([field, reader]) =>
    reader.names.map((name) => [name, { field, ...reader }] as const),
  ),
);

/** An empty value under these names leaves the field unchanged. */
const IGNORED_WHEN_EMPTY = new Set(['image', 'avatar_url', 'con_ar', 'con_eng']);

/** Whether one of the objects contains the field under a preferred name. */
function isOutranked(
  maps: readonly JsonObject[],
  name: string,
  { names, read }: FieldReader<unknown>,
): boolean {
  for (const better of names) {
    if (better === name) return false;
    if (maps.some((map) => better in map && read(map[better]) !== undefined)) return true;
  }
  return false;
}

/** Loops over the received fields, since there are far fewer of them than known names. */
function readFields(update: Record<string, unknown>, map: unknown, profile?: unknown): void {
  if (!isJsonObject(map)) return;
  const alone = [map];
  const both = isJsonObject(profile) ? [map, profile] : alone;
  for (const name in map) {
    const reader = READERS_BY_NAME.get(name);
    if (!reader || map[name] === undefined) continue;
    if (isOutranked(reader.includesProfile ? both : alone, name, reader)) continue;
    const found = reader.read(map[name]);
    if (found !== undefined) update[reader.field] = found;
    else if (reader.emptyValue !== undefined && !IGNORED_WHEN_EMPTY.has(name)) {
      update[reader.field] ??= reader.emptyValue;
    }
  }
}

/** The first value that isn't null. Returns null if only null was sent, which clears the field. */
function firstGiven(...values: readonly unknown[]): unknown {
  return values.find((value) => value !== undefined && value !== null) ?? values.find(isNull);
}
const isNull = (value: unknown) => value === null;

/** The member's authority in the room, if the server has sent it. */
export function readAuthority({ legacyAuthority, authority }: JsonObject): JsonObject | undefined {
  if (isJsonObject(legacyAuthority)) return legacyAuthority;
  return isJsonObject(authority) ? authority : undefined;
}

/**
 * Reads a member's data. The member's own fields take precedence over those in the profile, and these over
 * those in the authority. Only for the rank and the rights, the authority comes first.
 */
export function readMember(member: JsonObject, authority = readAuthority(member)): MemberUpdate {
  const update: MemberUpdate = {};
  readFields(update, authority);
  readFields(update, member.legacyProfile);
  readFields(update, member.profile);
  readFields(update, member, member.profile);
  if (isChosenStatus(update.statusText)) {
    update.statusIcon = Number(update.statusText) || update.statusIcon || 0;
    update.statusText = '';
  }
  const rank = firstGiven(authority?.rank, authority?.type, member.rank, member.type);
  if (rank !== undefined) {
    update.rank = integerOf(rank);
    update.isOwner = update.rank === OWNER_RANK;
  }
  const rights = firstGiven(authority?.sla7yat, member.sla7yat);
  if (rights !== undefined) update.rights = textOf(rights);
  return update;
}

/** Whether the text is the number of a preset status, which servers send in place of a text. */
export function isChosenStatus(status = ''): boolean {
  return /^[0-7]$/.test(status);
}

const TIERS = new Map([
  ...['R', 'REGISTERED', 'NORMAL', 'PROTECTED'].map((name) => [name, 1] as const),
  ...['C', 'VIP'].map((name) => [name, 2] as const),
  ...['VIP_BRONZE', 'BRONZE'].map((name) => [name, 3] as const),
  ...['VIP_SILVER', 'VIP_SELVER', 'SILVER'].map((name) => [name, 4] as const),
  ...['VIP_GOLD', 'GOLD'].map((name) => [name, 5] as const),
  ...['VIP_DIAMOND', 'VIP_DAIMOND', 'DIAMOND'].map((name) => [name, 6] as const),
  ...['VIP_OWNER', 'OWNER'].map((name) => [name, 7] as const),
]);

/** The tier of a registered name, from 0 to 7, read from a digit or from the tier's name. */
export function tierOf(value: unknown): number {
  const tier = textOf(value);
  if (/^[0-7]$/.test(tier)) return Number(tier);
  return TIERS.get(tier.toUpperCase().replace(/[\s-]+/g, '_')) ?? 0;
}
