import type { RoomLock } from '../../model/directory';
import type { Policy, RoomSettings } from '../../model/room_settings';
import { type Data, integerOf, isUsable, mapOf, textOf } from '../../text/lenient';
import { isWelcome } from '../system_lines';

// Each of these travels as the digit of its place.
const POLICIES: readonly Policy[] = ['everybody', 'members', 'admins', 'nobody'];
export const TALK_POLICIES: readonly RoomSettings['talkPolicy'][] = [...POLICIES, 'fourSeats'];
export const LOCKS: readonly RoomLock[] = ['open', 'closed', 'door'];

const COLOR = /^#?[0-9a-f]{6,8}$/i;
const OLD_GREY = '#AFAFAF';
const WELCOME_NAMES = 'titel_2 title_2 legacy_style_text';

/** Reads the settings that a room's map holds; what it leaves out stays as it was. */
export function readRoomSettings(data: Data, before: RoomSettings): RoomSettings {
  const legacy = mapOf(data.legacy);
  const current = [data, legacy];
  const all = [...current, mapOf(legacy.override)];

  const read = <Value>(names: string, otherwise: Value, convert: (text: string) => Value) => {
    const told = firstText(names, all);
    return told === undefined ? otherwise : convert(told);
  };
  /** A room without the text sends it empty. */
  const otherwiseText = (names: string, before: string) =>
    names.split(' ').some((name) => all.some((map) => map[name] === '')) ? '' : before;
  const readText = (name: string, before: string) =>
    read(name, otherwiseText(name, before), textOf);
  /** One digit of a few; anything else is no choice. */
  const choose = <Choice>(names: string, otherwise: Choice, choices: readonly Choice[]): Choice => {
    const isChoice = (digit: string) => /^\d$/.test(digit) && Number(digit) < choices.length;
    const told = firstText(names, current, isChoice);
    return told === undefined ? otherwise : choices[Number(told)]!;
  };

  return {
    nameAr: read('name_ar nameAr', before.nameAr, textOf),
    nameEn: read('name_en nameEn', before.nameEn, textOf),
    capacity: read('size', before.capacity, integerOf),
    number: read('number roomNo', before.number, textOf),
    welcomeText:
      firstText(WELCOME_NAMES, current, isWelcome) ??
      otherwiseText(WELCOME_NAMES, before.welcomeText),
    color: readColor(current) ?? before.color,
    talkPolicy: choose('talk_setting tkchk', before.talkPolicy, TALK_POLICIES),
    guestTalkSeconds: read('talk_1', before.guestTalkSeconds, integerOf),
    memberTalkSeconds: read('talk_2', before.memberTalkSeconds, integerOf),
    adminTalkSeconds: read('talk_3', before.adminTalkSeconds, integerOf),
    superAdminTalkSeconds: read('talk_4', before.superAdminTalkSeconds, integerOf),
    masterTalkSeconds: read('talk_5', before.masterTalkSeconds, integerOf),
    cameraPolicy: choose('cam_set1 camchk', before.cameraPolicy, POLICIES),
    cameraViewPolicy: choose('cam_set2', before.cameraViewPolicy, POLICIES),
    privatePolicy: choose('private_set prvset', before.privatePolicy, POLICIES),
    smileGroupsAllowed: before.smileGroupsAllowed.map((allowed, index) =>
      read(`sml_${index + 1}`, allowed, isNotOff),
    ),
    smilesAllowed: read('sml_allow', before.smilesAllowed, isNotOff),
    canAddMasters: read('master_add', before.canAddMasters, isOn),
    masterSettingsEnabled: read('master_set', before.masterSettingsEnabled, isOn),
    lock: choose('room_look_set', before.lock, LOCKS),
    lockMessage: readText('room_look_msg', before.lockMessage),
    externalImageUrl: readText('url_setting', before.externalImageUrl),
    description: readText('disable_user1', before.description),
    warningsBlocked: read('alertset', before.warningsBlocked, isOn),
  };
}

/** The first usable text that the maps hold under these names, the best name first. */
function firstText(
  names: string,
  maps: readonly Data[],
  isGood: (text: string) => boolean = () => true,
): string | undefined {
  for (const name of names.split(' ')) {
    for (const map of maps) {
      const text = textOf(map[name]);
      if (isUsable(text) && isGood(text)) return text;
    }
  }
  return undefined;
}

const isOn = (digit: string) => digit === '1';
const isNotOff = (digit: string) => digit !== '0';

function readColor(maps: readonly Data[]): string | undefined {
  const isStyle = (text: string) => text === '1' || COLOR.test(text);
  const style = firstText('style_mob style_room color_1 legacy_style_code', maps, isStyle);
  return style === '1' ? OLD_GREY : style;
}
