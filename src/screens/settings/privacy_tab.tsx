/*
 * Groups the settings for who may write privately, what makes a sound or shows a badge, and what
 * the chat displays. The radio buttons set pmPolicy here, and the remaining rows leave reading and
 * writing to SwitchRow, which finds the field by its name. The tab therefore reads a single
 * setting itself and isn't redrawn when a switch changes.
 */
import shield from '@material-symbols/svg-400/rounded/admin_panel_settings.svg';
import block from '@material-symbols/svg-400/rounded/block.svg';
import people from '@material-symbols/svg-400/rounded/groups.svg';
import { observer } from 'mobx-react-lite';
import { personalSettings } from '../../settings/personal_settings';
import { RadioChoices, Section, SwitchRow } from './rows';

export const PrivacyTab = observer(() => {
  const settings = personalSettings;
  // The settings in the general section record what is muted, while their texts name what is heard
  // or shown, so those rows are inverted. With muteVoiceNoti true, the room sounds switch is off.
  // Leaving out "inverted" would make a row show and store the opposite. The display section mixes
  // "hide" and "show" settings, but there each text matches its setting, so none is inverted.
  return (
    <>
      <Section title="settings_private_messages_section">
        <RadioChoices
          choices={[
            { value: 'all', icon: people, text: 'pm_accept_all' },
            { value: 'members', icon: shield, text: 'pm_accept_staff' },
            { value: 'none', icon: block, text: 'pm_reject_all' },
          ]}
          label="settings_private_messages_section"
          onChange={(policy) => {
            // The new policy is in force in the shared settings at once; the radio group then gets
            // it back as its value.
            settings.pmPolicy = policy;
          }}
          value={settings.pmPolicy}
        />
      </Section>
      <Section title="settings_general_section">
        <SwitchRow inverted setting="muteVoiceNoti" text="settings_room_sounds" />
        <SwitchRow inverted setting="muteVipEnterSound" text="settings_vip_entry_sound" />
        <SwitchRow inverted setting="muteNameMentions" text="settings_mention_notifications" />
        <SwitchRow inverted setting="mutePmNotifications" text="settings_private_sounds" />
        <SwitchRow inverted setting="mutePmBadges" text="settings_private_badges" />
      </Section>
      <Section title="settings_display_section">
        <SwitchRow setting="hideChatMedia" text="settings_hide_chat_media" />
        <SwitchRow setting="hideProfileImages" text="settings_hide_profile_images" />
        <SwitchRow setting="showMessageTime" text="settings_show_message_time" />
        <SwitchRow setting="showUserStatus" text="settings_show_user_status" />
        <SwitchRow setting="showJoinLeave" text="settings_show_join_leave" />
        <SwitchRow setting="showSystemMessages" text="settings_show_system_messages" />
        <SwitchRow setting="autoScroll" text="settings_auto_scroll" />
        <SwitchRow
          needs="notifications"
          setting="privateNotifications"
          text="settings_private_notifications"
        />
        <SwitchRow needs="vibration" setting="vibration" text="settings_vibration" />
      </Section>
    </>
  );
});
