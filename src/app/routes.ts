import { type ComponentType, lazy } from 'react';
import { DirectoryScreen } from '../screens/directory/directory_screen';
import { HomeScreen } from '../screens/home/home_screen';
import type { RouteName } from '../ui/navigation';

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
const ProfileScreen = lazy(async () => ({
  default: (await import('../screens/profile/profile_screen')).ProfileScreen,
}));
const ProfileEditorScreen = lazy(async () => ({
  default: (await import('../screens/profile/editor/profile_editor_screen')).ProfileEditorScreen,
}));

/** Which screen each route shows. What the first list of rooms doesn't need loads when it is opened. */
export const routes: Readonly<Record<RouteName, ComponentType<{ nameId: number }>>> = {
  // It gets ready behind the opening.
  '/SplashScr': HomeScreen,
  '/HomeScr': HomeScreen,
  '/LayoutScr': HomeScreen,
  '/RoomsScr': DirectoryScreen,
  '/RoomsSearchScr': DirectorySearchScreen,
  '/RoomChatScr': RoomChatScreen,
  '/GeneralSetSrc': PersonalSettingsScreen,
  '/ProfileCenterScr': ProfileCenterScreen,
  '/ProfileScr': ProfileScreen,
  '/EditProfileScr': ProfileEditorScreen,
};
