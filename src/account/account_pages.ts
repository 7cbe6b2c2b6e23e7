import { closeDialogs } from '../ui/dialogs';
import { homePages } from '../ui/home_pages';
import { AT_SIGN_OUT, navigation, type RouteName } from '../ui/navigation';

/** Closes everything on screen that belongs to the account, after its user has signed out. */
export function closeAccountPages(): void {
  const { currentRoute } = navigation;
  const isHome = currentRoute === '/HomeScr' && homePages.current !== 'rooms';
  // Dialogs over other screens have nothing to do with the account.
  if (isHome || AT_SIGN_OUT[currentRoute] !== 'stays') closeDialogs();
  const routes = Object.keys(AT_SIGN_OUT) as RouteName[];
  navigation.close(...routes.filter((route) => AT_SIGN_OUT[route] === 'closes'));
}
