/*
 * Maps every route to the component that draws it. The home screen and the standalone directory
 * are imported statically, so their code arrives together with this module. The other screens are
 * given to `lazyComponent` as functions that call `import()`, so evaluating this module requests
 * none of them. The record is keyed by `RouteName`, which makes a route without a screen a type
 * error.
 */
import type { ComponentType } from 'react';
import { StandaloneDirectory } from '../screens/directory/directory_screen';
import { HomeScreen } from '../screens/home/home_screen';
import { lazyComponent } from '../ui/lazy_component';
import type { RouteName } from '../ui/navigation';

/**
 * The path is a literal so that the bundler can find the module and split it off. `import()`
 * resolves with the whole module, hence the named export is picked from it.
 */
const DirectorySearchScreen = lazyComponent(
  async () => (await import('../screens/directory/directory_search_screen')).DirectorySearchScreen,
);
/**
 * `prepareReturnToRoom` imports the same module before it navigates to this screen. A loaded
 * module isn't downloaded twice, so the return after a reload needs no second request here.
 */
const RoomChatScreen = lazyComponent(
  async () => (await import('../screens/room/room_chat_screen')).RoomChatScreen,
);
/**
 * Belongs to '/GeneralSetSrc'. The key ends in "Src", unlike the other routes, and has to match
 * `RouteName` exactly.
 */
const PersonalSettingsScreen = lazyComponent(
  async () => (await import('../screens/settings/personal_settings_screen')).PersonalSettingsScreen,
);
const ProfileCenterScreen = lazyComponent(
  async () =>
    (await import('../screens/account/profile_center/profile_center_screen')).ProfileCenterScreen,
);
const ProfileScreen = lazyComponent(
  async () => (await import('../screens/profile/profile_screen')).ProfileScreen,
);
const ProfileEditorScreen = lazyComponent(
  async () => (await import('../screens/profile/editor/profile_editor_screen')).ProfileEditorScreen,
);
const StoreScreen = lazyComponent(
  async () => (await import('../screens/store/store_screen')).StoreScreen,
);
const NamesScreen = lazyComponent(
  async () => (await import('../screens/owned/names/names_screen')).NamesScreen,
);
/**
 * Belongs to '/MyRoomsScr'. The similar '/RoomsScr' shows the standalone directory instead.
 */
const RoomsScreen = lazyComponent(
  async () => (await import('../screens/owned/rooms/rooms_screen')).RoomsScreen,
);
const RootsScreen = lazyComponent(
  async () => (await import('../screens/owned/roots/roots_screen')).RootsScreen,
);
const RoomOwnerScreen = lazyComponent(
  async () => (await import('../screens/room_owner/room_owner_screen')).RoomOwnerScreen,
);
/**
 * Belongs to '/SettingScr', whereas the personal settings have a route of their own.
 */
const AdministrationScreen = lazyComponent(
  async () =>
    (await import('../screens/administration/administration_screen')).AdministrationScreen,
);
// All games are in one chunk, because on a bad network each additional request means another wait.
const game = (name: keyof typeof import('../screens/games/all_games')) =>
  lazyComponent(async () => (await import('../screens/games/all_games'))[name]);

/** The screen for each route. Screens that aren't needed for the first list of rooms are loaded on demand. */
export const routes: Readonly<Record<RouteName, ComponentType<{ nameId: number }>>> = {
  // The home screen is prepared behind the splash screen.
  '/SplashScr': HomeScreen,
  '/HomeScr': HomeScreen,
  '/LayoutScr': HomeScreen,
  '/RoomsScr': StandaloneDirectory,
  '/RoomsSearchScr': DirectorySearchScreen,
  '/RoomChatScr': RoomChatScreen,
  '/GeneralSetSrc': PersonalSettingsScreen,
  '/ProfileCenterScr': ProfileCenterScreen,
  '/ProfileScr': ProfileScreen,
  '/EditProfileScr': ProfileEditorScreen,
  '/StoreScr': StoreScreen,
  '/MyRootsScr': RootsScreen,
  '/RoomOwnerScr': RoomOwnerScreen,
  '/MyRoomsScr': RoomsScreen,
  '/MyNamesScr': NamesScreen,
  '/SettingScr': AdministrationScreen,
  '/GamesScr': game('GamesScreen'),
  '/GameHubScr': game('GameHubScreen'),
  '/LudoModesScr': game('LudoModes'),
  '/LocalLudoScr': game('LocalLudoScreen'),
  '/ServerLudoScr': game('ServerLudoScreen'),
  '/FallingBlocksScr': game('FallingBlocks'),
  '/JigsawScr': game('Jigsaw'),
  '/MazeScr': game('Maze'),
};
