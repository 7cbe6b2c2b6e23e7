import edit from '@material-symbols/svg-400/rounded/edit.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import { DEFAULT_ROOM_SETTINGS } from '../../model/room_settings';
import { failureWords } from '../../session/requests';
import { readRoomSettings } from '../../session/room/settings_reader';
import { writeSetting } from '../../session/room/settings_writer';
import { isolated } from '../../text/isolated';
import { isMap, textOf } from '../../text/lenient';
import { showDialog } from '../../ui/dialogs';
import { TextField } from '../../ui/fields';
import { Icon } from '../../ui/icon';
import { Note } from '../../ui/note';
import { RequestForm } from '../../ui/request_form';
import { showNotice } from '../../ui/snack_bars';
import {
  SettingField,
  type SettingFieldName,
  settingLabel,
  settingWords,
  TALK_TIMES,
} from '../administration/settings/setting_field';
import { isPictureWanted } from '../shared/picture_link';
import { Cards } from './cards';
import styles from './cards.module.css';
import type { ManagedRoom } from './managed_room';

interface Setting {
  /** The name under which it travels. */
  readonly key: string;
  readonly label: TranslationKey;
  /** Of several that share a label. */
  readonly number?: number;
  /** What it is in the room's own panel: one of its choices, or a text of that name. */
  readonly means: SettingFieldName | { readonly text: TranslationKey };
  readonly lines?: number;
}

/** What an owner can change from outside. */
const SETTINGS: readonly Setting[] = [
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
    means: { text: 'door_message' },
    lines: 5,
  },
  { key: 'disable_user1', label: 'owner_set_user', means: { text: 'room_description' } },
  { key: 'url_setting', label: 'owner_set_links', means: { text: 'room_picture_link' } },
  { key: 'style_mob', label: 'owner_set_phone_style', means: 'color' },
  { key: 'style_room', label: 'owner_set_room_style', means: 'color' },
  { key: 'titel_2', label: 'owner_set_title', means: { text: 'room_welcome' } },
];

const labelOf = ({ label, number }: Setting) => tr(label, number ? { number } : {});

const readAlone = ({ key }: Setting, value: string) => ({
  ...DEFAULT_ROOM_SETTINGS,
  ...readRoomSettings({ [key]: value }, DEFAULT_ROOM_SETTINGS),
});

/** What it means and what it is now, in the words of the room's own panel. */
function wordsOf(setting: Setting, value: string): string {
  const { means } = setting;
  const isText = typeof means === 'object';
  const label = isText ? tr(means.text) : settingLabel(means);
  if (value === '') return label;
  return `${label}: ${isolated(isText ? value : settingWords(means, readAlone(setting, value)))}`;
}

/** The settings of the room as its server keeps them. */
export const SettingsTab = observer(({ room }: { readonly room: ManagedRoom }) => {
  const { settings } = room.facts;
  return (
    <Cards room={room}>
      <Note>{tr('owner_settings_note')}</Note>
      {SETTINGS.map((setting) => {
        const value = isMap(settings) ? textOf(settings[setting.key]) : '';
        return (
          <button
            className={styles.card}
            // Who doesn't see the value would overwrite it.
            disabled={!isMap(settings)}
            key={setting.key}
            onClick={() => changeSetting(room, setting, value)}
            type="button"
          >
            <span>
              <strong>{labelOf(setting)}</strong>
              <small>{wordsOf(setting, value)}</small>
            </span>
            <Icon src={edit} />
          </button>
        );
      })}
    </Cards>
  );
});

function changeSetting(room: ManagedRoom, setting: Setting, value: string): void {
  void showDialog({
    label: labelOf(setting),
    content: (close) => (
      <SettingForm onClose={() => close()} room={room} setting={setting} value={value} />
    ),
  });
}

interface SettingFormProps {
  readonly room: ManagedRoom;
  readonly setting: Setting;
  readonly value: string;
  readonly onClose: () => void;
}

function SettingForm({ room, setting, value, onClose }: SettingFormProps) {
  const { key, means, lines = 1 } = setting;
  const isText = typeof means === 'object';
  // What it shows is what it saves, also where the server told something else than a choice.
  const shown = () => (isText ? value : writeSetting(key, readAlone(setting, value)));
  const [text, setText] = useState(shown);
  const values = readAlone(setting, text);
  const label = labelOf(setting);
  const send = async () => {
    if (key === 'url_setting' && !(await isPictureWanted(text))) {
      return tr('room_picture_not_found');
    }
    const outcome = await room.send('patchJson', '/settings', { [key]: text });
    if (outcome.status !== 'done') return failureWords(outcome);
    showNotice(tr('done'), tr('owner_setting_changed', { setting: label }));
    return undefined;
  };
  return (
    <RequestForm
      actions={[{ label: tr('save'), send }]}
      icon={tune}
      onClose={onClose}
      title={label}
    >
      {isText ? (
        <TextField isFirst label={tr(means.text)} lines={lines} onChange={setText} text={text} />
      ) : (
        <SettingField
          field={means}
          onChange={(changes) => setText(writeSetting(key, { ...values, ...changes }))}
          values={values}
        />
      )}
    </RequestForm>
  );
}
