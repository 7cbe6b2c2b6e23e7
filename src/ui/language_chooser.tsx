/*
 * Asks for the app's language in a dialog and resolves with the picked code; applying it is left
 * to the caller. `canCancel` selects between two forms. When it is true, the title is translated,
 * the current language is marked and a cancel button is shown. When it is false, the question
 * appears once in each language, because no language has been chosen to ask it in.
 */
import chatBubble from '@material-symbols/svg-400/rounded/chat_bubble-fill.svg';
import { useState } from 'react';
import { type LanguageCode, tr, translations } from '../i18n/translations';
import { platform } from '../platform/platform';
import { showDialog } from './dialogs';
import { Icon } from './icon';
import styles from './language_chooser.module.css';

/** The name of each language, written in that language. */
export const LANGUAGE_NAMES: Readonly<Record<LanguageCode, string>> = {
  ar: 'العربية',
  en: 'English',
  fr: 'Français',
};

interface Language {
  readonly code: LanguageCode;
  readonly badgeText: string;
  /**
   * Only displayed as text on the button; the layout direction isn't derived from it.
   */
  readonly directionLabel: 'RTL' | 'LTR';
  /** "Choose the app's language", written in the language itself, for users who haven't chosen one yet. */
  readonly question: string;
}

/**
 * The order here is that of the questions and the buttons. The compiler demands a name in
 * `LANGUAGE_NAMES` for a new language code, but not an entry here, without which it can't be
 * chosen.
 */
const LANGUAGES: readonly Language[] = [
  { code: 'ar', badgeText: 'ع', directionLabel: 'RTL', question: 'اختر لغة التطبيق' },
  { code: 'en', badgeText: 'EN', directionLabel: 'LTR', question: 'Choose app language' },
  { code: 'fr', badgeText: 'FR', directionLabel: 'LTR', question: 'Choisissez la langue' },
];

/** Lets the user choose the language of the app. Resolves with undefined if they cancel. */
export function showLanguageChooser({ canCancel = true } = {}) {
  return showDialog<LanguageCode>({
    label: tr('choose_language_title'),
    dismissible: canCancel,
    content: (close) => <LanguageChooser canCancel={canCancel} onClose={close} />,
  });
}

interface LanguageChooserProps {
  readonly canCancel: boolean;
  /**
   * Cancelling calls this without a code, which is how the dialog comes to resolve with undefined.
   */
  readonly onClose: (language?: LanguageCode) => void;
}

/**
 * Cutting the locale to two letters turns "fr-CA" into "fr", which matches a code. "de-DE" becomes
 * "de", which matches none, so no button is highlighted.
 */
function LanguageChooser({ canCancel, onClose }: LanguageChooserProps) {
  // On the first launch, the phone's language is highlighted.
  const highlighted = canCancel ? translations.language : platform.device.localeName.slice(0, 2);
  return (
    <div className={styles.card}>
      <Emblem />
      <p className={styles.brand}>KESTRO</p>
      {canCancel ? (
        <>
          <h2 className={styles.title}>{tr('choose_language_title')}</h2>
          <p className={styles.subtitle}>{tr('choose_language_subtitle')}</p>
        </>
      ) : (
        <h2 className={styles.title}>
          {LANGUAGES.map(({ code, question }) => (
            <span key={code} lang={code}>
              {question}
            </span>
          ))}
        </h2>
      )}
      <ul className={styles.languages}>
        {LANGUAGES.map(({ code, badgeText, directionLabel }) => (
          <li key={code}>
            <button
              aria-current={code === highlighted}
              className={styles.language}
              lang={code}
              onClick={() => onClose(code)}
              type="button"
            >
              <span className={styles.badge}>{badgeText}</span>
              <span className={styles.name}>{LANGUAGE_NAMES[code]}</span>
              <span className={styles.direction}>{directionLabel}</span>
            </button>
          </li>
        ))}
      </ul>
      {canCancel && (
        <button className={styles.cancel} onClick={() => onClose()} type="button">
          {tr('cancel')}
        </button>
      )}
    </div>
  );
}

/**
 * Once the image fails to load, the icon stays in its place for as long as the dialog is open.
 */
function Emblem() {
  const [missing, setMissing] = useState(false);
  return (
    <div className={styles.emblem}>
      {missing ? (
        <Icon size={30} src={chatBubble} />
      ) : (
        <img alt="" onError={() => setMissing(true)} src="/assets/images/kestro_cube.png" />
      )}
    </div>
  );
}
