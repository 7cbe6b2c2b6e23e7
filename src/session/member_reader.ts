import { type Member, OWNER_RANK } from '../model/members';
import type { Named, Nickname } from '../model/nicknames';
import { tryDecodeUri } from '../text/decode_uri';
import {
  integerOf,
  isJsonObject,
  isUsable,
  type JsonObject,
  objectOf,
  pickText,
  textOf,
  truthOf,
} from '../text/lenient_json';
import { readNickname } from '../text/read_nickname';

/** What a message tells of a member; what it leaves out is missing. */
export type MemberUpdate = { -readonly [Field in keyof Member]?: Member[Field] };

/** Somebody whom a message names, who need not be in the room. */
export interface Person {
  /** 0 where the server didn't tell it. */
  readonly nameId: number;
  readonly nickname: Nickname;
}

export function personOf(value: unknown): Person {
  const person = objectOf(value);
  const nameId = integerOf(person.nameId);
  return { nameId, nickname: readNickname(person.nickname, nameId) };
}

/** Whoever did what an event tells of, however it names them; "" for nobody. */
export function actorOf({ actorNickname, actor }: JsonObject): Nickname {
  const { nickname: named, nameId } = isJsonObject(actor) ? actor : { nickname: actor };
  const written = pickText({ actorNickname, named }, 'actorNickname', 'named');
  return readNickname(written, integerOf(nameId));
}

interface Fact<Value> {
  /** What servers of several ages call it; the first name counts most. */
  readonly names: readonly string[];
  /** They are looked for name by name, each in the member's map and then in its profile. */
  readonly isByName?: boolean;
  /** undefined when the value says nothing. */
  readonly read: (value: unknown) => Value | undefined;
  /** What a value that says nothing makes of the field; undefined leaves it as it is. */
  readonly blank: Value | undefined;
}

function fact<Value>(
  names: string,
  read: (value: unknown) => Value | undefined,
  blank?: Value,
): Fact<Value> {
  return {
    names: names.split(' '),
    // Some servers send null under the names that they don't use.
    read: (value) => (value === null ? undefined : read(value)),
    blank,
  };
}

const byName = <Value>(...of: Parameters<typeof fact<Value>>): Fact<Value> => ({
  ...fact(...of),
  isByName: true,
});

const truth = (names: string) => fact(names, truthOf, false);

function usableText(value: unknown): string | undefined {
  const text = textOf(value);
  return isUsable(text) ? text : undefined;
}

/** Some servers keep it encoded as a whole, with its slashes. */
function photoAddress(value: unknown): string | undefined {
  const text = usableText(value);
  return text === undefined || /^https?:\/\//i.test(text) ? text : tryDecodeUri(text);
}

function usableNumber(value: unknown): number | undefined {
  return isUsable(textOf(value)) ? integerOf(value) : undefined;
}

/** Who it is, and what they may do here, are read of more than one value. */
type ReadTogether = 'nameId' | keyof Named | 'rank' | 'isOwner' | 'rights';

/** How each of the other fields is read that servers tell. */
const FACTS: {
  readonly [Field in Exclude<keyof Member, ReadTogether | 'recentlyJoined'>]: Fact<Member[Field]>;
} = {
  avatarIcon: byName('icon usicon userIcon', usableText, '0'),
  avatarUrl: byName('imageUrl avatarUrl image avatar_url image_url', photoAddress, ''),
  statusText: byName('state status tx_state', usableText, ''),
  statusIcon: byName('stateCode state_code ic_state legacyState', usableNumber, 0),
  countryId: byName('idContry id_contry countryId country_id', usableText, ''),
  countryAr: byName('arContry ar_contry countryAr country_ar con_ar', usableText, ''),
  countryEn: byName('enContry en_contry countryEn country_en country con_eng', usableText, ''),
  deviceType: byName('deviceType device_type platform', usableText, ''),
  background: byName('back coverUrl cover_url', usableText, ''),
  nameColorType: byName('colorTp color_tp nameColorTp name_color_tp', usableText, '0'),
  entranceEffect: byName(
    'entryFxId entry_fx_id entryFx entry_fx entryEffect entry_effect',
    usableText,
    '',
  ),
  tier: fact(
    'fileType file_type clrType clr_type USclr_type profileType profile_type fileClass file_class S16',
    tierOf,
    0,
  ),
  micPlace: fact('onMic', (onMic) => (onMic === true ? 1 : 0), 0),
  isCameraOn: truth('cameraOn'),
  writingBlocked: truth('noText no_text USno_text'),
  textMuted: truth('muteText mute_text muted'),
  privateMuted: truth('mutePrivate mute_private'),
  audioMuted: truth('muteAudio mute_audio'),
  cameraMuted: truth('muteCamera mute_camera'),
  micSelfMuted: truth('micSelfMuted'),
  outputMuted: truth('outputMuted output_muted'),
  storyCount: fact('storyCount story_count stories stor S22', (count) =>
    Math.min(Math.max(integerOf(count), 0), 9999),
  ),
};

