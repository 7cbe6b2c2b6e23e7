/*
 * Renders the whole navigation stack at once: each open screen keeps its own layer, and only the
 * top one can be used. `App` is an observer, so it renders again when observable state that it
 * read while rendering changes. Effects then carry the language, the text direction and the
 * toolbar color to parts of the document outside React's root, and move the focus to the new top
 * screen. Dialogs and notices are siblings of the screens, so closing a screen doesn't unmount
 * them.
 */
import { DirectionProvider } from '@base-ui/react/direction-provider';
import { observer } from 'mobx-react-lite';
import { Suspense, useEffect, useLayoutEffect, useRef } from 'react';
import { direction } from '../i18n/direction';
import { translations } from '../i18n/translations';
import { personalSettings } from '../settings/personal_settings';
import { type HexColor, mix } from '../ui/colors';
import { DialogHost } from '../ui/dialog_host';
import { moveFocusInto } from '../ui/focus_management';
import { navigation } from '../ui/navigation';
import { PendingBar } from '../ui/pending_tasks';
import { roomPalette } from '../ui/room_palette';
import { LiveRegion } from '../ui/screen_reader';
import { TopScreenContext } from '../ui/screen_visibility';
import { SnackBarHost } from '../ui/snack_bars';
import styles from './app.module.css';
import { routes } from './routes';
import { ScreenErrorBoundary, ScreenLoading } from './screen_error_boundary';

interface AppProps {
  readonly onShown: () => void;
}

/** The root of the app: all open screens and dialogs on top of each other, and notices at the bottom. */
export const App = observer(({ onShown }: AppProps) => {
  useEffect(onShown, []);

  const { language } = translations;
  const { current: textDirection } = direction;

  // A layout effect runs before the browser paints, so no frame shows new texts in the old
  // direction. `DirectionProvider` tells only the components; styles depend on the attribute of
  // the root element.
  useLayoutEffect(() => {
    document.documentElement.lang = language;
    document.documentElement.dir = textDirection;
  }, [language, textDirection]);

  // Computed while rendering rather than in the effect, because an observer tracks only what is
  // read during rendering.
  const themeColor = currentThemeColor();
  useLayoutEffect(() => {
    document.querySelector<HTMLMetaElement>('meta[name=theme-color]')!.content = themeColor;
  }, [themeColor]);

  // Moves the focus to the new top screen, for users of screen readers and keyboards.
  const topElement = useRef<HTMLDivElement>(null);
  // The stack must never be empty: the lines below read this screen's route without a check.
  const topScreen = navigation.screens.at(-1)!;
  const isOpening = topScreen.route === '/SplashScr';
  // Refs are attached before effects run, so `topElement` already holds the new top screen. The
  // result of `moveFocusInto` becomes the effect's cleanup. The splash screen leaves the focus
  // alone.
  useEffect(
    () => (isOpening ? undefined : moveFocusInto(topElement.current!)),
    [topScreen, isOpening],
  );

  return (
    <DirectionProvider direction={textDirection}>
      {navigation.screens.map((screen) => {
        const Screen = routes[screen.route];
        // With three screens open, the first two are covered: `inert` keeps clicks, focus and
        // screen readers out of them, but they stay mounted and keep their state.
        const covered = screen !== topScreen;
        // The bottom screen has nothing beneath it to go back to.
        const canLeave = screen !== navigation.screens[0];
        return (
          <div
            className={styles.screen}
            data-covered={covered}
            inert={covered}
            key={screen.key}
            ref={covered ? undefined : topElement}
            tabIndex={-1}
          >
            <TopScreenContext.Provider value={!covered}>
              <ScreenErrorBoundary canLeave={canLeave}>
                <Suspense fallback={<ScreenLoading canLeave={canLeave} />}>
                  <Screen nameId={screen.nameId} />
                </Suspense>
              </ScreenErrorBoundary>
            </TopScreenContext.Provider>
          </div>
        );
      })}
      <DialogHost />
      <SnackBarHost
        hidesNotices={personalSettings.hidePopup && navigation.currentRoute === '/RoomChatScr'}
      />
      <PendingBar />
      <LiveRegion />
    </DirectionProvider>
  );
});

/** The color of the browser's toolbar and the phone's status bar. */
function currentThemeColor(): HexColor {
  switch (navigation.currentRoute) {
    case '/SplashScr':
      return '#060d17';
    case '/RoomChatScr':
      return mix(roomPalette().primary, '#000000', 0.1);
    default:
      return '#f5f8fd';
  }
}
