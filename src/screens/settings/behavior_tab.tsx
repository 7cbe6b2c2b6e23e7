import smile from '@material-symbols/svg-400/rounded/mood.svg';
import translate from '@material-symbols/svg-400/rounded/translate.svg';
import { observer } from 'mobx-react-lite';
import { direction } from '../../i18n/direction';
import { tr, translations } from '../../i18n/translations';
import { languageChoice } from '../../settings/language_choice';
import { personalSettings } from '../../settings/personal_settings';
import { LANGUAGE_NAMES } from '../../ui/language_chooser';
import { forgetRecentSmiles } from './actions';
import styles from './behavior_tab.module.css';
import { InlineAction, Section, SwitchRow } from './rows';

export const BehaviorTab = observer(() => {
  const settings = personalSettings;
  return (
    <>
      <Section title="settings_language_section">
        <InlineAction
          icon={translate}
          onPress={languageChoice.openChooser}
          subtitle={tr('choose_language_subtitle')}
          title={LANGUAGE_NAMES[translations.language]}
        />
      </Section>
      <Section title="settings_auto_welcome_section">
        <SwitchRow setting="autoWelcome" text="settings_auto_welcome_enable" />
        <textarea
          aria-label={tr('settings_welcome_message_hint')}
          className={styles.welcome}
          dir={direction.forField(settings.welcomeText)}
          hidden={!settings.autoWelcome}
          onChange={(event) => {
            settings.welcomeText = event.target.value;
          }}
          placeholder={tr('settings_welcome_message_hint')}
          rows={2}
          value={settings.welcomeText}
        />
      </Section>
      <Section title="settings_other_section">
        <InlineAction
          icon={smile}
          onPress={forgetRecentSmiles}
          subtitle={tr('settings_other_reset_emojis_hint')}
          title={tr('settings_other_reset_emojis')}
        />
      </Section>
    </>
  );
});
