/*
 * Lays the member list under the chat and lets the chat slide aside to show it. The model's
 * UsersDrawerOpen decides where the slide goes, and a pull by the user goes through the
 * controller, not straight to the slide. Whether the list can be seen is kept apart from that as
 * local state, which the slide reports, and it governs the list, the focus and the shade over the
 * chat.
 */
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactNode, startTransition, useLayoutEffect, useRef, useState } from 'react';
import { AppDirection } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { LegacyRoomSkin } from '../../../ui/legacy_room_skin';
import { RoomThemePalette } from '../../../ui/room_theme_palette';
import { useRoom } from '../room_context';
import { DrawerSlide } from './drawer_slide';
import styles from './users_drawer.module.css';
import { UsersList } from './users_list';

interface UsersDrawerProps {
  /** The chat, which slides aside. */
  readonly children: ReactNode;
}

/** The members of the room, under the chat until it is pushed aside. */
export const UsersDrawer = observer(({ children }: UsersDrawerProps) => {
  const ctrl = useRoom();
  // Follows the slide and not the model, so it may differ from UsersDrawerOpen for a while.
  const [isSeen, setSeen] = useState(false);
  const shell = useRef<HTMLDivElement>(null);
  const drawer = useRef<HTMLElement>(null);
  const chat = useRef<HTMLDivElement>(null);

  // All three refs are set before a layout effect runs, hence the assertions. Being a layout
  // effect, it also starts the slide before the browser paints.
  useLayoutEffect(() => {
    const layers = { shell: shell.current!, drawer: drawer.current!, chat: chat.current! };
    const slide = new DrawerSlide(layers, {
      // The slide comes first; the list is brought up to date on the way.
      onSeen: (seen) => startTransition(() => setSeen(seen)),
      onPulled: (isOpen) => (isOpen ? ctrl.openUsersDrawer() : ctrl.closeDrawer()),
    });
    // Places run from 0, closed, to 1, open.
    const follow = (isOpen: boolean) => void slide.slideTo(isOpen ? 1 : 0);
    // Each entry is a function that ends what it started. The reaction fires at once, so a drawer
    // that is already open in the model opens on mounting too.
    const stop = [
      slide.followFingers(),
      reaction(() => model.room.UsersDrawerOpen, follow, { fireImmediately: true }),
    ];
    // Without this, a change of controller would leave the old slide following fingers and the
    // model beside the new one.
    return () => stop.forEach((end) => void end());
  }, [ctrl]);

  const background = LegacyRoomSkin.softSurface(RoomThemePalette.current());
  return (
    <div className={styles.shell} data-side={AppDirection.isRtl ? 'right' : 'left'} ref={shell}>
      <aside
        aria-label={tr('users_tooltip')}
        // Covered by the chat and not hidden: drawing it anew would hold up the slide.
        aria-hidden={!isSeen}
        className={styles.drawer}
        dir={AppDirection.current}
        inert={!isSeen}
        ref={drawer}
        style={{ background }}
      >
        <UsersList isSeen={isSeen} />
      </aside>
      <div className={styles.chat} ref={chat} style={{ background }}>
        {children}
        {isSeen && (
          <button
            aria-label={tr('close')}
            className={styles.shade}
            onClick={() => ctrl.closeDrawer()}
            type="button"
          />
        )}
      </div>
    </div>
  );
});
