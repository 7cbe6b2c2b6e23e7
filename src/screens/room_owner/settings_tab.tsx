/*
 * Lists the room's settings as cards and edits one at a time in a dialog. A card takes its value
 * from room.facts.settings, and a click hands that value to SettingForm. The form keeps its edits
 * as RoomSettings fields, encodes them into the text the server stores, and sends just that one
 * key through the room. The tab observes the room's facts, so the cards are drawn from them again
 * when they change.
 */
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import type { RoomSettings } from '../../model/room_settings';
import { encodeSetting } from '../../session/room/settings_writer';
import { type JsonObject, objectOf, textOf } from '../../text/lenient_json';
import { showDialog } from '../../ui/dialogs';
import { TextField } from '../../ui/fields';
import { Icon } from '../../ui/icon';
import { Note } from '../../ui/note';
import { RequestForm } from '../../ui/request_form';
import { SettingField } from '../administration/settings/setting_field';
import { confirmPictureLink } from '../shared/picture_link';
import { showFormOutcome } from '../shared/request_feedback';
import { useAccountForm } from '../shared/unsaved_form';
import styles from './cards.module.css';
import type { ManagedRoom } from './managed_room';
import {
  isKnownValue,
  isText,
  labelOf,
  readSettingValue,
  SETTINGS,
  type Setting,
  serverValue,
  settingDescription,
  TEXT_SETTINGS,
} from './owner_settings';

/** The room's settings, as its server stores them. */
export const SettingsTab = observer(({ room }: { readonly room: ManagedRoom }) => {
  // Read while rendering, so the observer follows changes to the facts. The same lenient reading
  // is used again when the form checks and updates them.
  const settings = objectOf(room.facts.settings);
  return (
    <div className={styles.cards}>
      <Note>{tr('owner_settings_note')}</Note>
      {SETTINGS.map((setting) => {
        // May be undefined if the server has no value; the description and the form both accept
        // that.
        const value = serverValue(setting, settings);
        return (
          <button
            className={styles.card}
            key={setting.key}
            onClick={() => changeSetting(room, setting, value)}
            type="button"
          >
            <span>
              <strong>{labelOf(setting)}</strong>
              <small>{settingDescription(setting, value)}</small>
            </span>
            <Icon src={edit} />
          </button>
        );
      })}
    </div>
  );
});

/**
 * The value is the one the card showed when it was clicked. The open dialog keeps it, even if the
 * room is refreshed meanwhile.
 */
function changeSetting(room: ManagedRoom, setting: Setting, value: string | undefined): void {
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
  /** The setting's current value; undefined if the server has none. */
  readonly value: string | undefined;
  readonly onClose: () => void;
}

function SettingForm({ room, setting, value, onClose }: SettingFormProps) {
  const { key, roomSetting, lines = 1 } = setting;
  // The id contains both the room and the setting: room 12 with the key "abc" gives "room 12 abc".
  // Two settings of one room, or one setting in two rooms, thus have different ids.
  const [values, setValues] = useAccountForm(`room ${room.number} ${key}`, () =>
    readSettingValue(setting, value),
  );
  // A field reports just what it changed; the other values of the form are carried over.
  const change = (changes: Partial<RoomSettings>) => setValues({ ...values, ...changes });
  // Save what the form shows, even if the server's value wasn't one of the choices.
  const text = encodeSetting(key, values, isText(roomSetting) ? { [roomSetting]: value } : {});
  // A text setting can be saved as soon as its field is present, so an emptied text counts as a
  // value. For other settings, the encoded text must be one of the known values, or "Save" stays
  // disabled.
  const hasValue = isText(roomSetting) ? roomSetting in values : isKnownValue(setting, text);
  const label = labelOf(setting);
  // Returning early with a message skips the request, so a picture link that isn't confirmed is
  // not sent.
  const send = async () => {
    if (
      roomSetting === 'externalImageUrl' &&
      !(await confirmPictureLink(values.externalImageUrl ?? ''))
    ) {
      return tr('room_picture_not_found');
    }
    // Looks up the room's facts at the time of the call and compares the stored text with the sent
    // one.
    const isDone = () => textOf(objectOf(room.facts.settings)[key]) === text;
    // Replaces one key and keeps the rest. With settings { a: "1", b: "2" }, key "b" and text "3",
    // the result is { a: "1", b: "3" }; without the inner spread, "a" would be lost.
    const facts = (before: JsonObject) => ({
      ...before,
      settings: { ...objectOf(before.settings), [key]: text },
    });
    const outcome = await room.send('patchJson', '/settings', { [key]: text }, { isDone, facts });
    return showFormOutcome(outcome, tr('done'), tr('owner_setting_changed', { setting: label }));
  };
  return (
    <RequestForm
      actions={[{ label: tr('save'), send, disabled: !hasValue }]}
      icon={tune}
      onClose={onClose}
      title={label}
    >
      {isText(roomSetting) ? (
        <TextField
          hasInitialFocus
          label={tr(TEXT_SETTINGS[roomSetting])}
          rows={lines}
          onChange={(typed) => change({ [roomSetting]: typed })}
          text={values[roomSetting] ?? ''}
        />
      ) : (
        <SettingField field={roomSetting} onChange={change} values={values} />
      )}
    </RequestForm>
  );
}
