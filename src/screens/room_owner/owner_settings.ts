import { type TranslationKey, tr, withColon } from '../../i18n/translations';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from '../../model/room_settings';
import { readRoomSettings } from '../../session/room/settings_reader';
import { asTyped } from '../../session/room/settings_writer';
import { isolated } from '../../text/isolated';
import {
  type SettingFieldName,
  settingLabel,
  settingWords,
  TALK_TIMES,
} from '../administration/settings/setting_field';

/** The texts among them, and what these are called. */
export const TEXTS = {
  lockMessage: 'door_message',
  description: 'room_description',
  externalImageUrl: 'room_picture_link',
  welcomeText: 'room_welcome',
} as const;
type TextName = keyof typeof TEXTS;
export const isText = (means: Setting['means']): means is TextName => means in TEXTS;

export interface Setting {
  /** The name under which it travels. */
  readonly key: string;
  readonly label: TranslationKey;
  /** Of several that share a label. */
  readonly number?: number;
  /** What it is in the room's own panel. */
  readonly means: SettingFieldName | TextName;
  readonly lines?: number;
}

/** What an owner can change from outside. */
export const SETTINGS: readonly Setting[] = [
  { key: 'talk_setting', label: 'owner_set_talk', means: 'talkPolicy' },
  ...TALK_TIMES.map(
    (means, i) =>
      ({ key: `talk_${i + 1}`, label: 'owner_set_talk_of', number: i + 1, means }) as const,
  ),
  { key: 'cam_set1', label: 'owner_set_camera', number: 1, means: 'cameraPolicy' },
  { key: 'cam_set2', label: 'owner_set_camera', number: 2, means: 'cameraViewPolicy' },
  { key: 'sml_allow', label: 'section_smiles', means: 'smilesAllowed' },
  { key: 'private_set', label: 'section_private', means: 'privatePolicy' },
  { key: 'alertset', label: 'owner_set_alerts', means: 'warningsBlocked' },
  { key: 'master_add', label: 'owner_set_master_add', means: 'canAddMasters' },
  { key: 'master_set', label: 'owner_set_master', means: 'masterSettingsEnabled' },
  { key: 'room_look_set', label: 'owner_set_lock', means: 'lock' },
  {
    key: 'room_look_msg',
    label: 'owner_set_lock_message',
    means: 'lockMessage',
    lines: 5,
  },
  { key: 'disable_user1', label: 'owner_set_user', means: 'description' },
  { key: 'url_setting', label: 'owner_set_links', means: 'externalImageUrl' },
  { key: 'style_mob', label: 'owner_set_phone_style', means: 'color' },
  { key: 'style_room', label: 'owner_set_room_style', means: 'color' },
  { key: 'titel_2', label: 'owner_set_title', means: 'welcomeText', lines: 5 },
];

export const labelOf = ({ label, number }: Setting) => tr(label, number ? { number } : {});

const read = ({ key }: Setting, value: string) =>
  readRoomSettings({ [key]: value }, DEFAULT_ROOM_SETTINGS);

/** Whether the app knows what the value means. */
export const isTold = (setting: Setting, value: string) => setting.means in read(setting, value);

/** The value alone; nothing where the server told none. */
export function readAlone(setting: Setting, value: string): Partial<RoomSettings> {
  const { means } = setting;
  if (isText(means)) return { [means]: asTyped(value) };
  // What is none of the choices that the app knows is not the first of them.
  const unknown = typeof DEFAULT_ROOM_SETTINGS[means] === 'string' && { [means]: value };
  return { ...unknown, ...read(setting, value) };
}

/** What it means and what it is now, in the words of the room's own panel. */
export function wordsOf(setting: Setting, value: string): string {
  const { means } = setting;
  const values = readAlone(setting, value);
  const label = isText(means) ? tr(TEXTS[means]) : settingLabel(means);
  if (value === '') return label;
  return `${withColon(label)} ${isolated(isText(means) ? (values[means] ?? '') : settingWords(means, values))}`;
}
