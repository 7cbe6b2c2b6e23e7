// The theme comes first: what a component says of itself counts more.
import './theme.css';
import './fonts.css';
import './opening/opening.css';
import { directoryTexts } from '../directory/directory_texts';
import { loadTexts } from '../i18n/texts';
import { sleep } from '../platform/clock';
import { platform, usePlatform } from '../platform/platform';
import { webPlatform } from '../platform/web/web_platform';
import { initialLanguage, languageToPrepare } from '../settings/initial_language';
import { loadPatiently } from '../ui/load_patiently';
import { bounded } from './bounded';
import { Opening } from './opening/opening';

// This much is there quickly on any network.
usePlatform(webPlatform());
void open();

/** The opening, the question for the rooms and the loading of all else go on side by side. */
async function open(): Promise<void> {
  const opening = new Opening();
  directoryTexts.askEarly();
  const app = import('./start').catch(beginAnew);
  const [current = 'en', next = 'en'] = await Promise.all([
    bounded(initialLanguage),
    bounded(languageToPrepare),
  ]);
  const texts = loadPatiently(() => loadTexts(next));
  const phases = opening.run(current);
  await texts;
  await (await app).start(opening, phases);
}

/**
 * The page has asked for the app's main part by itself, and what a browser has once tried to import in
 * vain it never asks for again: only a new page does.
 */
async function beginAnew(failure: unknown): Promise<never> {
  if (!/dynamically imported|module script/i.test(String(failure))) throw failure;
  // A server that is there without the file isn't asked for the page without end.
  await sleep(platform.clock, 3000);
  await loadPatiently(() => fetch(location.href, { cache: 'no-store' }));
  location.reload();
  return new Promise(() => {});
}
