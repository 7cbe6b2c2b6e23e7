import { startTransition } from 'react';
import { createRoot } from 'react-dom/client';
import { DirectoryController } from '../directory/directory_controller';
import { type LanguageCode, translations } from '../i18n/translations';
import { bounded } from '../platform/bounded';
import { firstListShown } from '../screens/directory/first_list';
import { keptStay } from '../session/kept/kept_stay';
import { shouldPromptForLanguage } from '../settings/initial_language';
import { languageChoice } from '../settings/language_choice';
import { showLanguageChooser } from '../ui/language_chooser';
import { navigation } from '../ui/navigation';
import { App } from './app';
import { schedulePendingNavigation } from './notification_taps';
import type { Opening } from './opening/opening';
import { startUp } from './start_up';
import { findWayBack } from './way_back';

/** Gets the home screen ready behind the opening, and shows it when the phases are through. */
export async function start(
  opening: Opening,
  phases: Promise<void>,
  language: LanguageCode,
): Promise<void> {
  void DirectoryController.current.open();
  const finished = opening.finish(phases);
  const ready = startUp();
  const wayBack = findWayBack().catch(() => null);
  await translations.use(language);
  await new Promise<void>((resolve) => {
    const root = createRoot(document.getElementById('root')!);
    // In small steps, so that the opening goes on meanwhile.
    startTransition(() => root.render(<App onShown={resolve} />));
  });
  await ready;
  const mustAsk = await shouldPromptForLanguage();
  // Who was in a room doesn't see the list of rooms first.
  const comeBack = await wayBack;
  await finished;
  if (mustAsk) await askForLanguage();
  opening.close();
  navigation.endOpening();
  await comeBack?.();
  schedulePendingNavigation();

  await firstListShown();
  void keptStay.forgetOld().catch(() => {});
  void import('./spare_font.css').catch(() => {});
  void import('../screens/entry/entry_dialog').catch(() => {});
  if (import.meta.env.PROD) void startServiceWorker();
}

async function startServiceWorker(): Promise<void> {
  const { serviceWorker } = navigator;
  if (!serviceWorker) return;
  await serviceWorker.register('/service_worker.js').catch(() => {});
  const { active } = await serviceWorker.ready;
  active?.postMessage({ type: 'keep_files', script: import.meta.url });
}

async function askForLanguage(): Promise<void> {
  const language = await showLanguageChooser({ canCancel: false });
  await bounded(() => languageChoice.changeLanguage(language ?? 'en'));
}
