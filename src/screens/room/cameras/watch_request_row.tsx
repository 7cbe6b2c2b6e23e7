/*
 * Draws one request to watch the user's camera and passes the user's choice to the camera control.
 * It keeps no state of its own, so both the sheet and the overlay above the chat can use it.
 */
import check from '@material-symbols/svg-400/rounded/check.svg';
import close from '@material-symbols/svg-400/rounded/close.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import type { WatchRequest } from '../../../session/cameras/viewers';
import { MemberFace } from '../members/member_face';
import { PersonRow } from '../person_row';
import type { CameraControl } from './camera_control';

interface WatchRequestRowProps {
  readonly request: WatchRequest;
  readonly cameras: CameraControl;
  /** The total number of requests, shown after the text if given. */
  readonly count?: number;
}

/** A request to watch the user's camera, with buttons to accept or reject it. */
export const WatchRequestRow = observer(({ request, cameras, count }: WatchRequestRowProps) => {
  const { viewer } = request;
  // Returns a handler instead of answering at once; otherwise both answers would be sent during
  // rendering. A failed answer needs no handling here, because answerRequest reports it itself.
  const answer = (isAccepted: boolean) => () => cameras.answerRequest(request, isAccepted);
  return (
    <PersonRow
      actions={[
        { icon: close, label: tr('camera_reject'), onPress: answer(false) },
        { icon: check, label: tr('camera_accept'), onPress: answer(true), isAccept: true },
      ]}
      task={request.requestId}
      face={<MemberFace person={viewer} size={40} />}
      person={viewer}
    >
      <small>
        {tr('camera_request_wants_watch')}
        {count && ` • ${count}`}
      </small>
    </PersonRow>
  );
});
