import { type ComponentType, lazy } from 'react';
import type { RouteName } from '../ui/navigation';
import { SplashScreen } from './splash/splash_screen';

export const loadHome = async () => ({
  default: (await import('../screens/home/home_screen')).HomeScreen,
});
const HomeScreen = lazy(loadHome);
const DirectoryScreen = lazy(async () => ({
  default: (await import('../screens/directory/directory_screen')).DirectoryScreen,
}));
const DirectorySearchScreen = lazy(async () => ({
  default: (await import('../screens/directory/directory_search_screen')).DirectorySearchScreen,
}));
const RoomChatScreen = lazy(async () => ({
  default: (await import('../screens/room/room_chat_screen')).RoomChatScreen,
}));
const PersonalSettingsScreen = lazy(async () => ({
  default: (await import('../screens/settings/personal_settings_screen')).PersonalSettingsScreen,
}));
const ProfileCenterScreen = lazy(async () => ({
  default: (await import('../screens/account/profile_center/profile_center_screen'))
    .ProfileCenterScreen,
}));
const GamesScreen = lazy(async () => ({
  default: (await import('../screens/games/games_screen')).GamesScreen,
}));

/** Which screen each route shows. All but the first load when they are opened. */
export const routes: Readonly<Record<RouteName, ComponentType>> = {
  '/SplashScr': SplashScreen,
  '/HomeScr': HomeScreen,
  '/LayoutScr': HomeScreen,
  '/RoomsScr': DirectoryScreen,
  '/RoomsSearchScr': DirectorySearchScreen,
  '/RoomChatScr': RoomChatScreen,
  '/GeneralSetSrc': PersonalSettingsScreen,
  '/ProfileCenterScr': ProfileCenterScreen,
  '/GamesScr': GamesScreen,
};
