/*
 * Shows one tab for each entry of SECTIONS and a save button that applies to the chosen one.
 * Mounting starts a reload, and the editor's `isReading`, `failure` and `isLoaded` then decide
 * whether loading lines, an error or the controls appear. The controls write into the editor,
 * which belongs to the caller, so switching tabs loses no input. Saving takes the chosen section's
 * fields from the same editor and reports the outcome in a notice.
 */
import { Tabs } from '@base-ui/react/tabs';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { tr } from '../../../i18n/translations';
import { failureText } from '../../../remote/outcome';
import { LoadFailure } from '../../../ui/load_failure';
import { LoadingLines } from '../../../ui/loading';
import { MainButton } from '../../../ui/main_button';
import { pendingTasks } from '../../../ui/pending_tasks';
import { accentInRoom } from '../../../ui/room_accent';
import { sidewaysSwipe } from '../../../ui/sideways_swipe';
import { showFailure, showNotice } from '../../../ui/snack_bars';
import { TabStrip } from '../../../ui/tab_strip';
import { useFirstLoadFinished } from '../../../ui/use_auto_retry';
import { confirmPictureLink } from '../../shared/picture_link';
import type { RoomSettingsEditor } from './room_settings_editor';
import styles from './room_settings_tab.module.css';
import { SECTIONS, settingsOf } from './sections';

/** The room's settings, divided into sections that are saved separately. */
export const RoomSettingsTab = observer(({ editor }: { readonly editor: RoomSettingsEditor }) => {
  const [chosen, setChosen] = useState(SECTIONS[0]!);
  const settings = settingsOf(chosen.section);
  // `void` drops the promise, because React would take a returned value for a cleanup function. A
  // different editor triggers a new load.
  useEffect(() => void editor.read(), [editor]);

  const save = async () => {
    // Falsy if the section has no picture, the link is unchanged or it was cleared, so removing a
    // picture needs no confirmation.
    const newPicture = settings.includes('externalImageUrl') && editor.unsaved?.externalImageUrl;
    // Declining ends the save before a request is sent. The typed link stays in the editor as an
    // unsaved change.
    if (newPicture && !(await confirmPictureLink(newPicture))) return;
    const outcome = await editor.save(chosen.section, settings);
    if (outcome.status === 'done')
      showNotice(tr('room_settings_saved'), tr(`saved_${chosen.section}`));
    else showFailure(tr('not_saved'), failureText(outcome));
  };
  // A new editor has `isReading` set before its first request, so the error below isn't shown
  // while that first load is still running.
  const wasRead = useFirstLoadFinished(editor.isReading);
  // The fallback text covers settings that aren't loaded although no failure was recorded. If a
  // later reload fails, the message appears above the controls, which stay usable with the
  // previous settings.
  const failure = editor.failure || (editor.isLoaded ? '' : tr('room_settings_not_read'));
  const swipe = sidewaysSwipe(SECTIONS, chosen, setChosen);
  const tabs = SECTIONS.map(({ section, label, icon }) => ({
    id: section,
    label: tr(label),
    icon,
  }));
  return (
    <Tabs.Root
      className={styles.tab}
      onValueChange={(section) => setChosen(SECTIONS.find((one) => one.section === section)!)}
      // Applies the chosen color to the whole tab, as a preview before it is saved for everybody.
      style={accentInRoom(editor.values.color)}
      value={chosen.section}
    >
      <TabStrip
        chosen={chosen.section}
        label={tr('administration_settings')}
        look="pill"
        tabs={tabs}
      />
      {failure && wasRead && (
        <LoadFailure
          isBusy={editor.isReading}
          onRetry={() => void editor.read()}
          errorMessage={failure}
        />
      )}
      {SECTIONS.map(({ section, Content }) => (
        <Tabs.Panel className={styles.section} key={section} value={section} {...swipe}>
          {editor.isLoaded && (
            <div className={styles.card}>
              <Content editor={editor} />
            </div>
          )}
          {!editor.isLoaded && !wasRead && (
            <p className={styles.waiting} role="status">
              <LoadingLines />
              {tr('room_settings_loading')}
            </p>
          )}
        </Tabs.Panel>
      ))}
      {editor.isLoaded && (
        <footer className={styles.save} data-gives-way>
          <small>{tr('section_unsaved')}</small>
          <MainButton
            disabled={pendingTasks.has(editor) || !editor.canSave(settings)}
            onClick={() => pendingTasks.run(editor, save)}
          >
            {tr('save')}
          </MainButton>
        </footer>
      )}
    </Tabs.Root>
  );
});
