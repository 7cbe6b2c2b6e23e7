import close from '@material-symbols/svg-400/rounded/close.svg';
import { sessionEndedText } from '../../account/account';
import { dirAndLang } from '../../i18n/direction';
import { roomName } from '../../i18n/room_names';
import { tr } from '../../i18n/translations';
import { type DirectoryRoom, isFeatured } from '../../model/directory';
import { model } from '../../model/model';
import { parseHexColor } from '../../ui/colors';
import { confirm } from '../../ui/confirm';
import { showDialog } from '../../ui/dialogs';
import band from '../../ui/header_band.module.css';
import { IconButton } from '../../ui/icon_button';
import { loadForTap } from '../../ui/load_for_tap';
import { loadWithRetry } from '../../ui/load_with_retry';
import { navigation } from '../../ui/navigation';
import { offerRestart } from '../../ui/restart_prompt';
import { accentOf } from '../../ui/room_accent';
import { hideMessage, showFailure } from '../../ui/snack_bars';
import { RoomImage } from '../shared/images';
import styles from './entry_dialog.module.css';
import { showConnectingDialog, showEntryErrorDialog } from './entry_progress';
import { LoginForm } from './login_form';
import type { EntryOutcome } from './room_entry';
import { RoomLogin } from './room_login';

interface OpenLogin {
  readonly roomNumber: string;
  readonly closing: AbortController;
  readonly closed: Promise<void>;
}

let openLogin: OpenLogin | null = null;

/**
 * Opens the login dialog for a room, and closes a dialog that is open for another room. Resolves
 * when the user has entered the room or given up.
 */
export function showEntryDialog(roomNumber: string): Promise<void> {
  if (openLogin?.roomNumber === roomNumber) return openLogin.closed;
  openLogin?.closing.abort();
  const room = model.directory.roomByNumber(roomNumber);
  if (!room) return Promise.resolve();
  const closing = new AbortController();
  const closed = showLoginAndEnter(room, closing.signal).finally(() => {
    if (openLogin?.closing === closing) openLogin = null;
  });
  openLogin = { roomNumber, closing, closed };
  return closed;
}

async function showLoginAndEnter(room: DirectoryRoom, signal: AbortSignal): Promise<void> {
  // Preloads the room's screen while the user types a name or waits at the door. If this fails, the
  // screen is loaded when it is needed.
  import('../room/room_chat_screen').catch(() => {});
  const login = await RoomLogin.open(room.number);
  const isInside = await showDialog<true>({
    label: roomName(room),
    signal,
    outlivesAccount: true,
    content: (dismiss) => (
      <div style={accentOf(parseHexColor(room.color) ?? '#808080')}>
        <RoomHeader onClose={() => dismiss()} room={room} />
        <LoginForm
          login={login}
          onCancel={() => dismiss()}
          onSubmit={() => enter(login, signal, () => dismiss(true))}
        />
      </div>
    ),
  });
  if (!isInside) login.close();
}

/** After a reload, shows again that the user is waiting at the room's door. */
export async function resumeWaitingAtDoor(): Promise<void> {
  const { RoomEntry } = await loadWithRetry(() => import('./room_entry'));
  const entry = new RoomEntry({ wasAtDoor: true });
  showConnectingDialog(entry, openRoomScreen);
  const outcome = await entry.outcome;
  // The user isn't in the room. Unless it is reset, the model postpones changes to their name until
  // they leave.
  if (outcome.kind !== 'inside') model.resetRoom();
  await explainFailure(outcome);
}

async function enter(login: RoomLogin, signal: AbortSignal, closeLogin: () => void): Promise<void> {
  const openRoom = () => {
    closeLogin();
    openRoomScreen();
  };
  try {
    const outcome = await login.submit((entry) => showConnectingDialog(entry, openRoom));
    if (outcome?.kind === 'session ended') await offerSignIn(login, signal);
    await explainFailure(outcome);
  } catch (error) {
    console.debug('[Room login]', error);
    await offerRestart(tr('network'), tr('room_entry_error_generic'));
  }
}

function openRoomScreen(): void {
  navigation.replaceAll('/RoomChatScr');
}

/**
 * Tells the user that their session has ended, and lets them sign in again. In any case they then return to the
 * login dialog, where they can also type the name's password.
 */
async function offerSignIn(login: RoomLogin, signal: AbortSignal): Promise<void> {
  const text = sessionEndedText(login.hadPin);
  hideMessage(text);
  const isAccepted = await confirm({
    title: tr('service_login_required'),
    text,
    action: tr('store_sign_in'),
    signal,
  });
  if (!isAccepted) return;
  const dialog = await loadForTap(() => import('../shared/sign_in/sign_in_dialog'));
  await dialog?.showSignInDialog(signal);
  await login.applySignIn();
}

/** If the entry has failed, shows why. */
async function explainFailure(outcome: EntryOutcome | null): Promise<void> {
  if (outcome?.kind !== 'timeout' && outcome?.kind !== 'refused') return;
  if (outcome.kind === 'timeout') showFailure(tr('network'), outcome.reason);
  await showEntryErrorDialog(outcome.reason);
}

interface RoomHeaderProps {
  readonly room: DirectoryRoom;
  readonly onClose: () => void;
}

function RoomHeader({ room, onClose }: RoomHeaderProps) {
  const { number, memberCount, imagePath } = room;
  return (
    <header className={`${band.band} ${styles.header}`}>
      <span className={styles.picture}>
        <RoomImage height={46} isFeatured={isFeatured(room)} path={imagePath} width={46} />
      </span>
      <span className={styles.text}>
        <strong {...dirAndLang(roomName(room))}>{roomName(room)}</strong>
        <span>
          {number && (
            <>
              <bdi dir="ltr">#{number}</bdi> •{' '}
            </>
          )}
          {tr('users_count', { count: memberCount })}
        </span>
      </span>
      <IconButton icon={close} label={tr('close')} onClick={onClose} />
    </header>
  );
}
