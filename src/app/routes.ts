import { type ComponentType, lazy } from 'react';
import type { RouteName } from '../ui/navigation';
import { KestroSplashScr } from './splash/kestro_splash_scr';

interface RouteEntry {
  readonly name: RouteName;
  readonly screen: ComponentType;
}

export const loadHome = async () => ({
  default: (await import('../screens/home/home_scr')).HomeScr,
});
const HomeScr = lazy(loadHome);
const RoomsScr = lazy(async () => ({
  default: (await import('../screens/home/rooms/rooms_scr')).RoomsScr,
}));
const RoomsSearchScr = lazy(async () => ({
  default: (await import('../screens/home/rooms/rooms_search_scr')).RoomsSearchScr,
}));
const RoomChatScr = lazy(async () => ({
  default: (await import('../screens/room/room_chat_scr')).RoomChatScr,
}));
const GeneralSetSrc = lazy(async () => ({
  default: (await import('../screens/settings/general_set_src')).GeneralSetSrc,
}));

/** Which screen each route shows. All but the first load when they are opened. */
export const AppRoutes = {
  routes: [
    { name: '/SplashScr', screen: KestroSplashScr },
    { name: '/HomeScr', screen: HomeScr },
    { name: '/LayoutScr', screen: HomeScr },
    { name: '/RoomsScr', screen: RoomsScr },
    { name: '/RoomsSearchScr', screen: RoomsSearchScr },
    { name: '/RoomChatScr', screen: RoomChatScr },
    { name: '/GeneralSetSrc', screen: GeneralSetSrc },
  ] satisfies RouteEntry[] as readonly RouteEntry[],
};
