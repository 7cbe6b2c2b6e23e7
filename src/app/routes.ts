import { type ComponentType, lazy } from 'react';
import { HomeScr } from '../screens/home/home_scr';
import type { RouteName } from '../ui/navigation';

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

/** Which screen each route shows. All but the home screen load when they are opened. */
export const AppRoutes: Readonly<Record<RouteName, ComponentType>> = {
  // It gets ready behind the opening.
  '/SplashScr': HomeScr,
  '/HomeScr': HomeScr,
  '/LayoutScr': HomeScr,
  '/RoomsScr': RoomsScr,
  '/RoomsSearchScr': RoomsSearchScr,
  '/RoomChatScr': RoomChatScr,
  '/GeneralSetSrc': GeneralSetSrc,
};
