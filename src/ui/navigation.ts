import { makeAutoObservable, observableRef } from 'mobx';
import { onBack } from './back';

/** The routes of all screens. */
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

/** What happens to each open screen when the user signs out. */
export const AT_SIGN_OUT: Readonly<Record<RouteName, 'stays' | 'loses its dialogs' | 'closes'>> = {
  '/SplashScr': 'stays',
  '/HomeScr': 'stays',
  '/LayoutScr': 'stays',
  '/RoomsScr': 'stays',
  '/RoomsSearchScr': 'stays',
  '/RoomChatScr': 'stays',
  '/GeneralSetSrc': 'stays',
  '/ProfileCenterScr': 'closes',
  '/ProfileScr': 'stays',
  '/EditProfileScr': 'stays',
  '/StoreScr': 'loses its dialogs',
  '/MyNamesScr': 'closes',
  '/MyRoomsScr': 'closes',
  '/MyRootsScr': 'closes',
  '/RoomOwnerScr': 'closes',
  '/SettingScr': 'stays',
  '/GamesScr': 'stays',
  '/GameHubScr': 'stays',
  '/LudoModesScr': 'stays',
  '/LocalLudoScr': 'stays',
  '/ServerLudoScr': 'stays',
  '/FallingBlocksScr': 'stays',
  '/JigsawScr': 'stays',
  '/MazeScr': 'stays',
};

/** One opened screen. */
interface OpenScreen {
  readonly key: number;
  readonly route: RouteName;
  /** Whom the screen is about, where it is about somebody; else 0. */
  readonly nameId: number;
  /** Gives the back key to what lies below. */
  readonly removeBackHandler: () => void;
}

/** Which screens are open, the last one on top. */
class Navigation {
  screens: readonly OpenScreen[];
  private lastKey = 0;

  constructor() {
    this.screens = [this.newScreen('/SplashScr')];
    makeAutoObservable(this, { screens: observableRef });
  }

  get currentRoute(): RouteName {
    return this.screens.at(-1)!.route;
  }

  /** Opens a screen on top of the current one. */
  open(route: RouteName, nameId = 0): void {
    const removeBackHandler = onBack(() => this.back());
    this.screens = [...this.screens, { ...this.newScreen(route), nameId, removeBackHandler }];
  }

  /** Closes every screen and opens this one. */
  replaceAll(route: RouteName): void {
    this.keepOnly(() => false);
    this.screens = [this.newScreen(route)];
  }

  /** Closes the screen on top, unless it is the only one. */
  back(): void {
    const top = this.screens.at(-1);
    if (this.screens.length > 1) this.keepOnly((screen) => screen !== top);
  }

  /** Closes every screen above this one, where it is open. */
  backTo(route: RouteName): void {
    const lastKept = this.screens.findLastIndex((screen) => screen.route === route);
    if (lastKept >= 0) this.keepOnly((_, index) => index <= lastKept);
  }

  /** Closes the screens of these routes, also where others lie over them. */
  close(...routes: readonly RouteName[]): void {
    this.keepOnly(({ route }, index) => index === 0 || !routes.includes(route));
  }

  /** The home screen, which has got ready behind the opening, is there as it is. */
  finishSplash(): void {
    this.screens = [{ ...this.screens[0]!, route: '/HomeScr' }];
  }

  private newScreen(route: RouteName): OpenScreen {
    this.lastKey += 1;
    // The first screen answers the back key by itself.
    return { key: this.lastKey, route, nameId: 0, removeBackHandler: () => {} };
  }

  private keepOnly(isKept: (screen: OpenScreen, index: number) => boolean): void {
    const { screens } = this;
    this.screens = screens.filter(isKept);
    for (const screen of screens) if (!this.screens.includes(screen)) screen.removeBackHandler();
  }
}

export const navigation = new Navigation();
