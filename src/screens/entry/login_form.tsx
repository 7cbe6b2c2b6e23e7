import people from '@material-symbols/svg-400/rounded/group-fill.svg';
import check from '@material-symbols/svg-400/rounded/how_to_reg-fill.svg';
import arrowDown from '@material-symbols/svg-400/rounded/keyboard_arrow_down.svg';
import person from '@material-symbols/svg-400/rounded/person-fill.svg';
import save from '@material-symbols/svg-400/rounded/save.svg';
import shield from '@material-symbols/svg-400/rounded/verified_user.svg';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { tr } from '../../i18n/translations';
import { platform } from '../../platform/platform';
import { Icon } from '../../ui/icon';
import { IconButton } from '../../ui/icon_button';
import { showFailure, showNotice } from '../../ui/snack_bars';
import { useUnmountSignal } from '../../ui/use_unmount_signal';
import { Avatar } from '../shared/avatar';
import { LoginField } from '../shared/login_field';
import { showAvatarSheet } from './avatar_sheet';
import { EntryLoader } from './entry_loader';
import styles from './login_form.module.css';
import { LOGIN_TYPE_LABELS, type LoginType } from './login_types';
import { showProfilesSheet } from './profiles_sheet';
import { isLoadingNames, showProtectedNamesSheet } from './protected_names_sheet';
import type { RoomLogin } from './room_login';

const LOGIN_TYPES: readonly (readonly [type: LoginType, icon: string])[] = [
  ['1', person],
  ['2', people],
  ['3', check],
];

interface LoginFormProps {
  readonly login: RoomLogin;
  readonly onSubmit: () => void;
  readonly onCancel: () => void;
}

/**
 * The fields of the login dialog. A guest needs only a nickname; members and registered names have
 * more fields.
 */
export const LoginForm = observer(({ login, onSubmit, onCancel }: LoginFormProps) => {
  const fields = {
    name: useRef<HTMLInputElement>(null),
    roomPassword: useRef<HTMLInputElement>(null),
    namePassword: useRef<HTMLInputElement>(null),
  };
  const { loginType, errors, firstMissing } = login;
  const focusFirstMissing = () => login.firstMissing && fields[login.firstMissing].current?.focus();
  const focusNextAfter = (field: keyof typeof fields) =>
    firstMissing && firstMissing !== field ? focusFirstMissing : undefined;
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <div className={styles.fields}>
        <LoginTypes
          chosen={loginType}
          onChoose={(type) => {
            platform.phone.selectionClick();
            // Rendered synchronously, because the field must exist before it can get the focus, and
            // phones open the keyboard only during a tap.
            flushSync(() => login.chooseType(type));
            focusFirstMissing();
          }}
        />
        {loginType === '3' && <ServerNameButton login={login} />}
        <LoginField
          autoFocus={login.name === ''}
          error={errors.name}
          label={tr('nickname')}
          leading={<AvatarButton login={login} />}
          onChange={(name) => login.typeName(name)}
          onNext={focusNextAfter('name')}
          ref={fields.name}
          trailing={
            <IconButton
              icon={arrowDown}
              label={tr('saved_items')}
              onClick={async () => {
                const profile = await showProfilesSheet();
                if (profile) login.applyProfile(profile);
              }}
            />
          }
          value={login.name}
        />
        {loginType !== '1' && (
          <LoginField
            error={errors.roomPassword}
            isPassword
            label={tr('password_room')}
            onChange={(password) => login.typeRoomPassword(password)}
            onNext={focusNextAfter('roomPassword')}
            ref={fields.roomPassword}
            value={login.shownRoomPassword}
          />
        )}
        {loginType === '3' && (
          <LoginField
            error={errors.namePassword}
            isPassword
            label={tr('password_name')}
            onChange={(password) => login.typeNamePassword(password)}
            onNext={focusNextAfter('namePassword')}
            ref={fields.namePassword}
            value={login.shownNamePassword}
          />
        )}
      </div>
      <footer className={styles.footer}>
        <IconButton
          icon={save}
          label={tr('save_profile')}
          className={styles.save}
          onClick={() => saveProfile(login)}
        />
        <button className={styles.cancel} onClick={onCancel} type="button">
          {tr('cancel')}
        </button>
        <button
          aria-busy={login.isBusy}
          aria-label={tr('enter_room')}
          className={styles.enter}
          disabled={login.isBusy}
          onClick={(event) => {
            // Ignores the second tap of a double tap. If the first tap has brought up a warning, the
            // second one would enter the room before the user has read it.
            if (event.detail > 1) event.preventDefault();
          }}
          type="submit"
        >
          {login.isBusy ? <EntryLoader color="#fff" size={24} /> : tr('enter_room')}
        </button>
      </footer>
    </form>
  );
});

interface LoginTypesProps {
  readonly chosen: LoginType;
  readonly onChoose: (type: LoginType) => void;
}

function LoginTypes({ chosen, onChoose }: LoginTypesProps) {
  return (
    <div className={styles.types}>
      {LOGIN_TYPES.map(([type, icon]) => (
        <button
          aria-pressed={type === chosen}
          data-type={type}
          key={type}
          onClick={() => onChoose(type)}
          type="button"
        >
          <span className={styles.emblem}>
            <Icon size={18} src={icon} />
          </span>
          {tr(LOGIN_TYPE_LABELS[type])}
        </button>
      ))}
    </div>
  );
}

const AvatarButton = observer(({ login }: { login: RoomLogin }) => (
  <button
    aria-label={tr('own_avatar')}
    className={styles.avatar}
    onClick={async () => {
      const avatar = await showAvatarSheet(login);
      if (avatar !== undefined) login.chooseAvatar(avatar);
    }}
    type="button"
  >
    <Avatar icon={String(login.avatar)} name={login.name} photo="" size={32} />
  </button>
));

/** A button for choosing one of the account's names, which need no password. */
const ServerNameButton = observer(({ login }: { login: RoomLogin }) => {
  const isLoading = isLoadingNames();
  const unmountSignal = useUnmountSignal();
  const { serverNameId } = login;

  async function chooseServerName() {
    const choice = await showProtectedNamesSheet(serverNameId, unmountSignal);
    if (choice && choice !== 'guest') login.applyServerName(choice);
    else await login.checkSignedIn({ isGuest: choice === 'guest' });
  }

  return (
    <button
      aria-busy={isLoading}
      className={styles.serverName}
      disabled={isLoading}
      onClick={chooseServerName}
      type="button"
    >
      {isLoading ? <EntryLoader color="currentColor" size={20} /> : <Icon size={20} src={shield} />}
      {serverNameId ? tr('server_name_selected', { id: serverNameId }) : tr('choose_server_name')}
    </button>
  );
});

async function saveProfile(login: RoomLogin): Promise<void> {
  try {
    await login.saveProfile();
    showNotice(tr('profile_saved_title'), tr('profile_saved_message'));
  } catch (error) {
    console.debug('[Login profiles]', error);
    showFailure(tr('error'), tr('action_failed'));
  }
}
