/*
 * Builds a bottom sheet with two live lists: people already admitted to the user's camera, and
 * people still waiting for an answer. The opening function only hands a component to the dialog
 * layer; that component reads both lists from the session while rendering, so the open sheet
 * follows later changes. Answers to requests go through the camera control passed in, while
 * removing a viewer goes straight to the session.
 */
import remove from '@material-symbols/svg-400/rounded/close.svg';
import eye from '@material-symbols/svg-400/rounded/visibility.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import {
  type AcceptedViewer,
  acceptedViewers,
  removeViewer,
  watchRequests,
} from '../../../session/cameras/viewers';
import { showDialog } from '../../../ui/dialogs';
import { Icon } from '../../../ui/icon';
import { MemberFace } from '../members/member_face';
import { PersonList } from '../person_list';
import { PersonRow } from '../person_row';
import sheet from '../person_sheet.module.css';
import styles from './audience_sheet.module.css';
import type { CameraControl } from './camera_control';
import { WatchRequestRow } from './watch_request_row';

/** Opens the list of people who are watching the user's camera or have asked to. */
export async function showAudienceSheet(cameras: CameraControl): Promise<void> {
  await showDialog({
    kind: 'sheet',
    label: tr('camera_audience_title'),
    content: () => <Audience cameras={cameras} />,
  });
}

const Audience = observer(({ cameras }: { readonly cameras: CameraControl }) => {
  // Both lists must be read here, inside the observer, for the sheet to be redrawn when either
  // changes. With 2 viewers and 0 requests the sum is 2, so the lists replace the empty notice,
  // and the heading for pending requests is left out.
  const [watching, requests] = [acceptedViewers(), watchRequests()];
  return (
    <div className={`${sheet.sheet} ${styles.audience}`}>
      <h2>{tr('camera_audience_title')}</h2>
      <p>
        {tr('camera_viewers_count', { count: watching.length })} •{' '}
        {tr('camera_requests_count', { count: requests.length })}
      </p>
      {watching.length + requests.length === 0 ? (
        <p className={sheet.empty}>
          <Icon src={eye} />
          {tr('camera_audience_empty')}
        </p>
      ) : (
        <>
          <PersonList>
            {watching.map((viewer) => (
              <li key={viewer.nameId}>
                <ViewerRow viewer={viewer} />
              </li>
            ))}
          </PersonList>
          {requests.length > 0 && <h3>{tr('camera_pending_requests')}</h3>}
          <PersonList className={sheet.upwards}>
            {requests.map((request) => (
              <li key={request.requestId}>
                <WatchRequestRow cameras={cameras} request={request} />
              </li>
            ))}
          </PersonList>
        </>
      )}
    </div>
  );
});

function ViewerRow({ viewer }: { readonly viewer: AcceptedViewer }) {
  const { nameId, isConnected } = viewer;
  // Removal needs just the name ID, which also serves as the row's task and list key.
  const removeFromAudience = () => removeViewer(nameId);
  return (
    <PersonRow
      task={nameId}
      actions={[{ icon: remove, label: tr('camera_remove_viewer'), onPress: removeFromAudience }]}
      face={<MemberFace person={viewer} size={40} />}
      person={viewer}
    >
      <small>{tr(isConnected ? 'camera_viewing_now' : 'camera_connecting')}</small>
    </PersonRow>
  );
}
