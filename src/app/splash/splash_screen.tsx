/*
 * Draws the opening screen from the state of a `BootFlow` and decides when the app moves on.
 * Mounting starts `openApp`, which waits for the phases, asks for a language if necessary and then
 * goes to the home screen. Unmounting aborts the signal that both `openApp` and the flow check.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { languageChoice } from '../../settings/language_choice';
import { showLanguageChooser } from '../../ui/language_chooser';
import { navigation } from '../../ui/navigation';
import { bounded } from '../bounded';
import { schedulePendingNavigation } from '../notification_taps';
import { BootFlow } from './boot_flow';
import styles from './splash_screen.module.css';

/** The first screen: shows the app opening, asks for the language on the very first start. */
export const SplashScreen = observer(() => {
  // The initializer runs once per mount. A new flow on each render would restart the effect below.
  const [flow] = useState(() => new BootFlow());

  useEffect(() => {
    const stay = new AbortController();
    void openApp(flow, stay.signal);
    return () => stay.abort();
  }, [flow]);

  return (
    <main className={styles.screen}>
      <div aria-hidden="true" className={styles.aurora}>
        <i />
        <i />
        <i />
      </div>
      <div className={styles.card}>
        <Emblem />
        <h1 className={styles.name}>
          <span className={styles.latin}>Kestro</span> <span lang="ar">كيسترو</span>
        </h1>
        <StatusLine text={flow.statusText} />
        <div
          aria-label={flow.statusText}
          aria-valuenow={flow.progress}
          className={styles.track}
          role="progressbar"
        >
          <div className={styles.fill} style={{ inlineSize: `${flow.progress}%` }} />
        </div>
        <p aria-hidden="true" className={styles.percent}>
          {flow.progress}%
        </p>
      </div>
    </main>
  );
});

async function openApp(flow: BootFlow, signal: AbortSignal): Promise<void> {
  await flow.run(signal);
  if (signal.aborted) return;
  if (await languageChoice.shouldPromptForLanguage()) {
    const language = await showLanguageChooser({ barrierDismissible: false });
    // Closing the chooser without a choice counts as English.
    await bounded(() => languageChoice.changeLanguage(language ?? 'en'));
  }
  // Checked again, because the user may take any time to answer, and the screen may be gone by
  // then. Navigating now would replace whatever has taken its place.
  if (signal.aborted) return;
  navigation.replaceAll('/HomeScr');
  schedulePendingNavigation();
}

function Emblem() {
  return (
    <div aria-hidden="true" className={styles.emblem}>
      <div className={styles.ring} />
      <svg aria-hidden="true" className={styles.dashes} viewBox="0 0 108 108">
        <rect height="107" rx="34" width="107" x="0.5" y="0.5" />
      </svg>
      <img alt="" src="/assets/icon/icon.png" />
    </div>
  );
}

/** Fades from one text to the next. */
function StatusLine({ text }: { text: string }) {
  const [texts, setTexts] = useState({ now: text, before: '' });
  // Setting state while rendering makes React render again before it updates the page, so the old
  // and the new text appear together. The condition ends the repetition: after a change from "A"
  // to "B", `now` is "B" and `before` is "A".
  if (texts.now !== text) setTexts({ now: text, before: texts.now });
  // New keys make React create new spans, so that their animations start afresh. Without the dash,
  // the span that showed "A" would be reused as the leaving one.
  return (
    <p className={styles.status}>
      <span aria-hidden="true" className={styles.leaving} key={`-${texts.before}`}>
        {texts.before}
      </span>
      <span className={styles.coming} key={texts.now}>
        {texts.now}
      </span>
    </p>
  );
}
