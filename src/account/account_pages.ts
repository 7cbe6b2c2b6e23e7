import { closeDialogs } from '../ui/dialogs';
import { homePages } from '../ui/home_pages';
import { ACCOUNT_ROUTES, navigation, type RouteName } from '../ui/navigation';

/** When whoever was signed in has gone, nothing of theirs stays on the screen. */
export function closeAccountPages(): void {
  const { currentRoute } = navigation;
  const isHome = currentRoute === '/HomeScr' && homePages.current !== 'rooms';
  const own: readonly RouteName[] = ['/StoreScr', ...ACCOUNT_ROUTES];
  // Over other screens lies what has nothing to do with the account.
  if (isHome || own.includes(currentRoute)) closeDialogs();
  navigation.close(...ACCOUNT_ROUTES);
}
