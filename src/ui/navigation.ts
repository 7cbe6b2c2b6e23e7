import { makeAutoObservable, observableRef } from 'mobx';
import { onBack } from './back';

export type RouteName =
  | '/SplashScr'
  | '/HomeScr'
  | '/LayoutScr'
  | '/RoomsScr'
  | '/RoomsSearchScr'
  | '/RoomChatScr'
  | '/GeneralSetSrc'
  | '/ProfileCenterScr'
  | '/ProfileScr'
  | '/EditProfileScr'
  | '/StoreScr'
  | '/MyNamesScr'
  | '/MyRoomsScr'
  | '/MyRootsScr'
  | '/RoomOwnerScr'
  | '/SettingScr'
  | '/GamesScr'
  | '/GameHubScr'
  | '/LudoModesScr'
  | '/LocalLudoScr'
  | '/ServerLudoScr'
  | '/FallingBlocksScr'
  | '/JigsawScr'
  | '/MazeScr';

/** One opened screen. */
export interface Place {
  readonly key: number;
  readonly route: RouteName;
  /** Whom the screen is about, where it is about somebody; else 0. */
  readonly nameId: number;
}

/** Which screens are open, the last one on top. */
class Navigation {
  places: readonly Place[] = [{ key: 0, route: '/SplashScr', nameId: 0 }];
  private lastKey = 0;
  /** What takes the back key from each place but the first. */
  private readonly forgetBack: (() => void)[] = [];

  constructor() {
    makeAutoObservable<this, 'forgetBack'>(this, { places: observableRef, forgetBack: false });
  }

  get currentRoute(): RouteName {
    return this.places.at(-1)!.route;
  }

  /** Opens a screen on top of the current one. */
  open(route: RouteName, nameId = 0): void {
    this.places = [...this.places, this.place(route, nameId)];
    this.forgetBack.push(onBack(() => this.back()));
  }

  /** Closes every screen and opens this one. */
  replaceAll(route: RouteName): void {
    this.places = [this.place(route)];
    for (const forget of this.forgetBack.splice(0)) forget();
  }

  /** Closes the screen on top, unless it is the only one. */
  back(): void {
    if (this.places.length === 1) return;
    this.places = this.places.slice(0, -1);
    this.forgetBack.pop()?.();
  }

  /** Closes every screen above this one, where it is open. */
  backTo(route: RouteName): void {
    const isOpen = this.places.some((place) => place.route === route);
    while (isOpen && this.currentRoute !== route) this.back();
  }

  /** Closes the screens of these routes, also where others lie over them. */
  close(...routes: readonly RouteName[]): void {
    const [first, ...others] = this.places;
    const forgetBack = this.forgetBack.splice(0);
    const isOpen = others.map(({ route }) => !routes.includes(route));
    this.places = [first!, ...others.filter((_, i) => isOpen[i])];
    this.forgetBack.push(...forgetBack.filter((_, i) => isOpen[i]));
    for (const [i, forget] of forgetBack.entries()) if (!isOpen[i]) forget();
  }

  /** The home screen, which has got ready behind the opening, is there as it is. */
  endOpening(): void {
    this.places = [{ ...this.places[0]!, route: '/HomeScr' }];
  }

  private place(route: RouteName, nameId = 0): Place {
    this.lastKey += 1;
    return { key: this.lastKey, route, nameId };
  }
}

export const navigation = new Navigation();
