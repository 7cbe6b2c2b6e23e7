/*
 * Offers the choices for sound processing, calls, and the use of the microphone and camera. The
 * radio buttons and switches write to personalSettings as soon as they are used, whereas the two
 * permission rows change no setting and run a device check instead. The row components do the
 * drawing and the reading of single switches; this tab reads just the processing mode itself.
 */
import mic from '@material-symbols/svg-400/rounded/mic.svg';
import music from '@material-symbols/svg-400/rounded/music_note.svg';
import camera from '@material-symbols/svg-400/rounded/photo_camera.svg';
import voice from '@material-symbols/svg-400/rounded/record_voice_over.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { personalSettings } from '../../settings/personal_settings';
import { checkCamera, checkMicrophone } from './actions';
import { InlineAction, RadioChoices, Section, SwitchRow } from './rows';

export const AudioTab = observer(() => {
  const settings = personalSettings;
  // The check functions are passed as they are, although they return promises that the row
  // ignores. This works because they catch a failed check and report it themselves. The wake lock
  // row names the device feature it needs, which lets SwitchRow disable or hide it.
  return (
    <>
      <Section title="settings_audio_processing_section">
        <RadioChoices
          choices={[
            { value: 'voice', icon: voice, text: 'settings_audio_voice' },
            { value: 'music', icon: music, text: 'settings_audio_music' },
            { value: 'default', icon: tune, text: 'settings_audio_default' },
          ]}
          label="settings_audio_processing_section"
          onChange={(mode) => {
            // The type of mode is inferred from the choices and the current value, so a choice
            // that the setting can't hold is a compile error.
            settings.audioProcessingMode = mode;
          }}
          value={settings.audioProcessingMode}
        />
        <SwitchRow
          setting="hideMicControlsOnAcquire"
          text="settings_hide_mic_controls_on_acquire"
        />
      </Section>
      <Section title="settings_calls_section">
        <SwitchRow setting="denyCalls" text="settings_deny_calls" />
        <SwitchRow setting="denyVideoCalls" text="settings_deny_video_calls" />
        <SwitchRow setting="autoAcceptCameraWatch" text="settings_auto_accept_camera_watch" />
      </Section>
      <Section title="settings_connection_permissions_section">
        <SwitchRow needs="wakeLock" setting="roomWakeLock" text="settings_room_wake_lock" />
        <InlineAction
          icon={mic}
          onPress={checkMicrophone}
          subtitle={tr('settings_microphone_permission_subtitle')}
          title={tr('settings_microphone_permission')}
        />
        <InlineAction
          icon={camera}
          onPress={checkCamera}
          subtitle={tr('settings_camera_permission_subtitle')}
          title={tr('settings_camera_permission')}
        />
      </Section>
    </>
  );
});
