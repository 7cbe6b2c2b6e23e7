import { observer } from 'mobx-react-lite';
import { Activity, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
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
  const isOpen = model.room.UsersDrawerOpen;
  const [isSeen, setSeen] = useState(isOpen);
  const shell = useRef<HTMLDivElement>(null);
  const drawer = useRef<HTMLElement>(null);
  const chat = useRef<HTMLDivElement>(null);
  const slide = useRef<DrawerSlide>(null);

  useLayoutEffect(() => {
    const layers = { shell: shell.current!, drawer: drawer.current!, chat: chat.current! };
    const onPulled = (opened: boolean) => (opened ? ctrl.openUsersDrawer() : ctrl.closeDrawer());
    slide.current = new DrawerSlide(layers, { onSeen: setSeen, onPulled });
    return slide.current.followFingers();
  }, [ctrl]);

  // After the list has been drawn, so that nothing else is to be done while it slides.
  useEffect(() => void slide.current?.slideTo(isOpen ? 1 : 0), [isOpen]);

  const background = LegacyRoomSkin.softSurface(RoomThemePalette.current());
  return (
    <div className={styles.shell} data-side={AppDirection.isRtl ? 'right' : 'left'} ref={shell}>
      <aside
        aria-label={tr('users_tooltip')}
        className={styles.drawer}
        dir={AppDirection.current}
        hidden={!isSeen && !isOpen}
        ref={drawer}
        style={{ background }}
      >
        <Activity mode={isSeen || isOpen ? 'visible' : 'hidden'}>
          <UsersList />
        </Activity>
      </aside>
      <div className={styles.chat} ref={chat} style={{ background }}>
        {children}
        {isOpen && (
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
