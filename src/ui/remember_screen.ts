import { dialogs } from './dialogs';
import { homePages } from './home_pages';
import { navigation } from './navigation';

const currentScreenKey = () =>
  [navigation.screens.at(-1)?.key, homePages.current, dialogs.open.at(-1)?.key].join();

/**
 * Returns a function that checks whether the user is still on the same screen, page and dialog. If
 * not, a late reply must not open anything.
 */
export function rememberScreen(): () => boolean {
  const initialKey = currentScreenKey();
  return () => currentScreenKey() === initialKey;
}
