import { dialogs } from './dialogs';
import { homePages } from './home_pages';
import { navigation } from './navigation';

const currentScreenKey = () =>
  [navigation.screens.at(-1)?.key, homePages.current, dialogs.open.at(-1)?.key].join();

/**
 * Returns a function that tells whether the user is still on the same screen, page and dialog. A
 * late reply must not open anything if they have moved on.
 */
export function rememberScreen(): () => boolean {
  const initialKey = currentScreenKey();
  return () => currentScreenKey() === initialKey;
}
