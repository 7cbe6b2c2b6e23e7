/*
 * Lays out the form for the facts of the user's profile, together with the cards for the tier's
 * end, the entrance and the background. Each text field shows its value from the editor's profile
 * and passes every keystroke to `editor.edit`; submitting the form calls `editor.save`. The form
 * itself holds no values, so the editor remains the only place where unsaved changes live.
 */
import badge from '@material-symbols/svg-400/rounded/badge.svg';
import chat from '@material-symbols/svg-400/rounded/chat_bubble.svg';
import notes from '@material-symbols/svg-400/rounded/notes.svg';
import save from '@material-symbols/svg-400/rounded/save.svg';
import { observer } from 'mobx-react-lite';
import type { ProfileField } from '../../../account/profile/profile_records';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { TextField } from '../../../ui/fields';
import { MainButton } from '../../../ui/main_button';
import { BackgroundCard } from './background_card';
import { EntranceCard } from './entrance_card';
import styles from './facts_form.module.css';
import type { ProfileEditor } from './profile_editor';
import { Section } from './section';
import { TierEnd } from './tier_end';

/**
 * The facts with a single line, in the order in which they appear. The name of each is both the
 * key read from the profile and the key written by `editor.edit`. Status and about have several
 * lines and are placed in sections of their own.
 */
const FIELDS: readonly (readonly [ProfileField, TranslationKey])[] = [
  ['gender', 'profile_field_gender'],
  ['birth', 'profile_field_birth'],
  ['country', 'profile_field_country'],
  ['residence', 'profile_field_residence'],
  ['marital', 'profile_field_marital'],
  ['job', 'profile_field_job'],
];

export const FactsForm = observer(({ editor }: { readonly editor: ProfileEditor }) => {
  const { profile } = editor;
  // Nothing can be typed before the profile is there, so no edit starts from values that are still
  // missing.
  if (!editor.isLoaded) return null;
  /**
   * A text field for one fact. Fields with several lines are in their own section, whose title replaces the label.
   */
  const field = (fact: ProfileField, label: TranslationKey, lines = 1) => (
    <TextField
      // Explains that the value is unknown. Otherwise the empty field would look as if there were no value.
      hint={editor.knows(fact) ? undefined : tr('profile_field_kept')}
      isLabelHidden={lines > 1}
      key={fact}
      label={tr(label)}
      rows={lines}
      onChange={(text) => editor.edit({ [fact]: text })}
      text={profile[fact]}
    />
  );
  return (
    <form
      className={styles.form}
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load a new page. The
        // Enter key in a field with one line arrives here too, not only the save button.
        event.preventDefault();
        void editor.save();
      }}
    >
      <TierEnd date={profile.tierEnds} />
      <EntranceCard editor={editor} />
      <BackgroundCard editor={editor} />
      <Section icon={chat} title={tr('profile_field_status')}>
        {field('status', 'profile_field_status', 2)}
      </Section>
      <Section icon={badge} title={tr('profile_tab_info')}>
        <div className={styles.pairs}>{FIELDS.map(([fact, label]) => field(fact, label))}</div>
      </Section>
      <Section icon={notes} title={tr('profile_field_about')}>
        {field('about', 'profile_field_about', 4)}
      </Section>
      <div className={styles.foot} data-gives-way>
        <p className={styles.note}>{tr('edit_profile_save_hint')}</p>
        <MainButton className={styles.save} disabled={editor.isBusy} icon={save} type="submit">
          {tr('save_settings')}
        </MainButton>
      </div>
    </form>
  );
});
