import chatBubble from '@material-symbols/svg-400/rounded/chat_bubble-fill.svg';
import { useState } from 'react';
import { type LanguageCode, tr, translations } from '../i18n/translations';
import { showDialog } from './dialogs';
import { Icon } from './icon';
import styles from './language_chooser.module.css';

/** Each language as its speakers call it. */
export const LANGUAGE_NAMES: Readonly<Record<LanguageCode, string>> = {
  ar: 'العربية',
  en: 'English',
  fr: 'Français',
};

interface Language {
  readonly code: LanguageCode;
  readonly badgeText: string;
  readonly directionLabel: 'RTL' | 'LTR';
}

const LANGUAGES: readonly Language[] = [
  { code: 'ar', badgeText: 'ع', directionLabel: 'RTL' },
  { code: 'en', badgeText: 'EN', directionLabel: 'LTR' },
  { code: 'fr', badgeText: 'FR', directionLabel: 'LTR' },
];

/** Asks for the interface language; undefined when the user leaves without choosing one. */
export function showLanguageChooser({ canCancel = true } = {}) {
  return showDialog<LanguageCode>({
    label: tr('choose_language_title'),
    dismissible: canCancel,
    content: (close) => <LanguageChooser canCancel={canCancel} onClose={close} />,
  });
}

interface LanguageChooserProps {
  readonly canCancel: boolean;
  readonly onClose: (language?: LanguageCode) => void;
}

function LanguageChooser({ canCancel, onClose }: LanguageChooserProps) {
  return (
    <div className={styles.card}>
      <Emblem />
      <p className={styles.brand}>KESTRO</p>
      <h2 className={styles.title}>{tr('choose_language_title')}</h2>
      <p className={styles.subtitle}>{tr('choose_language_subtitle')}</p>
      <ul className={styles.languages}>
        {LANGUAGES.map(({ code, badgeText, directionLabel }) => (
          <li key={code}>
            <button
              aria-current={code === translations.language}
              aria-label={LANGUAGE_NAMES[code]}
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
      <button
        className={styles.cancel}
        disabled={!canCancel}
        onClick={() => onClose()}
        type="button"
      >
        {tr('cancel')}
      </button>
    </div>
  );
}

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
