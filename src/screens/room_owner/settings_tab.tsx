import edit from '@material-symbols/svg-400/rounded/edit.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { type TranslationKey, tr } from '../../i18n/translations';
import { failureWords } from '../../session/requests';
import { isMap, textOf } from '../../text/lenient';
import { showDialog } from '../../ui/dialogs';
import { TextField } from '../../ui/fields';
import { Icon } from '../../ui/icon';
import { Note } from '../../ui/note';
import { RequestForm } from '../../ui/request_form';
import { tell } from '../account/tell';
import { isPictureWanted } from '../shared/picture_link';
import { Cards } from './cards';
import styles from './cards.module.css';
import type { ManagedRoom } from './managed_room';

interface Setting {
  readonly key: string;
  readonly label: TranslationKey;
  /** Of several that share a label. */
  readonly number?: number;
  readonly lines?: number;
}

/** What an owner can change from outside. Only the server knows what their values mean. */
const SETTINGS: readonly Setting[] = [
  { key: 'talk_setting', label: 'owner_set_talk' },
  ...[1, 2, 3, 4, 5].map(
    (number) => ({ key: `talk_${number}`, label: 'owner_set_talk_of', number }) as const,
  ),
  { key: 'cam_set1', label: 'owner_set_camera', number: 1 },
  { key: 'cam_set2', label: 'owner_set_camera', number: 2 },
  { key: 'sml_allow', label: 'section_smiles' },
  { key: 'private_set', label: 'section_private' },
  { key: 'alertset', label: 'owner_set_alerts' },
  { key: 'master_add', label: 'owner_set_master_add' },
  { key: 'master_set', label: 'owner_set_master' },
  { key: 'room_look_set', label: 'owner_set_lock' },
  { key: 'room_look_msg', label: 'owner_set_lock_message', lines: 5 },
  { key: 'disable_user1', label: 'owner_set_user' },
  { key: 'url_setting', label: 'owner_set_links' },
  { key: 'style_mob', label: 'owner_set_phone_style' },
  { key: 'style_room', label: 'owner_set_room_style' },
  { key: 'titel_2', label: 'owner_set_title' },
];

const labelOf = ({ label, number }: Setting) => tr(label, number ? { number } : {});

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
              <small>
                <bdi>{value}</bdi>
              </small>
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
  const [text, setText] = useState(value);
  const label = labelOf(setting);
  const send = async () => {
    if (setting.key === 'url_setting' && !(await isPictureWanted(text))) {
      return tr('room_picture_not_found');
    }
    const outcome = await room.send('patchJson', '/settings', { [setting.key]: text });
    if (outcome.status !== 'done') return failureWords(outcome);
    tell('done', tr('owner_setting_changed', { setting: label }));
    return undefined;
  };
  return (
    <RequestForm
      actions={[{ label: tr('save'), send }]}
      icon={tune}
      onClose={onClose}
      title={tr('administration_settings')}
    >
      <TextField isFirst label={label} lines={setting.lines ?? 1} onChange={setText} text={text} />
    </RequestForm>
  );
}
