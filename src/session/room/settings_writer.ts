import type { RoomSettings } from '../../model/room_settings';
import { decodeEntities, escapeTags } from '../../text/html_tokenizer';
import { type JsonObject, textOf } from '../../text/lenient_json';
import { opaqueColor } from '../../ui/colors';
import { LOCKS, TALK_POLICIES } from './settings_reader';

/** Separates the lines of a plain welcome text on the server. One in HTML has `<br>`. */
const LINE_BREAK = '↕↕↕';

const digit = (isOn: boolean) => (isOn ? '1' : '0');
const policy = (value: RoomSettings['talkPolicy']) => String(TALK_POLICIES.indexOf(value));
/** Removes separators at which older clients would cut off the text. */
const plainLine = (text: string) => escapeTags(text.replace(/\*Sfile?|<Mv\(@\)Mv>/g, ' ').trim());
/** Encodes angle brackets in a web address. An "&" must stay unchanged. */
const address = (text: string) => text.trim().replace(/[<>]/g, encodeURIComponent);

/** How text that a user has typed is encoded for the server. */
const TEXT_ENCODERS: Readonly<Record<TextSetting, (text: string) => string>> = {
  welcomeText: (text: string) => escapeTags(text.trim()).replaceAll('\n', LINE_BREAK),
  description: plainLine,
  externalImageUrl: address,
  lockMessage: plainLine,
};

/** Converts the value of each setting to its wire fields. */
const FIELD_WRITERS = {
  welcomeText: (text: string) => ({ titel_2: text, title_2: text }),
  color(color: string) {
    const style = (opaqueColor(color) ?? color).toLowerCase();
    return { style_mob: style, style_room: style, color_1: style };
  },
  talkPolicy: (value: RoomSettings['talkPolicy']) => ({ talk_setting: policy(value) }),
  guestTalkSeconds: (seconds: number) => ({ talk_1: String(seconds) }),
  memberTalkSeconds: (seconds: number) => ({ talk_2: String(seconds) }),
  adminTalkSeconds: (seconds: number) => ({ talk_3: String(seconds) }),
  superAdminTalkSeconds: (seconds: number) => ({ talk_4: String(seconds) }),
  masterTalkSeconds: (seconds: number) => ({ talk_5: String(seconds) }),
  cameraPolicy: (value: RoomSettings['cameraPolicy']) => ({ cam_set1: policy(value) }),
  cameraViewPolicy: (value: RoomSettings['cameraPolicy']) => ({ cam_set2: policy(value) }),
  smileGroupsAllowed: (groups: RoomSettings['smileGroupsAllowed']) =>
    Object.fromEntries(
      groups.flatMap((isOn, i) => (isOn === null ? [] : [[`sml_${i + 1}`, digit(isOn)]])),
    ),
  smilesAllowed: (isOn: boolean) => ({ sml_allow: digit(isOn) }),
  privatePolicy: (value: RoomSettings['privatePolicy']) => ({ private_set: policy(value) }),
  warningsBlocked: (isOn: boolean) => ({ alertset: digit(isOn) }),
  canAddMasters: (isOn: boolean) => ({ master_add: digit(isOn) }),
  masterSettingsEnabled: (isOn: boolean) => ({ master_set: digit(isOn) }),
  description: (text: string) => ({ disable_user1: text }),
  externalImageUrl: (text: string) => ({ url_setting: text }),
  lock: (lock: RoomSettings['lock']) => ({ room_look_set: String(LOCKS.indexOf(lock)) }),
  lockMessage: (text: string) => ({ room_look_msg: text }),
};

export type WritableSetting = keyof typeof FIELD_WRITERS;

/** The settings that contain text typed by users. */
export type TextSetting = Exclude<
  { [Name in WritableSetting]: string extends RoomSettings[Name] ? Name : never }[WritableSetting],
  'color'
>;

function withTexts<Some extends Partial<RoomSettings>>(
  settings: Some,
  convert: (text: string, field: TextSetting) => string,
): Some {
  const texts = (Object.keys(TEXT_ENCODERS) as TextSetting[]).flatMap((field) => {
    const text = settings[field];
    return text === undefined ? [] : [[field, convert(text, field)]];
  });
  return { ...settings, ...Object.fromEntries(texts) };
}

/** The line breaks that servers send. */
const LINE_BREAKS = /↕↕↕|<br\s*\/?>/gi;
const isHtml = (text = '') => /<[a-z/][^>]*>/i.test(text.replace(LINE_BREAKS, ''));

/**
 * Encodes settings for the server. Values of `original` that haven't changed are sent back as received.
 * Text that was received as HTML is edited with its tags and stays HTML.
 */
export function encodeSettings(
  typed: Partial<RoomSettings>,
  original: Partial<RoomSettings> = {},
): JsonObject {
  const encode = (text: string, field: TextSetting) =>
    isHtml(original[field]) ? text.trim().replaceAll('\n', '<br>') : TEXT_ENCODERS[field](text);
  const settings = { ...original, ...withTexts(typed, encode) };
  const writers = Object.entries(FIELD_WRITERS) as [
    WritableSetting,
    (value: never) => JsonObject,
  ][];
  const written = writers.map(([field, write]) =>
    settings[field] === undefined ? {} : write(settings[field] as never),
  );
  return Object.assign({}, ...written);
}

/** Encodes a single setting, selected by the name of its wire field. */
export function encodeSetting(
  key: string,
  typed: Partial<RoomSettings>,
  original?: Partial<RoomSettings>,
): string {
  return textOf(encodeSettings(typed, original)[key]);
}

/** Decodes the texts in the settings, so that the user can edit them as they were typed. */
export function decodeTextSettings<Some extends Partial<RoomSettings>>(settings: Some): Some {
  return withTexts(settings, (text) => decodeEntities(text.replace(LINE_BREAKS, '\n')));
}
