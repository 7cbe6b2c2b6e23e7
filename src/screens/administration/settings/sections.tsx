import lock from '@material-symbols/svg-400/rounded/lock.svg';
import smile from '@material-symbols/svg-400/rounded/mood.svg';
import palette from '@material-symbols/svg-400/rounded/palette.svg';
import voice from '@material-symbols/svg-400/rounded/record_voice_over.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import camera from '@material-symbols/svg-400/rounded/videocam.svg';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { isFeatured } from '../../../model/directory';
import type { RoomSettings } from '../../../model/room_settings';
import type { SettingsSection } from '../../../session/room/settings_writer';
import { ColorStrip } from '../../../ui/color_strip';
import type { HexColor } from '../../../ui/colors';
import { TextField, Tile, Tiles } from '../../../ui/fields';
import { Choices } from './choices';
import { PictureField } from './picture_field';
import type { RoomSettingsEditor } from './room_settings_editor';
import { SecondsField } from './seconds_field';

interface SectionProps {
  readonly editor: RoomSettingsEditor;
}

interface Section {
  readonly section: SettingsSection;
  readonly label: TranslationKey;
  readonly icon: string;
  readonly fields: readonly (keyof RoomSettings)[];
  readonly Content: ComponentType<SectionProps>;
}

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

const Design = observer(({ editor }: SectionProps) => {
  const { welcomeText, color } = editor.values;
  return (
    <>
      <TextField
        hint={tr('room_welcome_hint')}
        label={`${tr('room_welcome')}: ${tr('room_welcome_subtitle')}`}
        lines={5}
        onChange={(text) => editor.change({ welcomeText: text })}
        text={welcomeText}
      />
      <ColorStrip
        color={color}
        customTitle={tr('room_color')}
        onChange={(chosen) => editor.change({ color: chosen })}
        presets={ROOM_COLORS}
        title={tr('room_color')}
      />
      <small>{tr('room_color_subtitle')}</small>
    </>
  );
});

const POLICIES = ['everybody', 'members', 'admins', 'nobody', 'fourSeats'] as const;

interface PolicyChoicesProps extends SectionProps {
  readonly field: 'talkPolicy' | 'cameraPolicy' | 'cameraViewPolicy' | 'privatePolicy';
  readonly label: TranslationKey;
  /** Of the policies that there are for it, in their order. */
  readonly names: readonly TranslationKey[];
}

/** Who may do something in the room. */
const PolicyChoices = observer(({ editor, field, label, names }: PolicyChoicesProps) => (
  <Choices
    choices={names.map((name, index) => [POLICIES[index]!, tr(name)])}
    label={tr(label)}
    onChange={(policy) => editor.change({ [field]: policy })}
    value={editor.values[field]}
  />
));

const TALK_TIMES = [
  ['guestTalkSeconds', 'visitors'],
  ['memberTalkSeconds', 'talk_member'],
  ['adminTalkSeconds', 'staff_admin'],
  ['superAdminTalkSeconds', 'talk_super_admin'],
  ['masterTalkSeconds', 'staff_master'],
] as const;

const Voice = observer(({ editor }: SectionProps) => {
  const { values } = editor;
  return (
    <>
      <PolicyChoices
        editor={editor}
        field="talkPolicy"
        label="who_can_speak"
        names={[
          'policy_everybody',
          'policy_members',
          'policy_admins',
          'voice_nobody',
          'voice_four_seats',
        ]}
      />
      <Tiles label={tr('speaking_time')}>
        {TALK_TIMES.map(([field, label]) => (
          <SecondsField
            key={field}
            label={`${tr(label)} (${tr('seconds_unit')})`}
            onChange={(seconds) => editor.change({ [field]: seconds })}
            seconds={values[field]}
          />
        ))}
      </Tiles>
      <small>{tr('speaking_time_subtitle')}</small>
    </>
  );
});

const Camera = ({ editor }: SectionProps) => (
  <>
    <PolicyChoices
      editor={editor}
      field="cameraPolicy"
      label="who_can_start_camera"
      names={['policy_everybody', 'camera_members', 'camera_admins', 'camera_nobody']}
    />
    <PolicyChoices
      editor={editor}
      field="cameraViewPolicy"
      label="who_can_watch_camera"
      names={['watch_everybody', 'camera_members', 'camera_admins', 'watch_nobody']}
    />
    <small>{tr('who_can_watch_camera_subtitle')}</small>
  </>
);

