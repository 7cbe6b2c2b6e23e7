import { dialogs } from './dialogs';
import { homePages } from './home_pages';
import { navigation } from './navigation';

const currentScreenKey = () =>
  [navigation.screens.at(-1)?.key, homePages.current, dialogs.open.at(-1)?.key].join();

/**
 * Remembers what the user has before them. The function tells whether they still have: what they have
 * asked for may come late, and then opens nothing over what they have gone to.
 */
export function rememberScreen(): () => boolean {
  const initialKey = currentScreenKey();
  return () => currentScreenKey() === initialKey;
}
