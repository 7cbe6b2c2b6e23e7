// The theme comes first: what a component says of itself counts more.
import './theme.css';
import './fonts.css';
import './opening/opening.css';
import { directoryTexts } from '../directory/directory_texts';
import { loadTexts } from '../i18n/texts';
import { bounded } from '../platform/bounded';
import { usePlatform } from '../platform/platform';
import { webPlatform } from '../platform/web/web_platform';
import { initialLanguage, languageToPrepare } from '../settings/initial_language';
import { loadPatiently } from '../ui/load_patiently';
import { Opening } from './opening/opening';

// This much is there quickly on any network.
usePlatform(webPlatform());
void open();

/** The opening, the question for the rooms and the loading of all else go on side by side. */
async function open(): Promise<void> {
  const opening = new Opening();
  directoryTexts.askEarly();
  const app = loadPatiently(() => import('./start').catch(beginAnewIfLost));
  const [current = 'en', next = 'en'] = await Promise.all([
    bounded(initialLanguage),
    bounded(languageToPrepare),
  ]);
  const texts = loadPatiently(() => loadTexts(next));
  const phases = opening.run(current);
  await texts;
  await (await app).start(opening, phases);
}

/** `index.html` has it, for when not even this file comes. */
declare const beginAnew: () => Promise<never>;

/** The page has asked for the app's main part by itself. */
function beginAnewIfLost(failure: unknown): Promise<never> {
  if (/dynamically imported|module script/i.test(String(failure))) return beginAnew();
  throw failure;
}
