/*
 * Shows the current background in a strip, with buttons to pick a preset, upload a picture or
 * clear the background. The tier in the editor's profile decides what is offered: the presets, the
 * upload, or no card at all. `choosePreset` opens a sheet that resolves to the key of the tapped
 * preset, which then goes to the editor. Uploading takes another path, through `changeCover`,
 * which the header's picture menu calls too.
 */
import wallpaper from '@material-symbols/svg-400/rounded/wallpaper.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { AdaptiveImage } from '../../../ui/adaptive_image';
import { showDialog } from '../../../ui/dialogs';
import { roomAccent } from '../../../ui/room_accent';
import { backgroundSources } from '../../shared/backgrounds';
import styles from './background_card.module.css';
import form from './facts_form.module.css';
import type { ProfileEditor } from './profile_editor';
import { Section } from './section';
import { allowedPresets, canUploadCover } from './tier_rights';

/** Lets the user choose the background behind their name. */
export const BackgroundCard = observer(({ editor }: { readonly editor: ProfileEditor }) => {
  const { background, tier } = editor.profile;
  // The strip shows this text when there is no picture. An empty background means "none" only if
  // the editor knows the value; otherwise the text says that the stored one is kept.
  const none = editor.knows('background') ? 'edit_profile_no_background' : 'profile_field_kept';
  // A tier without presets gets no card, and so no upload or clear button here either.
  if (allowedPresets(tier).length === 0) return null;
  const canUpload = canUploadCover(tier);
  return (
    <Section icon={wallpaper} title={tr('edit_profile_background_title')}>
      <div className={styles.strip}>
        <AdaptiveImage fallback={<span>{tr(none)}</span>} sources={backgroundSources(background)} />
      </div>
      <div className={form.buttons}>
        <button onClick={() => choosePreset(editor)} type="button">
          {tr('edit_profile_pick_background')}
        </button>
        <button disabled={!canUpload} onClick={() => editor.changeCover()} type="button">
          {tr('edit_profile_upload_background')}
        </button>
        <button
          disabled={background === ''}
          onClick={() => editor.changeBackground('')}
          type="button"
        >
          {tr('clear')}
        </button>
      </div>
      {!canUpload && <p className={form.note}>{tr('edit_profile_background_upload_limit')}</p>}
    </Section>
  );
});

/**
 * Reads the background and the tier once, when the sheet opens. The pressed state and the number
 * in the title therefore belong to that moment.
 */
async function choosePreset(editor: ProfileEditor): Promise<void> {
  const { background: current, tier } = editor.profile;
  const [currentSource] = backgroundSources(current);
  const presets = allowedPresets(tier);
  const label = tr('edit_profile_choose_background_count', { count: presets.length });
  const background = await showDialog<string>({
    label,
    kind: 'sheet',
    content: (close) => (
      <div className={styles.sheet} style={roomAccent()}>
        <header className={form.buttons}>
          <h2>{label}</h2>
          {canUploadCover(tier) && (
            <button
              onClick={() => {
                // Closes without a value, so the dialog yields undefined and no preset is set
                // after the upload has been started.
                close();
                void editor.changeCover();
              }}
              type="button"
            >
              {tr('edit_profile_upload_background')}
            </button>
          )}
        </header>
        {presets.map((preset) => (
          <button
            aria-label={preset}
            // The current background may be stored as a path instead of the preset's key.
            aria-pressed={backgroundSources(preset)[0] === currentSource}
            className={styles.strip}
            key={preset}
            onClick={() => close(preset)}
            type="button"
          >
            <AdaptiveImage fallback={null} isLazy sources={backgroundSources(preset)} />
            <small>{preset.padStart(2, '0')}</small>
          </button>
        ))}
      </div>
    ),
  });
  // Undefined means that no preset was chosen, so the background stays as it is. The test is not
  // for an empty string, since that is the value with which the card clears the background.
  if (background !== undefined) editor.changeBackground(background);
}
