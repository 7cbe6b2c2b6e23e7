import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from '../../model/room_settings';
import { readRoomSettings } from '../../session/room/settings_reader';
import {
  decodeTextSettings,
  type TextSetting,
  type WritableSetting,
} from '../../session/room/settings_writer';
import { bidiIsolate } from '../../text/bidi';
import { isUsable, type JsonObject, textOf } from '../../text/lenient_json';
import { settingLabel, settingText } from '../administration/settings/setting_field';

/** The settings that are free text, with their labels. */
export const TEXT_SETTINGS: Readonly<Record<TextSetting, TranslationKey>> = {
  lockMessage: 'door_message',
  description: 'room_description',
  externalImageUrl: 'room_picture_link',
  welcomeText: 'room_welcome',
};
export const isText = (roomSetting: Setting['roomSetting']): roomSetting is TextSetting =>
  roomSetting in TEXT_SETTINGS;

interface SettingCard {
  /** The key under which the setting is sent. */
  readonly key: string;
  readonly label: TranslationKey;
  /** Distinguishes settings that share a label. */
  readonly number?: number;
  readonly lines?: number;
}

export interface Setting extends SettingCard {
  /** The corresponding setting on the room's administration screen. */
  readonly roomSetting: OwnerSetting;
}

/** Smile groups can be changed only in the room. */
type OwnerSetting = Exclude<WritableSetting, 'smileGroupsAllowed'>;

/** The settings that an owner can change without entering the room, in this order. */
const CARDS: Readonly<Record<OwnerSetting, readonly SettingCard[]>> = {
  talkPolicy: [{ key: 'talk_setting', label: 'owner_set_talk' }],
  guestTalkSeconds: [{ key: 'talk_1', label: 'owner_set_talk_of', number: 1 }],
  memberTalkSeconds: [{ key: 'talk_2', label: 'owner_set_talk_of', number: 2 }],
  adminTalkSeconds: [{ key: 'talk_3', label: 'owner_set_talk_of', number: 3 }],
  superAdminTalkSeconds: [{ key: 'talk_4', label: 'owner_set_talk_of', number: 4 }],
  masterTalkSeconds: [{ key: 'talk_5', label: 'owner_set_talk_of', number: 5 }],
  cameraPolicy: [{ key: 'cam_set1', label: 'owner_set_camera', number: 1 }],
  cameraViewPolicy: [{ key: 'cam_set2', label: 'owner_set_camera', number: 2 }],
  smilesAllowed: [{ key: 'sml_allow', label: 'section_smiles' }],
  privatePolicy: [{ key: 'private_set', label: 'section_private' }],
  warningsBlocked: [{ key: 'alertset', label: 'owner_set_alerts' }],
  canAddMasters: [{ key: 'master_add', label: 'owner_set_master_add' }],
  masterSettingsEnabled: [{ key: 'master_set', label: 'owner_set_master' }],
  lock: [{ key: 'room_look_set', label: 'owner_set_lock' }],
  lockMessage: [{ key: 'room_look_msg', label: 'owner_set_lock_message', lines: 5 }],
  description: [{ key: 'disable_user1', label: 'owner_set_user' }],
  externalImageUrl: [{ key: 'url_setting', label: 'owner_set_links' }],
  color: [
    { key: 'style_mob', label: 'owner_set_phone_style' },
    { key: 'style_room', label: 'owner_set_room_style' },
  ],
  welcomeText: [{ key: 'titel_2', label: 'owner_set_title', lines: 5 }],
};

export const SETTINGS: readonly Setting[] = (Object.keys(CARDS) as OwnerSetting[]).flatMap(
  (roomSetting) => CARDS[roomSetting].map((card) => ({ ...card, roomSetting })),
);

export const labelOf = ({ label, number }: Setting) => tr(label, number ? { number } : {});

const parseValue = ({ key }: Setting, value: string) => readRoomSettings({ [key]: value });

/** Whether the app can interpret the value. */
export const isKnownValue = (setting: Setting, value: string) =>
  setting.roomSetting in parseValue(setting, value);

/** The setting's value on the server; undefined if it has none. Only free-text settings can be empty. */
export function serverValue(
  { key, roomSetting }: Setting,
  settings: JsonObject,
): string | undefined {
  const value = textOf(settings[key]);
  return isUsable(value) || (isText(roomSetting) && settings[key] === '') ? value : undefined;
}

/** Completes the settings that the server sent. Those that it left out keep their last known value. */
export function withLastKnown(received: JsonObject, known: JsonObject): JsonObject {
  const missing = SETTINGS.filter(
    (one) => serverValue(one, received) === undefined && one.key in known,
  );
  return { ...received, ...Object.fromEntries(missing.map(({ key }) => [key, known[key]])) };
}

/** Parses the value of a single setting. Returns an empty object if there is none. */
export function readSettingValue(
  setting: Setting,
  value: string | undefined,
): Partial<RoomSettings> {
  const { roomSetting } = setting;
  if (value === undefined) return {};
  if (isText(roomSetting)) return decodeTextSettings({ [roomSetting]: value });
  // Keep an unknown choice instead of replacing it with the first known one.
  const unknown = typeof DEFAULT_ROOM_SETTINGS[roomSetting] === 'string' && {
    [roomSetting]: value,
  };
  return { ...unknown, ...parseValue(setting, value) };
}

/** The setting's label and value, in the same words as on the room's administration screen. */
export function settingDescription(setting: Setting, value?: string): string {
  const { roomSetting } = setting;
  const values = readSettingValue(setting, value);
  const label = isText(roomSetting) ? tr(TEXT_SETTINGS[roomSetting]) : settingLabel(roomSetting);
  if (!value) return label;
  const text = isText(roomSetting) ? values[roomSetting] : settingText(roomSetting, values);
  // A value that the app can't interpret is shown as the server sent it.
  return `${withColon(label)} ${bidiIsolate(text || value)}`;
}
