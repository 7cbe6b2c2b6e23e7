/*
 * Defines the sections of the settings form: which settings belong to each one, and which controls
 * it shows. SECTION_OF decides what is saved together, while the components decide what is
 * visible, so a setting has to be added in both places. Controls read from the editor passed to
 * them and report input through its `change` method, and nothing is sent to the server from here.
 * Most settings go through EditedSetting; free texts, the picture and the smile groups have
 * controls of their own.
 */
import lock from '@material-symbols/svg-400/rounded/lock.svg';
import smile from '@material-symbols/svg-400/rounded/mood.svg';
import palette from '@material-symbols/svg-400/rounded/palette.svg';
import voice from '@material-symbols/svg-400/rounded/record_voice_over.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import camera from '@material-symbols/svg-400/rounded/videocam.svg';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { type TranslationKey, tr, withColon } from '../../../i18n/translations';
import { isFeatured } from '../../../model/directory';
import { UNKNOWN_SMILE_GROUPS } from '../../../session/room/settings_reader';
import type { WritableSetting } from '../../../session/room/settings_writer';
import { smilePath } from '../../../text/smiles';
import { AssetImage } from '../../../ui/asset_images';
import { ChoiceTile, ChoiceTiles, TextField } from '../../../ui/fields';
import { SMILE_GROUPS, smilesOf } from '../../room/chat/input/smile_groups';
import { PictureField } from './picture_field';
import type { RoomSettingsEditor } from './room_settings_editor';
import { SettingField, type SettingFieldName, TALK_TIME_FIELDS } from './setting_field';

interface SectionProps {
  readonly editor: RoomSettingsEditor;
}

/**
 * These names are more than tab ids: they are sent as the kind of a save request and complete the
 * translation key of the notice after saving, such as `saved_voice`. Renaming one affects both.
 */
type SectionName = 'style_mob' | 'voice' | 'webcam' | 'emoticons' | 'private' | 'advanced';

/** The section that each setting belongs to. A section's settings are saved together. */
const SECTION_OF: Readonly<Record<WritableSetting, SectionName>> = {
  welcomeText: 'style_mob',
  color: 'style_mob',
  talkPolicy: 'voice',
  guestTalkSeconds: 'voice',
  memberTalkSeconds: 'voice',
  adminTalkSeconds: 'voice',
  superAdminTalkSeconds: 'voice',
  masterTalkSeconds: 'voice',
  cameraPolicy: 'webcam',
  cameraViewPolicy: 'webcam',
  smilesAllowed: 'emoticons',
  smileGroupsAllowed: 'emoticons',
  privatePolicy: 'private',
  warningsBlocked: 'private',
  canAddMasters: 'advanced',
  masterSettingsEnabled: 'advanced',
  lock: 'advanced',
  lockMessage: 'advanced',
  externalImageUrl: 'advanced',
  description: 'advanced',
};

/**
 * Returns the settings in the order of the table, so 'private' gives privatePolicy and
 * warningsBlocked. The table's type requires an entry for every writable setting, so a new one
 * can't be left without a section unnoticed.
 */
export function settingsOf(section: SectionName): readonly WritableSetting[] {
  const settings = Object.keys(SECTION_OF) as WritableSetting[];
  return settings.filter((setting) => SECTION_OF[setting] === section);
}

interface Section {
  /** The name of the section in requests to save it. */
  readonly section: SectionName;
  /**
   * A key and not a text, so that the translation is looked up when the tab is rendered and not
   * when this module is loaded.
   */
  readonly label: TranslationKey;
  readonly icon: string;
  /**
   * Has to show the same settings that `settingsOf` returns for the section. One shown elsewhere
   * would not be saved by the button below it.
   */
  readonly Content: ComponentType<SectionProps>;
}

/** The control for a setting. Includes the user's unsaved change. */
const EditedSetting = observer(
  ({ editor, field }: SectionProps & { readonly field: SettingFieldName }) => (
    <SettingField
      field={field}
      onChange={(changes) => editor.change(changes)}
      values={editor.known}
    />
  ),
);

/**
 * Reads the text from `values`, so the field gets a default if the server sent none. That default
 * isn't saved by itself, because saving looks at known settings and real changes.
 */
const Design = observer(({ editor }: SectionProps) => {
  const { welcomeText } = editor.values;
  return (
    <>
      <TextField
        hint={tr('room_welcome_hint')}
        label={`${withColon(tr('room_welcome'))} ${tr('room_welcome_subtitle')}`}
        rows={5}
        onChange={(text) => editor.change({ welcomeText: text })}
        text={welcomeText}
      />
      <EditedSetting editor={editor} field="color" />
      <small>{tr('room_color_subtitle')}</small>
    </>
  );
});

/**
 * Needs no observer, because it reads nothing from the editor itself. EditedSetting observes the
 * values and renders again when they change.
 */
