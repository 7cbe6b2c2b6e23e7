import type { RoomLock } from '../../model/directory';
import type { Policy, RoomSettings } from '../../model/room_settings';
import {
  booleanOf,
  integerOrNull,
  isUsable,
  type JsonObject,
  objectOf,
  textOf,
} from '../../text/lenient_json';
import { decodeRoomLabel } from '../../text/room_label';

// The server sends each of these values as its index in the list.
const POLICIES: readonly Policy[] = ['everybody', 'members', 'admins', 'nobody'];
export const TALK_POLICIES: readonly RoomSettings['talkPolicy'][] = [...POLICIES, 'fourSeats'];
export const LOCKS: readonly RoomLock[] = ['open', 'closed', 'door'];

/** Some servers put the alpha value in front of the color. */
const COLOR = /^#?([0-9a-f]{2})?[0-9a-f]{6}$/i;
const LEGACY_GRAY = '#AFAFAF';
/** Used until the server or the user has set which groups of smiles are allowed. */
export const UNKNOWN_SMILE_GROUPS: RoomSettings['smileGroupsAllowed'] = [
  null,
  null,
  null,
  null,
  null,
];
const WELCOME_KEYS = 'titel_2 title_2 legacy_style_text welcome welcomeText';
/** In old rooms, the fields for the welcome text may contain a color or a single-digit setting instead. */
const isWelcome = (text: string) => !/^#?[0-9a-f]{6,8}$|^[0-4]$/i.test(text);

/**
 * Reads the settings in a room's JSON data, except those that are missing or null. Values in nested objects
 * are used only if the outer object has none.
 */
export function readRoomSettings(
  data: JsonObject,
  before?: Partial<RoomSettings>,
): Partial<RoomSettings> {
  const maps = mapsOf(data);
  return readMaps(maps, maps.slice(0, 2), before);
}

/** Reads the settings that the room's staff can edit. Here, values in the innermost object take precedence. */
export function readEditedSettings(
  data: JsonObject,
  before: Partial<RoomSettings>,
): Partial<RoomSettings> {
  const maps = mapsOf(data).reverse();
  return readMaps(maps, maps, before);
}

function mapsOf(data: JsonObject): JsonObject[] {
  const legacy = objectOf(data.legacy);
  return [data, legacy, objectOf(legacy.override)];
}

/**
 * Reads settings from several JSON objects, of which the first take precedence. Multiple-choice settings
 * and the color are read only from the objects in `current`.
 */
function readMaps(
  all: readonly JsonObject[],
  current: readonly JsonObject[],
  { smileGroupsAllowed: groupsBefore = UNKNOWN_SMILE_GROUPS }: Partial<RoomSettings> = {},
): Partial<RoomSettings> {
  const read = <Value>(keys: string, convert: (text: string) => Value) => {
    const found = firstText(keys, all);
    return found === undefined ? undefined : convert(found);
  };
  const readNumber = (key: string) => read(key, integerOrNull) ?? undefined;
  /** Servers send an empty string for a text that the room doesn't have. */
  const isEmpty = (key: string) => all.some((map) => map[key] === '');
  const readText = (key: string) => read(key, textOf) ?? (isEmpty(key) ? '' : undefined);
  const readWelcome = () => {
    // If these fields contain only other values, the welcome text is unknown.
    if (read(WELCOME_KEYS, textOf)) return firstText(WELCOME_KEYS, all, isWelcome);
    return isEmpty('titel_2') || isEmpty('title_2') ? '' : undefined;
  };
  /** Reads a multiple-choice setting, which is sent as a single digit. Any other value is ignored. */
  const readChoice = <Choice>(keys: string, choices: readonly Choice[]): Choice | undefined => {
    const isChoice = (digit: string) => /^\d$/.test(digit) && Number(digit) < choices.length;
    const found = firstText(keys, current, isChoice);
    return found === undefined ? undefined : choices[Number(found)];
  };
  const readGroups = () => {
    const groups = groupsBefore.map((_, index) => read(`sml_${index + 1}`, isNotOff));
    const hasAny = groups.some((allowed) => allowed !== undefined);
    return hasAny ? groups.map((allowed, i) => allowed ?? groupsBefore[i]!) : undefined;
  };

  return withoutUndefined({
    nameAr: read('name_ar nameAr', decodeRoomLabel),
    nameEn: read('name_en nameEn', decodeRoomLabel),
    capacity: readNumber('size'),
    number: read('number roomNo', textOf),
    welcomeText: readWelcome(),
    color: readColor(current),
    talkPolicy: readChoice('talk_setting tkchk', TALK_POLICIES),
    guestTalkSeconds: readNumber('talk_1'),
    memberTalkSeconds: readNumber('talk_2'),
    adminTalkSeconds: readNumber('talk_3'),
    superAdminTalkSeconds: readNumber('talk_4'),
    masterTalkSeconds: readNumber('talk_5'),
    cameraPolicy: readChoice('cam_set1 camchk', POLICIES),
    cameraViewPolicy: readChoice('cam_set2', POLICIES),
    privatePolicy: readChoice('private_set prvset', POLICIES),
    smileGroupsAllowed: readGroups(),
    smilesAllowed: read('sml_allow', isNotOff),
    canAddMasters: read('master_add', booleanOf),
    masterSettingsEnabled: read('master_set', booleanOf),
    lock: readChoice('room_look_set', LOCKS),
    lockMessage: readText('room_look_msg'),
    externalImageUrl: readText('url_setting'),
    description: readText('disable_user1'),
    warningsBlocked: read('alertset', booleanOf),
  });
}

function withoutUndefined(
  settings: {
    readonly [Field in keyof RoomSettings]: RoomSettings[Field] | undefined;
  },
): Partial<RoomSettings> {
  return Object.fromEntries(Object.entries(settings).filter(([, value]) => value !== undefined));
}

/**
 * The first usable text under one of these keys. Each key is looked up in all objects before the next key
 * is tried.
 */
function firstText(
  keys: string,
  maps: readonly JsonObject[],
  isValid: (text: string) => boolean = () => true,
): string | undefined {
  for (const key of keys.split(' ')) {
    for (const map of maps) {
      const text = textOf(map[key]);
      if (isUsable(text) && isValid(text)) return text;
    }
  }
  return undefined;
}

const isNotOff = (value: string) => !/^(0|false)$/i.test(value);

function readColor(maps: readonly JsonObject[]): string | undefined {
  const isStyle = (text: string) => text === '1' || COLOR.test(text);
  const style = firstText('style_mob style_room color_1 legacy_style_code', maps, isStyle);
  return style === '1' ? LEGACY_GRAY : style;
}