const BY_NAME = new Map(
  Object.entries(FACTS).flatMap(([field, fact]) =>
    fact.names.map((name) => [name, { field, ...fact }] as const),
  ),
);

/** An empty value under these names leaves the field as it is. */
const SILENT_WHEN_EMPTY = new Set(['image', 'avatar_url', 'con_ar', 'con_eng']);

/** Whether one of the maps has the fact under a better name. */
function isOutranked(
  maps: readonly JsonObject[],
  name: string,
  { names, read }: Fact<unknown>,
): boolean {
  for (const better of names) {
    if (better === name) return false;
    if (maps.some((map) => better in map && read(map[better]) !== undefined)) return true;
  }
  return false;
}

/** One pass over what the map holds, which is far less than all that it could hold. */
function readFacts(told: Record<string, unknown>, map: unknown, profile?: unknown): void {
  if (!isJsonObject(map)) return;
  const alone = [map];
  const both = isJsonObject(profile) ? [map, profile] : alone;
  for (const name in map) {
    const fact = BY_NAME.get(name);
    if (!fact || map[name] === undefined) continue;
    if (isOutranked(fact.isByName ? both : alone, name, fact)) continue;
    const found = fact.read(map[name]);
    if (found !== undefined) told[fact.field] = found;
    else if (fact.blank !== undefined && !SILENT_WHEN_EMPTY.has(name)) {
      told[fact.field] ??= fact.blank;
    }
  }
}

/** Null where that is all that was told, which takes away what there was. */
function firstGiven(...values: readonly unknown[]): unknown {
  return values.find((value) => value !== undefined && value !== null) ?? values.find(isNull);
}
const isNull = (value: unknown) => value === null;

/** The member's authority in the room, when the map brings one. */
export function authorityOf({ legacyAuthority, authority }: JsonObject): JsonObject | undefined {
  if (isJsonObject(legacyAuthority)) return legacyAuthority;
  return isJsonObject(authority) ? authority : undefined;
}

/** What a member's map tells. The map itself counts more than its profile, its authority least. */
export function readMember(member: JsonObject, authority = authorityOf(member)): MemberUpdate {
  const told: MemberUpdate = {};
  readFacts(told, authority);
  readFacts(told, member.legacyProfile);
  readFacts(told, member.profile);
  readFacts(told, member, member.profile);
  if (isChosenStatus(told.statusText)) {
    told.statusIcon = Number(told.statusText) || told.statusIcon || 0;
    told.statusText = '';
  }
  const rank = firstGiven(authority?.rank, authority?.type, member.rank, member.type);
  if (rank !== undefined) {
    told.rank = integerOf(rank);
    told.isOwner = told.rank === OWNER_RANK;
  }
  const rights = firstGiven(authority?.sla7yat, member.sla7yat);
  if (rights !== undefined) told.rights = textOf(rights);
  return told;
}

/** One of the statuses that everybody can choose travels as its number where others have their words. */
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

/** The account's tier, 0 to 7, of a digit or of the tier's name. */
export function tierOf(value: unknown): number {
  const tier = textOf(value);
  if (/^[0-7]$/.test(tier)) return Number(tier);
  return TIERS.get(tier.toUpperCase().replace(/[\s-]+/g, '_')) ?? 0;
}