const Voice = ({ editor }: SectionProps) => (
  <>
    <EditedSetting editor={editor} field="talkPolicy" />
    <ChoiceTiles label={tr('speaking_time')}>
      {TALK_TIME_FIELDS.map((field) => (
        <EditedSetting editor={editor} field={field} key={field} />
      ))}
    </ChoiceTiles>
    <small>{tr('speaking_time_subtitle')}</small>
  </>
);

const Camera = ({ editor }: SectionProps) => (
  <>
    <EditedSetting editor={editor} field="cameraPolicy" />
    <EditedSetting editor={editor} field="cameraViewPolicy" />
    <small>{tr('who_can_watch_camera_subtitle')}</small>
  </>
);

/**
 * A zero-based index, so this is the fifth group. It has a name of its own where the others have a
 * number.
 */
const ANIMATED_GROUP = 4;

/**
 * Shows the main switch and one tile per smile group. The groups are a single setting, so
 * switching one tile stores the whole array as the change. `with` makes a copy, which leaves the
 * array held by the model or the shared fallback untouched.
 */
const Smiles = observer(({ editor }: SectionProps) => {
  // Taken from `values`, so the default decides whether the tiles are enabled while the server's
  // setting is missing.
  const { smilesAllowed } = editor.values;
  // Taken from `known`, because `values` would fill in the default groups and hide that the server
  // sent none.
  const { smileGroupsAllowed = UNKNOWN_SMILE_GROUPS } = editor.known;
  return (
    <>
      <EditedSetting editor={editor} field="smilesAllowed" />
      <ChoiceTiles label={tr('smile_groups')}>
        {smileGroupsAllowed.map((isAllowed, group) => {
          // Index 0 is labeled with number 1 and index 3 with number 4, while index 4 gets the
          // animated label. The label is also the React key, so labels must differ from each
          // other.
          const label =
            group === ANIMATED_GROUP
              ? tr('smile_group_animated')
              : tr('smile_group', { number: group + 1 });
          return (
            <ChoiceTile
              isDisabled={!smilesAllowed}
              isOn={isAllowed}
              key={label}
              label={label}
              image={<AssetImage path={smilePath(smilesOf(SMILE_GROUPS[group]!)[0]!)} size={28} />}
              onChange={(isOn) =>
                editor.change({ smileGroupsAllowed: smileGroupsAllowed.with(group, isOn) })
              }
            />
          );
        })}
      </ChoiceTiles>
    </>
  );
});

const Private = ({ editor }: SectionProps) => (
  <>
    <EditedSetting editor={editor} field="privatePolicy" />
    <EditedSetting editor={editor} field="warningsBlocked" />
  </>
);

/**
 * The door message is hidden while the room is open, but it still belongs to the section and is
 * saved with it if it has a value. Opening the room therefore doesn't discard a message that was
 * typed before.
 */
const Advanced = observer(({ editor }: SectionProps) => {
  // Includes unsaved changes, so choosing another lock shows or hides the message field at once,
  // and the picture preview follows the typed link.
  const { values } = editor;
  return (
    <>
      <ChoiceTiles isStacked label={tr('master_permissions')}>
        <EditedSetting editor={editor} field="canAddMasters" />
        <EditedSetting editor={editor} field="masterSettingsEnabled" />
      </ChoiceTiles>
      <EditedSetting editor={editor} field="lock" />
      {values.lock !== 'open' && (
        <TextField
          hint={tr('door_message_hint')}
          label={tr('door_message')}
          rows={3}
          maxLength={4096}
          onChange={(text) => editor.change({ lockMessage: text })}
          text={values.lockMessage}
        />
      )}
      <PictureField
        address={values.externalImageUrl}
        isFeatured={isFeatured(values)}
        onChange={(address) => editor.change({ externalImageUrl: address })}
      />
      <TextField
        hint={tr('room_description_hint')}
        label={tr('room_description')}
        maxLength={512}
        onChange={(text) => editor.change({ description: text })}
        text={values.description}
      />
    </>
  );
});

/** The sections of the room's settings. Each one is saved separately. */
export const SECTIONS: readonly Section[] = [
  {
    section: 'style_mob',
    label: 'section_design',
    icon: palette,
    Content: Design,
  },
  {
    section: 'voice',
    label: 'section_voice',
    icon: voice,
    Content: Voice,
  },
  {
    section: 'webcam',
    label: 'section_camera',
    icon: camera,
    Content: Camera,
  },
  {
    section: 'emoticons',
    label: 'section_smiles',
    icon: smile,
    Content: Smiles,
  },
  {
    section: 'private',
    label: 'section_private',
    icon: lock,
    Content: Private,
  },
  {
    section: 'advanced',
    label: 'section_advanced',
    icon: tune,
    Content: Advanced,
  },
];
