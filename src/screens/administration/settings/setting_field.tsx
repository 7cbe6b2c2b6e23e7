/*
 * Chooses and connects the control for a single room setting, and also describes a setting's value
 * as text. FIELDS supplies the translation keys, and the type of the setting's default value
 * selects the control: seconds, a switch, a list of choices or a color. A control reports its
 * input as an object with just that one setting, ready to be merged into other changes. The form
 * and the text share the same table, so labels and reversed switches agree in both.
 */
import { type TranslationKey, tr } from '../../../i18n/translations';
import { DEFAULT_ROOM_SETTINGS, type RoomSettings } from '../../../model/room_settings';
import type { WritableSetting } from '../../../session/room/settings_writer';
import { entryOf } from '../../../text/lenient_json';
import { ColorStrip } from '../../../ui/color_strip';
import { type HexColor, opaqueColor } from '../../../ui/colors';
import { ChoiceTile } from '../../../ui/fields';
import { turnDurationText } from '../duration_text';
import { Choices } from './choices';
import { SecondsField } from './seconds_field';

const ROOM_COLORS: readonly HexColor[] = [
  '#546E7A',
  '#3949AB',
  '#1E88E5',
  '#00897B',
  '#43A047',
  '#7CB342',
  '#F9A825',
  '#FB8C00',
  '#E53935',
  '#D81B60',
  '#8E24AA',
  '#5E35B1',
];

interface SettingTexts {
  readonly label: TranslationKey;
  /**
   * Used by the switches; the other controls ignore it.
   */
  readonly hint?: TranslationKey;
  /** The label for each choice, in display order. */
  readonly choices?: Readonly<Record<string, TranslationKey>>;
  /** Whether the switch is reversed, so that it is on while the setting is off. */
  readonly isReversed?: boolean;
}

/** The settings that `SettingField` can show: all except free text and the smile groups. */
const FIELDS = {
  color: { label: 'room_color' },
  talkPolicy: {
    label: 'who_can_speak',
    choices: {
      everybody: 'policy_everybody',
      members: 'policy_members',
      admins: 'policy_admins',
      nobody: 'voice_nobody',
      fourSeats: 'voice_four_seats',
    },
  },
  guestTalkSeconds: { label: 'visitors' },
  memberTalkSeconds: { label: 'talk_member' },
  adminTalkSeconds: { label: 'staff_admin' },
  superAdminTalkSeconds: { label: 'talk_super_admin' },
  masterTalkSeconds: { label: 'staff_master' },
  cameraPolicy: {
    label: 'who_can_start_camera',
    choices: {
      everybody: 'policy_everybody',
      members: 'camera_members',
      admins: 'camera_admins',
      nobody: 'camera_nobody',
    },
  },
  cameraViewPolicy: {
    label: 'who_can_watch_camera',
    choices: {
      everybody: 'watch_everybody',
      members: 'camera_members',
      admins: 'camera_admins',
      nobody: 'watch_nobody',
    },
  },
  smilesAllowed: { label: 'allow_smiles', hint: 'allow_smiles_subtitle' },
  privatePolicy: {
    label: 'who_can_use_private',
    choices: {
      everybody: 'policy_everybody',
      members: 'policy_members',
      admins: 'policy_admins',
      nobody: 'private_nobody',
    },
  },
  warningsBlocked: { label: 'allow_warnings', hint: 'allow_warnings_subtitle', isReversed: true },
  canAddMasters: { label: 'allow_add_masters' },
  masterSettingsEnabled: { label: 'master_settings', hint: 'master_settings_subtitle' },
  lock: {
    label: 'room_entry',
    choices: { open: 'entry_open', closed: 'entry_closed', door: 'entry_door' },
  },
} satisfies Partial<Record<WritableSetting, SettingTexts>>;

/**
 * Derived from the table, so adding an entry there is enough to make a setting available here.
 * `satisfies` checks the entries without widening the keys.
 */
export type SettingFieldName = keyof typeof FIELDS;
/**
 * The return type widens the entry, so that optional parts such as `choices` can be read even from
 * entries that don't declare them.
 */
const textsOf = (field: SettingFieldName): SettingTexts => FIELDS[field];

/** The settings for how long each rank may speak, from guests up to masters. */
export const TALK_TIME_FIELDS = [
  'guestTalkSeconds',
  'memberTalkSeconds',
  'adminTalkSeconds',
  'superAdminTalkSeconds',
  'masterTalkSeconds',
] as const;

interface SettingFieldProps {
  readonly field: SettingFieldName;
  /** The current values. Missing ones are shown as not selected or empty. */
  readonly values: Partial<RoomSettings>;
  readonly onChange: (changes: Partial<RoomSettings>) => void;
}

/** The control for one setting of a room. */
export function SettingField({ field, values, onChange }: SettingFieldProps) {
  const { label, hint, choices, isReversed = false } = textsOf(field);
  const value = values[field];
  // The default decides the kind of control, because the current value may be undefined and then
  // has no usable type.
  const defaultValue = DEFAULT_ROOM_SETTINGS[field];
  // The computed key produces a change such as `{ lock: 'door' }`, with no other settings in it.
  const change = (changed: typeof defaultValue) => onChange({ [field]: changed });
  if (typeof defaultValue === 'number') {
    return (
      <SecondsField label={tr(label)} onChange={change} seconds={value as typeof defaultValue} />
    );
  }
  // Comparing with `isReversed` flips the switch in both directions. For `warningsBlocked`, true
  // is shown as off, and turning the switch on reports false. An unknown value becomes null, which
  // keeps it distinct from off.
  if (typeof defaultValue === 'boolean') {
    return (
      <ChoiceTile
        hint={hint && tr(hint)}
        isOn={value === undefined ? null : value !== isReversed}
        label={tr(label)}
        onChange={(isOn) => change(isOn !== isReversed)}
      />
    );
  }
  // The remaining settings are strings. Those with a list of choices end here, and the color,
  // which has none, continues below.
  if (choices) {
    return (
      <Choices
        choices={Object.entries(choices).map(([choice, name]) => [choice, tr(name)])}
        label={tr(label)}
        onChange={change}
        value={value as typeof defaultValue}
      />
    );
  }
  // An unknown color becomes an empty string. If `opaqueColor` yields nothing for a value, the
  // value is passed on unchanged.
  const color = (value as typeof defaultValue | undefined) ?? '';
  return (
    <ColorStrip
      color={opaqueColor(color) ?? color}
      customTitle={tr(label)}
      onChange={change}
      presets={ROOM_COLORS}
      title={tr(label)}
    />
  );
}

export const settingLabel = (field: SettingFieldName) => tr(textsOf(field).label);

/** The setting's current value, such as "Members and admins"; "" if it is unknown. */
export function settingText(field: SettingFieldName, values: Partial<RoomSettings>): string {
  // The order of the checks matters: undefined is ruled out first, because 0 and false are real
  // values that need a text.
  const { choices, isReversed = false } = textsOf(field);
  const value = values[field];
  if (value === undefined) return '';
  if (typeof value === 'number') return turnDurationText(value);
  // An ordinary setting that is false equals the default `isReversed` and reads as off. For the
  // reversed `warningsBlocked` it is true that reads as off.
  if (typeof value === 'boolean') return tr(value === isReversed ? 'setting_off' : 'setting_on');
  const choice = choices && entryOf(choices, value);
  // A value without a matching choice is returned as it is, for example a color such as '#3949AB'.
  return choice ? tr(choice) : value;
}
