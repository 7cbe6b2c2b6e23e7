// The theme comes first: what a component says of itself counts more.
import './theme.css';
import './fonts.css';
import './opening/opening.css';
import { directoryTexts } from '../directory/directory_texts';
import { loadTexts } from '../i18n/texts';
import { bounded } from '../platform/bounded';
import { GonePart, patiently } from '../platform/patiently';
import { usePlatform } from '../platform/platform';
import { webPlatform } from '../platform/web/web_platform';
import {
  initialLanguage,
  languageToPrepare,
  notedLanguage,
  phoneLanguage,
} from '../settings/initial_language';
import { Opening } from './opening/opening';

// This much is there quickly on any network.
usePlatform(webPlatform());
void open();

/** The opening, the question for the rooms and the loading of all else go on side by side. */
async function open(): Promise<void> {
  const opening = new Opening();
  directoryTexts.askEarly();
  const app = patiently(() => import('./start'), beginAnewIfGone);
  const noted = notedLanguage();
  // Most likely the right ones, already on their way while a busy phone opens its boxes.
  loadTexts(noted ?? phoneLanguage()).catch(() => {});
  const [current = 'en', next = 'en'] = noted
    ? [noted, noted]
    : await Promise.all([bounded(initialLanguage), bounded(languageToPrepare)]);
  const texts = patiently(() => loadTexts(next), beginAnewIfGone);
  const phases = opening.run(current);
  await texts;
  await (await app).start(opening, phases, next);
}

/** `index.html` has it, for when not even this file comes. */
declare const beginAnew: () => Promise<never>;

function beginAnewIfGone(failure: unknown) {
  return failure instanceof GonePart && beginAnew();
}
