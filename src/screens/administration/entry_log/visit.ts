import { tr } from '../../../i18n/translations';
import type { Nickname } from '../../../model/nicknames';
import type { PersonIdentifiers } from '../../../remote/operations';
import { readMember } from '../../../session/member_reader';
import { decodeNickname } from '../../../text/decode_nickname';
import { firstOf, integerOf, type JsonObject, textOf } from '../../../text/lenient_json';
import { formatServerTime } from '../../../text/server_date';
import { countryName } from '../../shared/country_flag';
import { durationText } from '../duration_text';
import { maskedAddress } from '../masked_address';
import type { Facts } from '../paged_list/facts';

/** An entry in the entry log: one person's visit to the room. Strings are "" if the server doesn't send them. */
export interface Visit extends PersonIdentifiers {
  /** The name to display; `name` is what the server sent. */
  readonly shownName: Nickname;
  readonly isInside: boolean;
  readonly entered: string;
  readonly left: string;
  /** The name of the country in the user's language. */
  readonly shownCountry: string;
  /** Two capital letters. */
  readonly countryCode: string;
  /** The duration as shown to the user, such as "1 h 5 min". */
  readonly duration: string;
  /** The IP address, masked. */
  readonly shownIp: string;
  /** Whether the server hides the visitor's identity, so that this entry can't be used for a ban. */
  readonly isProtected: boolean;
  /** The rank as the server sent it. */
  readonly type: string;
  readonly rank: number;
  readonly nameColorType: string;
  readonly avatarIcon: string;
  readonly avatarUrl: string;
}

export function parseVisit(data: JsonObject): Visit {
  const read = (...keys: readonly string[]) => textOf(firstOf(data, ...keys));
  const left = read('outDate', 'out_date');
  const isInside = readInside(data.open, left);
  const countries = [
    read('country'),
    read('countryAr', 'con_ar', 'ar_contry'),
    read('countryEn', 'con_en', 'en_contry'),
  ].filter((name) => name !== '-');
  const country = countries.find(Boolean) ?? '';
  const countryCode = read('countryCode', 'country_code').toUpperCase();
  const ip = read('ip');
  const device = read('device', 'hdd');
  const serverMaskedIp = read('ipMasked', 'ip_masked');
  const name = read('name', 'nickname');
  return {
    name,
    shownName: decodeNickname(name),
    isInside,
    entered: formatServerTime(read('inDate', 'in_date')),
    left: isInside ? '' : formatServerTime(left),
    country,
    shownCountry: countryName(countryCode, ...countries),
    countryCode,
    duration: readDuration(data, isInside),
    ip,
    shownIp: serverMaskedIp || maskedAddress(ip),
    // Some servers send punctuation or zeros for unknown devices. These are removed, because the visitors would
    // otherwise seem to share a device.
    device: device.replace(/^[-0.:]+$/, ''),
    cpu: read('cpu', 'proses'),
    isProtected:
      device === 'محمي' || /محمي|hidden/i.test(serverMaskedIp) || /^(مخفي|hidden)$/i.test(country),
    type: read('type'),
    rank: integerOf(firstOf(data, 'type', 'rank', 'roomRank', 'room_rank')),
    nameColorType: read('colorTp', 'color_tp', 'clr_type', 'colorType'),
    avatarIcon: read('icon', 'usicon', 'userIcon', 'user_icon'),
    avatarUrl: readMember(data).avatarUrl ?? '',
  };
}

function readInside(open: unknown, left: string): boolean {
  if (typeof open === 'boolean') return open;
  if (typeof open === 'number') return open !== 0;
  return /^(0|null)?$/i.test(left);
}

function readDuration(data: JsonObject, isInside: boolean): string {
  const seconds = Math.trunc(Number(firstOf(data, 'durationSeconds', 'duration_seconds')));
  if (seconds > 0) return durationText(seconds);
  const label = textOf(firstOf(data, 'durationLabel', 'duration_label', 'duration'));
  return label || (isInside ? tr('inside_now') : '');
}

export function visitFacts(visit: Visit): Facts {
  return [
    [tr('fact_name'), visit.shownName],
    [tr('fact_status'), tr(visit.isInside ? 'inside_now' : 'has_left')],
    [tr('fact_entry'), visit.entered],
    [tr('fact_exit'), visit.left],
    [tr('fact_country'), visit.shownCountry],
    [tr('fact_duration'), visit.duration],
    [tr('fact_ip'), visit.shownIp],
  ];
}

/** The searchable text of a visit. */
export function visitSearchText(visit: Visit): string {
  const { shownName, country, shownCountry, ip, shownIp, device, duration, entered, left } = visit;
  return [shownName, country, shownCountry, ip, shownIp, device, duration, entered, left].join(
    '\n',
  );
}

/** The details to copy to the clipboard for a visit to this room. */
export function visitFactsToCopy(visit: Visit, roomNumber: string): Facts {
  return [
    ['', visit.shownName || '-'],
    [tr('fact_status'), tr(visit.isInside ? 'inside_now' : 'has_left')],
    [tr('fact_entry'), visit.entered],
    [tr('fact_exit'), visit.left],
    [tr('fact_country'), visit.shownCountry],
    [tr('fact_duration'), visit.duration || '—'],
    ['IP', visit.shownIp || '—'],
    [tr('fact_device'), visit.device],
    ['CPU', visit.cpu],
    [tr('fact_type'), visit.type],
    [tr('fact_room'), roomNumber],
  ];
}
