import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { watchRequests } from '../../../session/cameras/viewers';
import { isIgnored } from '../../../session/members/ignoring';
import { PersonList } from '../person_list';
import { useRoom } from '../room_context';
import { WatchRequestRow } from './watch_request_row';
import styles from './watch_requests.module.css';

const MAX_SHOWN = 3;

/**
 * The first few requests to watch the user's camera, shown over the chat. All requests are listed in
 * the sheet with the camera's viewers.
 */
export const WatchRequests = observer(() => {
  const { cameras } = useRoom();
  const requests = watchRequests().filter(
    ({ viewer, isQuiet }) => !isQuiet && !isIgnored(viewer.nickname),
  );
  if (requests.length === 0) return null;
  const count = requests.length > 1 ? requests.length : undefined;
  return (
    <div className={styles.overlay}>
      <PersonList aria-label={tr('camera_watch_request_title')} className={styles.requests}>
        {requests.slice(0, MAX_SHOWN).map((request) => (
          <li data-unasked key={request.requestId}>
            <WatchRequestRow cameras={cameras} count={count} request={request} />
          </li>
        ))}
      </PersonList>
    </div>
  );
});
