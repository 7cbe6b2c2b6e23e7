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

/** Which screen each route shows. All but the first load when they are opened. */
export const AppRoutes = {
  routes: [
    { name: '/SplashScr', screen: KestroSplashScr },
    { name: '/HomeScr', screen: HomeScr },
    { name: '/LayoutScr', screen: HomeScr },
  ] satisfies RouteEntry[] as readonly RouteEntry[],
};
