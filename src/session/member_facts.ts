import type { MemberRow } from '../model/members';
import { type Data, integerOf, isMap, isUsable, textOf, truthOf } from '../text/lenient';

/** The columns of a member's row that a message tells something about. */
export type ToldColumns = { -readonly [Column in keyof MemberRow]?: string };

interface Fact {
  column: keyof MemberRow;
  /** What servers of several ages call it; the first name counts most. */
  names: readonly string[];
  /** undefined when the value says nothing. */
  read: (value: unknown) => string | undefined;
  /** What a value that says nothing makes of the column. */
  blank: string;
}

function text(column: keyof MemberRow, names: string, blank = ''): Fact {
  const read = (value: unknown) => {
    const found = textOf(value);
    return isUsable(found) ? found : undefined;
  };
  return { column, names: names.split(' '), read, blank };
}

function value(
  column: keyof MemberRow,
  names: string,
  read: (value: unknown) => string = (found) => (truthOf(found) ? '1' : '0'),
): Fact {
  return { column, names: names.split(' '), read, blank: '0' };
}

const FACTS: readonly Fact[] = [
  text('USicon', 'icon usicon userIcon', '0'),
  text('USimage_url', 'imageUrl avatarUrl image avatar_url image_url'),
  text('UStx_state', 'state status tx_state'),
  text('USic_state', 'stateCode state_code ic_state legacyState', '0'),
  text('USmute_date', 'muteUntilMs mute_until_ms', '0'),
  text('USid_contry', 'idContry id_contry countryId country_id'),
  text('USar_contry', 'arContry ar_contry countryAr country_ar con_ar'),
  text('USen_contry', 'enContry en_contry countryEn country_en country con_eng'),
  text('USdevice_tp', 'deviceType device_type platform'),
  text('UsBack', 'back coverUrl cover_url'),
  text('UsColorTp', 'colorTp color_tp nameColorTp name_color_tp', '0'),
  text('entryFx', 'entryFxId entry_fx_id entryFx entry_fx entryEffect entry_effect'),
  value(
    'USclr_type',
    'fileType file_type clrType clr_type USclr_type profileType profile_type fileClass file_class S16',
    normalizeFileType,
  ),
  value('USmic', 'onMic', (onMic) => (onMic === true ? '1' : '0')),
  value('UScam', 'cameraOn'),
  value('USno_text', 'noText no_text USno_text'),
  value('USmute_tx', 'muteText mute_text muted'),
  value('USmute_pr', 'mutePrivate mute_private'),
  value('USmute_au', 'muteAudio mute_audio'),
  value('USmute_ca', 'muteCamera mute_camera'),
  value('micSelfMuted', 'micSelfMuted'),
  value('outputMuted', 'outputMuted output_muted'),
  value('storyCount', 'storyCount story_count stories stor S22', (count) =>
    String(Math.min(Math.max(integerOf(count), 0), 9999)),
  ),
];

const BY_NAME = new Map(FACTS.flatMap((fact) => fact.names.map((name) => [name, fact] as const)));

/** An empty value under these names leaves the column as it is. */
const SILENT_WHEN_EMPTY = new Set(['image', 'avatar_url', 'con_ar', 'con_eng']);

function isOutranked(map: Data, name: string, { names, read }: Fact): boolean {
  for (const better of names) {
    if (better === name) return false;
    if (better in map && read(map[better]) !== undefined) return true;
  }
  return false;
}

/** One pass over what the map holds, which is far less than all that it could hold. */
function tell(told: ToldColumns, map: unknown): void {
  if (!isMap(map)) return;
  for (const name in map) {
    const fact = BY_NAME.get(name);
    if (!fact || isOutranked(map, name, fact)) continue;
    const found = fact.read(map[name]);
    if (found !== undefined) told[fact.column] = found;
    else if (!SILENT_WHEN_EMPTY.has(name)) told[fact.column] ??= fact.blank;
  }
}

/** The member's authority in the room, when the map brings one. */
export function authorityOf({ legacyAuthority, authority }: Data): Data | undefined {
  if (isMap(legacyAuthority)) return legacyAuthority;
  return isMap(authority) ? authority : undefined;
}

/** What a member's map tells. The map itself counts more than its profile, its authority least. */
export function columnsOf(member: Data, authority = authorityOf(member)): ToldColumns {
  const told: ToldColumns = {};
  tell(told, authority);
  tell(told, member.legacyProfile);
  tell(told, member.profile);
  tell(told, member);
  const rank = authority?.rank ?? authority?.type ?? member.rank ?? member.type;
  if (rank !== undefined && rank !== null) {
    told.UStype = textOf(rank) || '0';
    told.UsOnwer = told.UStype === '10' ? '1' : '0';
  }
  const permissions = authority?.sla7yat ?? member.sla7yat;
  if (permissions !== undefined) told.USsla7yat = textOf(permissions);
  return told;
}

const FILE_TYPES = new Map([
  ...['R', 'REGISTERED', 'NORMAL', 'PROTECTED'].map((name) => [name, '1'] as const),
  ...['C', 'VIP'].map((name) => [name, '2'] as const),
  ...['VIP_BRONZE', 'BRONZE'].map((name) => [name, '3'] as const),
  ...['VIP_SILVER', 'VIP_SELVER', 'SILVER'].map((name) => [name, '4'] as const),
  ...['VIP_GOLD', 'GOLD'].map((name) => [name, '5'] as const),
  ...['VIP_DIAMOND', 'VIP_DAIMOND', 'DIAMOND'].map((name) => [name, '6'] as const),
  ...['VIP_OWNER', 'OWNER'].map((name) => [name, '7'] as const),
]);

/** The account tier "0" to "7" of a digit or of the tier's name. */
export function normalizeFileType(value: unknown): string {
  const type = textOf(value);
  if (/^[0-7]$/.test(type)) return type;
  return FILE_TYPES.get(type.toUpperCase().replace(/[\s-]+/g, '_')) ?? '0';
}

/** The account tier that a message names, "" when it names none. */
export function explicitFileType(member: Data): string {
  return columnsOf(member).USclr_type ?? '';
}
