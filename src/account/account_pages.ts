import { closeDialogs } from '../ui/dialogs';
import { homePages } from '../ui/home_pages';
import { navigation, type RouteName, SIGN_OUT_EFFECTS } from '../ui/navigation';

/** Closes all pages and dialogs that belong to the account, after its user has signed out. */
export function closeAccountPages(): void {
  const { currentRoute } = navigation;
  const isHome = currentRoute === '/HomeScr' && homePages.current !== 'rooms';
  // Dialogs over other screens don't belong to the account.
  if (isHome || SIGN_OUT_EFFECTS[currentRoute] !== 'stays') {
    closeDialogs(({ outlivesAccount }) => !outlivesAccount);
  }
  const routes = Object.keys(SIGN_OUT_EFFECTS) as RouteName[];
  navigation.close(...routes.filter((route) => SIGN_OUT_EFFECTS[route] === 'closes'));
}
