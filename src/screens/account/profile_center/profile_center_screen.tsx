/*
 * Draws the profile page: who the user is, the password and device settings, and signing out. One
 * `Sessions` object is made for each mounted screen and shared by the refresh button, the rows and
 * the dialogs they open, so all of them see the same list and busy state. Sessions are refreshed
 * when the screen is shown, and the observers redraw when the answer changes them. The user comes
 * from the shared `account` instead, and without one the page is empty.
 */
import badge from '@material-symbols/svg-400/rounded/badge.svg';
import chevron from '@material-symbols/svg-400/rounded/chevron_right.svg';
import copy from '@material-symbols/svg-400/rounded/content_copy.svg';
import devices from '@material-symbols/svg-400/rounded/devices.svg';
import edit from '@material-symbols/svg-400/rounded/edit.svg';
import logout from '@material-symbols/svg-400/rounded/logout.svg';
import eraseDevice from '@material-symbols/svg-400/rounded/mobile_cancel.svg';
import password from '@material-symbols/svg-400/rounded/password.svg';
import camera from '@material-symbols/svg-400/rounded/photo_camera.svg';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { account, type User } from '../../../account/account';
import { Sessions } from '../../../account/sign_in/sessions';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { IconTile } from '../../../ui/icon_tile';
import { Name } from '../../../ui/name';
import { PageHeader } from '../../../ui/page_header';
import { RefreshButton } from '../../../ui/refresh_button';
import { roomAccent } from '../../../ui/room_accent';
import { useRefreshOnShow } from '../../../ui/screen_visibility';
import { showNotice } from '../../../ui/snack_bars';
import { useUnmountSignal } from '../../../ui/use_unmount_signal';
import { Avatar } from '../../shared/avatar';
import { copyNumber, signOut } from '../actions';
import { showDevices } from './devices_sheet';
import { showPasswordDialog } from './password_dialog';
import styles from './profile_center_screen.module.css';

/** Shows the user's identity, their password settings and the devices on which they are signed in. */
export const ProfileCenterScreen = observer(() => {
  // The function form runs on the first render only. Creating the object directly in the render
  // would lose the list each time, and the dialogs would hold a different object from the page.
  const [sessions] = useState(() => new Sessions());
  const { user } = account;
  // The same signal goes to both refreshes, the one on showing the screen and the one from the
  // button, so that they are tied to the life of this screen.
  const closing = useUnmountSignal();
  useRefreshOnShow(() => void sessions.refresh(closing));
  // This check has to stay below the hooks. React needs the same hooks in the same order on each
  // render, including the one where the user changes to null.
  if (!user) return null;

  return (
    <main aria-label={tr('profile_center_title')} className={styles.screen} style={roomAccent()}>
      <PageHeader subtitle={tr('profile_center_subtitle')} title={tr('profile_center_title')}>
        <RefreshButton isBusy={sessions.isBusy} onClick={() => sessions.refresh(closing)} />
      </PageHeader>
      <div className={styles.cards}>
        <Identity user={user} />
        <Security sessions={sessions} />
        <button className={styles.signOut} onClick={signOut} type="button">
          <Icon src={logout} />
          {tr('panel_sign_out')}
        </button>
      </div>
    </main>
  );
});

/**
 * A plain component: it redraws when the screen does and doesn't track fields inside `user` by
 * itself. The whole number row is one button that copies the number, with `dir="ltr"` keeping its
 * characters in order in right-to-left languages. The name and picture buttons show a notice and
 * change nothing.
 */
function Identity({ user }: { user: User }) {
  return (
    <section className={styles.card}>
      <div className={styles.identity}>
        <Avatar icon={String(user.avatarIndex)} name={user.name} photo="" size={64} />
        <div>
          <h2>
            <Name>{user.name || 'Kestro'}</Name>
          </h2>
          <p className={styles.online}>{tr('profile_center_online')}</p>
        </div>
      </div>
      <button className={styles.number} onClick={() => copyNumber(user)} type="button">
        <Icon src={badge} />
        <span className={styles.text}>
          <small>{tr('panel_number')}</small>
          <strong dir="ltr">{user.id}</strong>
        </span>
        <Icon size={20} src={copy} />
      </button>
      <div className={styles.edits}>
        <button
          onClick={() => showNotice(tr('info'), tr('profile_center_name_note'))}
          type="button"
        >
          <Icon size={20} src={edit} />
          {tr('profile_center_name')}
        </button>
        <button
          onClick={() => showNotice(tr('info'), tr('profile_center_avatar_note'))}
          type="button"
        >
          <Icon size={20} src={camera} />
          {tr('profile_center_avatar')}
        </button>
      </div>
    </section>
  );
}

const Security = observer(({ sessions }: { sessions: Sessions }) => {
  // Null until a list has been loaded, and then the `&&` passes null on as the subtitle, which Row
  // shows as an ellipsis. An empty array is truthy, so it gives a count of 0 and not the ellipsis.
  const { list } = sessions;
  // Ending the other sessions is the one row that is disabled while `sessions` is busy, which
  // prevents a second press during the request. The first two rows just open dialogs and can be
  // pressed at any time.
  return (
    <section className={styles.card}>
      <Row
        icon={password}
        onPress={() => showPasswordDialog(sessions)}
        subtitle={tr('profile_center_password_subtitle')}
        title={tr('profile_center_password')}
      />
      <Row
        icon={devices}
        onPress={() => showDevices(sessions)}
        subtitle={list && tr('profile_center_devices_count', { count: list.length })}
        title={tr('profile_center_devices')}
      />
      <Row
        icon={eraseDevice}
        isBusy={sessions.isBusy}
        isDangerous
        onPress={() => sessions.endOthers()}
        subtitle={tr('profile_center_others_subtitle')}
        title={tr('profile_center_others')}
      />
    </section>
  );
});

interface RowProps {
  readonly icon: string;
  readonly title: string;
  /**
   * Null stands for a text that isn't known yet. It is required, unlike the flags below, so a
   * caller has to say so explicitly.
   */
  readonly subtitle: string | null;
  readonly isDangerous?: boolean;
  readonly isBusy?: boolean;
  readonly onPress: () => void;
}

/**
 * `isDangerous` has no effect on behaviour: it sets an attribute for the stylesheet, and asking
 * for confirmation is left to `onPress`. `isBusy` disables the button but keeps its texts in
 * place.
 */
function Row({ icon, title, subtitle, isDangerous = false, isBusy = false, onPress }: RowProps) {
  return (
    <button
      className={styles.row}
      data-danger={isDangerous}
      disabled={isBusy}
      onClick={onPress}
      type="button"
    >
      <IconTile size={40} src={icon} />
      <span className={styles.text}>
        <strong>{title}</strong>
        <small>{subtitle ?? '…'}</small>
      </span>
      <span className={styles.chevron}>
        <Icon size={20} src={chevron} />
      </span>
    </button>
  );
}
