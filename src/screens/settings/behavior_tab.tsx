/*
 * Covers the language, the automatic welcome message and the list of recent smiles. The welcome
 * switch and text write to personalSettings, while the language row opens a chooser and the smiles
 * row clears its list at once. The component observes both the settings and the current language,
 * so its rows follow either.
 */
import smile from '@material-symbols/svg-400/rounded/mood.svg';
import translate from '@material-symbols/svg-400/rounded/translate.svg';
import { observer } from 'mobx-react-lite';
import { tr, translations } from '../../i18n/translations';
import { languageChoice } from '../../settings/language_choice';
import { personalSettings } from '../../settings/personal_settings';
import { TextField } from '../../ui/fields';
import { LANGUAGE_NAMES } from '../../ui/language_chooser';
import { forgetRecentSmiles } from './actions';
import styles from './behavior_tab.module.css';
import { InlineAction, Section, SwitchRow } from './rows';

export const BehaviorTab = observer(() => {
  const settings = personalSettings;
  // The language row is titled with the language in use, from translations, and not with the saved
  // choice. The welcome field exists only while autoWelcome is on; switching it off removes the
  // field but leaves welcomeText as it was, so the text is back when the switch is turned on
  // again.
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
        {settings.autoWelcome && (
          <div className={styles.welcome}>
            <TextField
              label={tr('settings_welcome_message_hint')}
              onChange={(text) => {
                // Written on each keystroke, since the field has no draft of its own.
                settings.welcomeText = text;
              }}
              rows={2}
              text={settings.welcomeText}
            />
          </div>
        )}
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