const ANIMATED_GROUP = 4;

const Smiles = observer(({ editor }: SectionProps) => {
  const { smilesAllowed, smileGroupsAllowed } = editor.values;
  return (
    <>
      <Tile
        hint={tr('allow_smiles_subtitle')}
        isOn={smilesAllowed}
        label={tr('allow_smiles')}
        onChange={(isOn) => editor.change({ smilesAllowed: isOn })}
      />
      <Tiles label={tr('smile_groups')}>
        {smileGroupsAllowed.map((isAllowed, group) => {
          const label =
            group === ANIMATED_GROUP
              ? tr('smile_group_animated')
              : tr('smile_group', { number: group + 1 });
          return (
            <Tile
              isDisabled={!smilesAllowed}
              isOn={isAllowed}
              key={label}
              label={label}
              onChange={(isOn) =>
                editor.change({ smileGroupsAllowed: smileGroupsAllowed.with(group, isOn) })
              }
            />
          );
        })}
      </Tiles>
    </>
  );
});

const Private = observer(({ editor }: SectionProps) => {
  const { warningsBlocked } = editor.values;
  return (
    <>
      <PolicyChoices
        editor={editor}
        field="privatePolicy"
        label="who_can_use_private"
        names={['policy_everybody', 'policy_members', 'policy_admins', 'private_nobody']}
      />
      <Tile
        hint={tr('allow_warnings_subtitle')}
        isOn={!warningsBlocked}
        label={tr('allow_warnings')}
        onChange={(isOn) => editor.change({ warningsBlocked: !isOn })}
      />
    </>
  );
});

const Advanced = observer(({ editor }: SectionProps) => {
  const { values } = editor;
  return (
    <>
      <Tiles label={tr('master_permissions')}>
        <Tile
          isOn={values.canAddMasters}
          label={tr('allow_add_masters')}
          onChange={(isOn) => editor.change({ canAddMasters: isOn })}
        />
        <Tile
          hint={tr('master_settings_subtitle')}
          isOn={values.masterSettingsEnabled}
          label={tr('master_settings')}
          onChange={(isOn) => editor.change({ masterSettingsEnabled: isOn })}
        />
      </Tiles>
      <Choices
        choices={[
          ['open', tr('entry_open')],
          ['closed', tr('entry_closed')],
          ['door', tr('entry_door')],
        ]}
        label={tr('room_entry')}
        onChange={(lock) => editor.change({ lock })}
        value={values.lock}
      />
      {values.lock !== 'open' && (
        <TextField
          hint={tr('door_message_hint')}
          label={tr('door_message')}
          lines={3}
          longest={4096}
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
        longest={512}
        onChange={(text) => editor.change({ description: text })}
        text={values.description}
      />
    </>
  );
});

/** Each is saved on its own. */
export const SECTIONS: readonly Section[] = [
  {
    section: 'style_mob',
    label: 'section_design',
    icon: palette,
    fields: ['welcomeText', 'color'],
    Content: Design,
  },
  {
    section: 'voice',
    label: 'section_voice',
    icon: voice,
    fields: ['talkPolicy', ...TALK_TIMES.map(([field]) => field)],
    Content: Voice,
  },
  {
    section: 'webcam',
    label: 'section_camera',
    icon: camera,
    fields: ['cameraPolicy', 'cameraViewPolicy'],
    Content: Camera,
  },
  {
    section: 'emoticons',
    label: 'section_smiles',
    icon: smile,
    fields: ['smilesAllowed', 'smileGroupsAllowed'],
    Content: Smiles,
  },
  {
    section: 'private',
    label: 'section_private',
    icon: lock,
    fields: ['privatePolicy', 'warningsBlocked'],
    Content: Private,
  },
  {
    section: 'advanced',
    label: 'section_advanced',
    icon: tune,
    fields: [
      'canAddMasters',
      'masterSettingsEnabled',
      'lock',
      'lockMessage',
      'externalImageUrl',
      'description',
    ],
    Content: Advanced,
  },
];
