import { tr } from '../../../i18n/translations';
import type { Nickname } from '../../../model/nicknames';
import type { PersonIdentifiers } from '../../../remote/operations';
import { decodeNickname } from '../../../text/decode_nickname';
import { firstOf, type JsonObject, textOf } from '../../../text/lenient_json';
import { formatServerTime } from '../../../text/server_date';
import { countryName } from '../../shared/country_flag';
import { banDurationText } from '../duration_text';
import { maskedBanAddress } from '../masked_address';
import type { Facts } from '../paged_list/facts';

/** A ban. Strings are "" if the server doesn't send them. */
export interface Ban extends PersonIdentifiers {
  readonly id: string;
  /** The name to display; `name` is what the server sent. */
  readonly shownName: Nickname;
  /** The kind of ban, as named by the server. */
  readonly scope: string;
  /** The server's own label for the kind of ban; "" if the app should use its own. */
  readonly label: string;
  readonly by: 'address' | 'device';
  /** Whether this is a server ban, which only higher ranks can lift. */
  readonly isAtServer: boolean;
  readonly admin: Nickname;
  readonly date: string;
  readonly room: string;
  /** The duration as shown to the user, such as "2 h". */
  readonly duration: string;
}

/** Old servers use column numbers such as `s1` as field names. */
export function parseBan(data: JsonObject): Ban {
  const read = (...keys: readonly string[]) => {
    const text = textOf(firstOf(data, ...keys));
    return text === '-' ? '' : text;
  };
  // Old servers send the scope in the field that others use for the moderator's reason.
  const explicitScope =
    read('scope', 'ban_scope').toUpperCase() || parseScope(read('reason', 's9'));
  const kind = parseScope(explicitScope) || read('kind', 'type').toUpperCase();
  const by = kind.includes('IP') ? 'address' : 'device';
  const scope = explicitScope || (by === 'address' ? 'BLOCK_IP' : 'BLOCK_ID');
  const name = read('name', 'nickname', 's1');
  return {
    id: read('id'),
    name,
    shownName: decodeNickname(name),
    country: read('country', 's0', 'con_eng', 's3'),
    date: formatServerTime(read('date', 's5', 'created_at', 'time')),
    by,
    scope,
    label: '',
    isAtServer: ['BAND_IP', 'BAND_PC', 'BAND_ID'].includes(scope),
    ip: decodeHex(read('ip', 's2')),
    device: read('device', 'hdd', 's6'),
    cpu: read('cpu', 's7'),
    admin: decodeNickname(read('admin', 's4')),
    room: read('room'),
    duration: readDuration(read('duration', 'duration_label', 'tm', 's8')),
  };
}

/** Returns the scope described by a string such as "BAND_PC", "block ip" or "IP"; "" for any other string. */
function parseScope(text: string): string {
  const [, prefix = 'BLOCK', subject] =
    /^(?:(BLOCK|BAND)[_ ])?(IP|ID|PC)$/.exec(text.toUpperCase()) ?? [];
  return subject ? `${prefix}_${subject}` : '';
}

function readDuration(text: string): string {
  if (/\D/.test(text)) return text;
  return Number(text) > 0 ? banDurationText(Number(text)) : tr('not_specified');
}

/** Some servers send addresses as hexadecimal character codes. */
function decodeHex(text: string): string {
  if (text.length < 6 || !/^([0-9a-f]{2})+$/i.test(text)) return text;
  const bytes = text.match(/../g)!.map((byte) => Number.parseInt(byte, 16));
  return new TextDecoder().decode(new Uint8Array(bytes));
}

/** Identifies the banned person and the kind of ban. */
export const bannedKey = ({ id, scope, name, ip, device, cpu }: Ban): string =>
  `${scope} ${[name, ip, device, cpu].join('\n').trim() || id}`;

/** Identifies the ban itself: the same person may be banned several times. */
export const banKey = (ban: Ban): string => `${bannedKey(ban)}\n${ban.id || ban.date}`;

export function banLabel({ label, by, isAtServer }: Ban): string {
  if (label) return label;
  if (isAtServer) return tr(by === 'address' ? 'ban_of_server_ip' : 'ban_of_server_device');
  return tr(by === 'address' ? 'ban_of_ip' : 'ban_of_device');
}

/** A short label for the kind of ban, shown on the ban's card. */
export function banBadge({ label, by, isAtServer }: Ban): string {
  if (label) return label;
  if (by === 'address') return tr('ban_of_ip');
  return tr(isAtServer ? 'ban_badge_server_device' : 'ban_of_device');
}

export function banFacts(ban: Ban): Facts {
  return [
    [tr('fact_type'), banLabel(ban)],
    [tr('fact_name'), ban.shownName],
    [tr('fact_ip'), maskedBanAddress(ban.ip)],
    [tr('fact_admin'), ban.admin],
    [tr('fact_country'), countryName('', ban.country)],
    [tr('fact_date'), ban.date],
    [tr('fact_ban_duration'), ban.duration],
  ];
}

/** The details to copy to the clipboard for a ban from this room. */
export function factsToCopy(ban: Ban, roomNumber: string): Facts {
  const facts = banFacts(ban).map(([label, value]) => [label, value || '-'] as const);
  return [[tr('fact_room'), ban.room || roomNumber], ...facts];
}
