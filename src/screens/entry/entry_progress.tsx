import close from '@material-symbols/svg-400/rounded/close.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../i18n/translations';
import { showDialog } from '../../ui/dialogs';
import { Icon } from '../../ui/icon';
import { NoticeCard } from '../../ui/notice_card';
import { WrittenText } from '../../ui/written_text';
import { EntryLoader } from './entry_loader';
import styles from './entry_progress.module.css';
import type { RoomEntry } from './room_entry';

/** Covers everything until the attempt has ended; the only way out is to cancel it. */
export function showConnectingDialog(entry: RoomEntry): void {
  const over = new AbortController();
  void entry.outcome.then(() => over.abort());
  void showDialog({
    label: tr('connect_to_room'),
    dismissible: false,
    backCloses: false,
    signal: over.signal,
    content: () => <EntryProgress entry={entry} />,
  });
}

/** The title of each step on the way in, and its words where nobody has better ones. */
const TEXTS = {
  connecting: ['connect_to_room', 'connecting_to_room_message'],
  atDoor: ['waiting_approval_title', 'waiting_approval_message'],
  elsewhere: ['room_elsewhere_title', 'room_open_elsewhere'],
} as const;

const EntryProgress = observer(({ entry }: { entry: RoomEntry }) => {
  const { step } = entry;
  const [title, words] = TEXTS[step];
  return (
    <div className={styles.progress}>
      {step !== 'elsewhere' && (
        <EntryLoader color="#1677FF" size={62} waiting={step === 'atDoor'} />
      )}
      <div role="status">
        <h2>{tr(title)}</h2>
        <p>
          <WrittenText text={entry.message || tr(words)} />
        </p>
      </div>
      {step === 'elsewhere' && (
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

/** Tells why an entry has failed, in the server's words or the app's own. */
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
