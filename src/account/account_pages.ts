import { closeDialogs } from '../ui/dialogs';
import { homePages } from '../ui/home_pages';
import { navigation, type RouteName } from '../ui/navigation';

/** Screens that show what only the user may see. */
const OWN: readonly RouteName[] = [
  '/ProfileCenterScr',
  '/MyNamesScr',
  '/MyRoomsScr',
  '/MyRootsScr',
  '/RoomOwnerScr',
];

/** When whoever was signed in has gone, nothing of theirs stays on the screen. */
export function closeAccountPages(): void {
  const { currentRoute } = navigation;
  const isHome = currentRoute === '/HomeScr' && homePages.current !== 'rooms';
  // Over other screens lies what has nothing to do with the account.
  if (isHome || currentRoute === '/StoreScr' || OWN.includes(currentRoute)) closeDialogs();
  navigation.close(...OWN);
}
