import { type ComponentType, lazy } from 'react';
import type { RouteName } from '../ui/navigation';
import { KestroSplashScr } from './splash/kestro_splash_scr';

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
export const AppRoutes: Readonly<Record<RouteName, ComponentType>> = {
  '/SplashScr': KestroSplashScr,
  '/HomeScr': HomeScr,
  '/LayoutScr': HomeScr,
  '/RoomsScr': RoomsScr,
  '/RoomsSearchScr': RoomsSearchScr,
  '/RoomChatScr': RoomChatScr,
  '/GeneralSetSrc': GeneralSetSrc,
};
