import { makeAutoObservable, observableRef } from 'mobx';
import { onBack } from './back';

/** The named routes with what each is opened with. */
export interface Routes {
  '/SplashScr': undefined;
  '/HomeScr': undefined;
  '/LayoutScr': undefined;
  '/RoomsScr': undefined;
  '/RoomsSearchScr': undefined;
  '/RoomChatScr': undefined;
  '/SettingScr': { readonly roomNo: string; readonly roomName: string };
  '/GeneralSetSrc': undefined;
  '/EditProfileScr': undefined;
}

export type RouteName = keyof Routes;

/** One opened screen. */
export interface Place {
  readonly key: number;
  readonly route: RouteName;
  readonly args: Routes[RouteName];
}

type Arguments<Name extends RouteName> = Routes[Name] extends undefined ? [] : [Routes[Name]];

/** Which screens are open, the last one on top. */
class Navigation {
  places: readonly Place[] = [{ key: 0, route: '/SplashScr', args: undefined }];
  private lastKey = 0;
  private forgetBack: (() => void) | null = null;

  constructor() {
    makeAutoObservable(this, { places: observableRef });
  }

  get currentRoute(): RouteName {
    return this.places.at(-1)!.route;
  }

  /** Opens a screen on top of the current one. */
  open<Name extends RouteName>(route: Name, ...args: Arguments<Name>): void {
    this.show([...this.places, this.place(route, args[0])]);
  }

  /** Closes every screen and opens this one. */
  replaceAll<Name extends RouteName>(route: Name, ...args: Arguments<Name>): void {
    this.show([this.place(route, args[0])]);
  }

  /** Closes the screen on top, unless it is the only one. */
  back(): void {
    if (this.places.length > 1) this.show(this.places.slice(0, -1));
  }

  private place(route: RouteName, args: Routes[RouteName]): Place {
    this.lastKey += 1;
    return { key: this.lastKey, route, args };
  }

  private show(places: readonly Place[]): void {
    this.places = places;
    this.forgetBack?.();
    this.forgetBack = places.length > 1 ? onBack(() => this.back()) : null;
  }
}

export const navigation = new Navigation();
