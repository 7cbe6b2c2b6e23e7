import close from '@material-symbols/svg-400/rounded/close.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { isElsewhere, type JoinState } from '../../model/join_state';
import { model } from '../../model/model';
import { reasonText } from '../../session/removal_text';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { NoticeCard } from '../../ui/notice_card';
import { WrittenText } from '../../ui/written_text';
import { EntryLoader } from './entry_loader';
import styles from './entry_progress.module.css';
import type { RoomEntry } from './room_entry';

/**
 * Covers the app with a dialog until the attempt has ended. The user can close it only by canceling
 * the attempt. If they are inside, calls `openRoom` just before the dialog closes: otherwise the focus
 * would return to the login's text field for a moment, and phones would open the keyboard.
 */
export function showConnectingDialog(entry: RoomEntry, openRoom: () => void): void {
  const closing = new AbortController();
  void entry.outcome.then(({ kind }) => {
    if (kind === 'inside') openRoom();
    closing.abort();
  });
  void showDialog({
    label: tr('connect_to_room'),
    dismissible: false,
    backCloses: false,
    signal: closing.signal,
    content: () => <EntryProgress entry={entry} />,
  });
}

/**
 * The title and text that explain what the entry is waiting for: the servers, a moderator, or the
 * user's decision to continue on this page.
 */
function progressText(joinState: JoinState): readonly [title: string, message: string] {
  if (joinState.kind === 'at the door') return [tr('waiting_approval_title'), joinState.message];
  if (isElsewhere(joinState)) return [tr('room_elsewhere_title'), reasonText(joinState.reason)];
  const message = joinState.kind === 'cut off' ? joinState.message : '';
  return [tr('connect_to_room'), message || tr('connecting_to_room_message')];
}

const EntryProgress = observer(({ entry }: { entry: RoomEntry }) => {
  const { joinState } = model.room;
  const [title, message] = progressText(joinState);
  return (
    <div className={styles.progress}>
      {!isElsewhere(joinState) && (
        <EntryLoader color="#1677FF" size={62} isAtDoor={joinState.kind === 'at the door'} />
      )}
      <div role="status">
        <h2>{title}</h2>
        <p>
          <WrittenText text={message} />
        </p>
      </div>
      {isElsewhere(joinState) && (
        <button className={styles.main} onClick={() => entry.continueHere()} type="button">
          {tr('room_continue_here')}
        </button>
      )}
      <button onClick={() => entry.cancel()} type="button">
        <Icon size={20} src={close} />
        {tr('cancel_entry')}
      </button>
    </div>
  );
});

/** Shows why the user couldn't enter the room. The message comes from the server or from the app. */
export async function showEntryErrorDialog(message: string): Promise<void> {
  const title = tr('server_reply');
  await showDialog({
    label: title,
    content: (dismiss) => (
      <NoticeCard actions={[{ label: tr('ok'), run: () => dismiss() }]} title={title}>
        <p>
          <WrittenText text={message} />
        </p>
      </NoticeCard>
    ),
  });
}
