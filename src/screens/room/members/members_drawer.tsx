import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import {
  type ReactNode,
  startTransition,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { focusOn, moveFocusInto, restoreFocus } from '../../../ui/focus_management';
import { roomPalette } from '../../../ui/room_palette';
import { useRoom } from '../room_context';
import { roomSurfaces } from '../room_surfaces';
import { DrawerSlide } from './drawer_slide';
import styles from './members_drawer.module.css';
import { MembersList } from './members_list';
import { useWideWindow } from './wide_window';

interface MembersDrawerProps {
  /** The chat, which slides aside. */
  readonly children: ReactNode;
}

/**
 * The members of the room. On wide screens, they are beside the chat. On others, they are in a
 * drawer behind the chat, which slides aside.
 */
export const MembersDrawer = observer(({ children }: MembersDrawerProps) => {
  const room = useRoom();
  const isWide = useWideWindow();
  const [isPushedAside, setPushedAside] = useState(false);
  const isVisible = isWide ? room.isMemberPanelOpen : isPushedAside;
  // The drawer can't get the focus before it has been rendered as visible.
  const canTakeFocus = isPushedAside && model.room.isMembersDrawerOpen;
  const shell = useRef<HTMLDivElement>(null);
  const drawer = useRef<HTMLElement>(null);
  const chat = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    // On wide screens there is no drawer to open.
    if (isWide) {
      setPushedAside(false);
      return room.closeDrawer();
    }
    const layers = { shell: shell.current!, drawer: drawer.current!, chat: chat.current! };
    const slide = new DrawerSlide(layers, {
      // Low priority, so that updating the list doesn't interrupt the drawer's slide animation.
      onVisibilityChange: (isDrawerVisible) =>
        startTransition(() => setPushedAside(isDrawerVisible)),
      onPulled: (isOpen) => (isOpen ? room.openMembers() : room.closeDrawer()),
    });
    const apply = (isOpen: boolean) => void slide.slideTo(isOpen ? 1 : 0);
    const cleanups = [
      slide.handlePulls(),
      reaction(() => model.room.isMembersDrawerOpen, apply, { fireImmediately: true }),
    ];
    return () => cleanups.forEach((cleanUp) => void cleanUp());
  }, [room, isWide]);

  useEffect(
    () => (canTakeFocus ? moveFocusInto(drawer.current!, { fromStart: true }) : undefined),
    [canTakeFocus],
  );
  useEffect(
    () => (isPushedAside ? () => returnFocus(room.drawerOpener) : undefined),
    [room, isPushedAside],
  );

  const background = roomSurfaces.softSurface(roomPalette());
  return (
    <div className={styles.shell} data-side={direction.isRtl ? 'right' : 'left'} ref={shell}>
      <aside
        aria-label={tr('users_tooltip')}
        // While closed, the drawer is only covered by the chat, not removed. Rendering the list
        // again would delay the slide.
        aria-hidden={!isVisible}
        className={styles.drawer}
        dir={direction.current}
        inert={!isVisible}
        ref={drawer}
        style={{ background }}
        tabIndex={-1}
      >
        <MembersList isVisible={isVisible} />
      </aside>
      <div className={styles.chat} ref={chat} style={{ background }}>
        {children}
        {isVisible && !isWide && (
          <button
            aria-label={tr('close')}
            className={styles.shade}
            onClick={() => room.closeDrawer()}
            type="button"
          />
        )}
      </div>
    </div>
  );
});

/**
 * Called when the drawer has been hidden. Returns the focus to the button that opened it by key, otherwise to
 * the chat, unless it has already moved elsewhere, for example to the message field.
 */
function returnFocus(opener: HTMLElement | null): void {
  const focused = document.activeElement as HTMLElement;
  // Some browsers leave the focus in the hidden drawer.
  if (focused.closest('[inert]')) focused.blur();
  if (document.activeElement !== document.body) return;
  if (opener) focusOn(opener);
  else restoreFocus();
}
