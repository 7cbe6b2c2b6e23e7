import { closeDialogs } from '../../ui/dialogs';
import { navigation, type RouteName } from '../../ui/navigation';
import { homePages } from '../home/home_pages';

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
