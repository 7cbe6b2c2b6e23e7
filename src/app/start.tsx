/*
 * Starts the slow tasks side by side and then joins them in the order in which the user sees their
 * results. The directory, the splash screen's last phase, the init steps and the search for a room
 * to resume all run while the app renders. The splash screen is removed only when these and the
 * phases are done, except for the directory, which may still be loading. Work that can wait
 * follows the first list.
 */
import { startTransition } from 'react';
import { createRoot } from 'react-dom/client';
import { DirectoryController } from '../directory/directory_controller';
import { type LanguageCode, translations } from '../i18n/translations';
import { tryWithTimeout } from '../platform/try_with_timeout';
import { waitForFirstList } from '../screens/directory/first_list';
import { persistedStay } from '../session/persistence/persisted_stay';
import { shouldPromptForLanguage } from '../settings/initial_language';
import { languageChoice } from '../settings/language_choice';
import { showLanguageChooser } from '../ui/language_chooser';
import { navigation } from '../ui/navigation';
import { App } from './app';
import { runInitSteps } from './init_steps';
import { schedulePendingNavigation } from './notification_taps';
import { findRoomToResume } from './resume_after_reload';
import { openLinkedRoom, takeLinkedRoom } from './room_link';
import type { SplashScreen } from './splash/splash_screen';

/** Renders the home screen behind the splash screen, and reveals it after the loading phases. */
export async function start(
  splash: SplashScreen,
  phases: Promise<void>,
  language: LanguageCode,
): Promise<void> {
  const linkedRoom = takeLinkedRoom();
  void DirectoryController.current.open();
  // Called before the rendering, because `finish` notes the time at once. Called 400 ms after the
  // splash began, it lets "Ready to enter" end at 1050 + 180 = 1230 ms, unless the phases take
  // longer.
  const splashFinished = splash.finish(phases);
  const initialized = runInitSteps();
  // Caught here rather than at the await further down, since a rejection in between would count as
  // unhandled. A failure means that there is no room to resume.
  const roomToResume = findRoomToResume().catch(() => null);
  await translations.use(language);
  await new Promise<void>((resolve) => {
    const root = createRoot(document.getElementById('root')!);
    // Renders in small steps, which keeps the splash screen smooth.
    startTransition(() => root.render(<App onShown={resolve} />));
  });
  await initialized;
  const needsLanguage = await shouldPromptForLanguage();
  // A user who was in a room returns to it without seeing the list of rooms first.
  const resumeRoom = await roomToResume;
  await splashFinished;
  if (needsLanguage) await askForLanguage();
  splash.close();
  navigation.finishSplash();
  await resumeRoom?.();
  schedulePendingNavigation();
  // Must follow the resume, because `openLinkedRoom` decides by the join state and the current
  // route.
  if (linkedRoom) void openLinkedRoom(linkedRoom);

  // Keeps the downloads below from competing with the list for the network.
  await waitForFirstList();
  void persistedStay.removeExpired().catch(() => {});
  void import('./spare_font.css').catch(() => {});
  void import('../screens/entry/entry_dialog').catch(() => {});
  if (import.meta.env.PROD) void startServiceWorker();
}

async function startServiceWorker(): Promise<void> {
  const { serviceWorker } = navigator;
  // Browsers leave this undefined on pages without a secure context.
  if (!serviceWorker) return;
  await serviceWorker.register('/service_worker.js').catch(() => {});
  // `ready` never rejects. Without an active worker it stays pending, which holds up nothing, as
  // the caller doesn't wait.
  const { active } = await serviceWorker.ready;
  active?.postMessage({ type: 'keep_files', script: import.meta.url });
}

async function askForLanguage(): Promise<void> {
  const language = await showLanguageChooser({ canCancel: false });
  await tryWithTimeout(() => languageChoice.changeLanguage(language ?? 'en'));
}
