import check from '@material-symbols/svg-400/rounded/check.svg';
import close from '@material-symbols/svg-400/rounded/close.svg';
import door from '@material-symbols/svg-400/rounded/door_front.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { CustomUsicon } from '../../../ui/custom_usicon';
import { showDialog } from '../../../ui/dialogs';
import { Icon } from '../../../ui/icon';
import type { DoorQueue, DoorRequestEntry } from './door_queue';
import styles from './door_queue_sheet.module.css';

/** Shows who waits at the door; resolves when the sheet has been closed. */
export async function showDoorQueueSheet(queue: DoorQueue): Promise<void> {
  await showDialog({
    kind: 'sheet',
    label: tr('door_requests'),
    content: () => <DoorRequests queue={queue} />,
  });
}

const DoorRequests = observer(({ queue }: { readonly queue: DoorQueue }) => (
  <div className={styles.sheet}>
    <h2>{tr('door_requests')}</h2>
    <p className={styles.subtitle}>{tr('door_requests_subtitle')}</p>
    {queue.doorRequests.length === 0 ? (
      <p className={styles.empty}>
        <Icon src={door} />
        {tr('door_requests_empty')}
      </p>
    ) : (
      <ul>
        {queue.doorRequests.map((entry) => (
          <DoorRequest
            entry={entry}
            key={entry.requestId || entry.nickname}
            onDecide={(accept) => queue.sendDoorDecision(entry, accept)}
          />
        ))}
      </ul>
    )}
  </div>
));

interface DoorRequestProps {
  readonly entry: DoorRequestEntry;
  readonly onDecide: (accept: boolean) => void;
}

function DoorRequest({ entry, onDecide }: DoorRequestProps) {
  const { requestId, nickname, icon, ip, message, deviceKey, cpu } = entry;
  const reference = requestId && `V2 ${requestId}`;
  return (
    <li>
      <span className={styles.avatar}>
        <CustomUsicon code={icon} height={28} width={28} />
      </span>
      <span className={styles.words}>
        <strong dir="auto">{nickname}</strong>
        {message && <span dir="auto">{message}</span>}
        <Details parts={[ip, reference]} />
        <Details parts={[deviceKey, cpu]} />
      </span>
      <button
        aria-label={`${tr('reject')} ${nickname}`}
        className={styles.reject}
        onClick={() => onDecide(false)}
        type="button"
      >
        <Icon src={close} />
      </button>
      <button
        aria-label={`${tr('accept')} ${nickname}`}
        className={styles.accept}
        onClick={() => onDecide(true)}
        type="button"
      >
        <Icon src={check} />
      </button>
    </li>
  );
}

function Details({ parts }: { readonly parts: readonly string[] }) {
  const text = parts.filter((part) => part !== '').join(' • ');
  return text && <small dir="ltr">{text}</small>;
}
