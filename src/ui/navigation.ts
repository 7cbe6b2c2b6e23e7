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
export const SIGN_OUT_EFFECTS: Readonly<
  Record<RouteName, 'stays' | 'loses its dialogs' | 'closes'>
> = {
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

/** An open screen. */
interface OpenScreen {
  readonly key: number;
  readonly route: RouteName;
  /** The id of the person whom the screen is about; 0 for none. */
  readonly nameId: number;
  /** Removes the screen's handler for the back key. Called when the screen closes. */
  readonly removeBackHandler: () => void;
}

/** The open screens, the last one on top. */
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

  /** Closes all screens and opens the given one. */
  replaceAll(route: RouteName): void {
    this.keepOnly(() => false);
    this.screens = [this.newScreen(route)];
  }

  /** Closes the top screen, unless it is the only one. */
  back(): void {
    const top = this.screens.at(-1);
    if (this.screens.length > 1) this.keepOnly((screen) => screen !== top);
  }

  /** Closes all screens on top of the given one. Does nothing if the given one isn't open. */
  backTo(route: RouteName): void {
    const lastKept = this.screens.findLastIndex((screen) => screen.route === route);
    if (lastKept >= 0) this.keepOnly((_, index) => index <= lastKept);
  }

  /** Closes all screens with these routes, even if other screens cover them. Never closes the first screen. */
  close(...routes: readonly RouteName[]): void {
    this.keepOnly(({ route }, index) => index === 0 || !routes.includes(route));
  }

  /** Turns the splash screen into the home screen, which has been prepared behind it and keeps its state. */
  finishSplash(): void {
    this.screens = [{ ...this.screens[0]!, route: '/HomeScr' }];
  }

  private newScreen(route: RouteName): OpenScreen {
    this.lastKey += 1;
    // The first screen registers its own handler for the back key.
    return { key: this.lastKey, route, nameId: 0, removeBackHandler: () => {} };
  }

  private keepOnly(isKept: (screen: OpenScreen, index: number) => boolean): void {
    const { screens } = this;
    this.screens = screens.filter(isKept);
    for (const screen of screens) if (!this.screens.includes(screen)) screen.removeBackHandler();
  }
}

export const navigation = new Navigation();
