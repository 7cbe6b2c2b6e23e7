import { InvitationQuestion } from '../games/invitation_question';
import { CallPanel } from './calls/call_panel';
import { IncomingCall } from './calls/incoming_call';
import { OwnCameraWindow, WatchedCameraWindow } from './cameras/camera_windows';
import { WatchRequests } from './cameras/watch_requests';
import styles from './cameras_and_calls.module.css';
import { Announcements } from './chat/announcements';
import { GameStrip } from './floating/game_strip';

/**
 * Everything that opens over or beside the chat: call and camera windows, requests to the user, and
 * announcements.
 */
export function CamerasAndCalls() {
  return (
    <>
      <div className={styles.windows}>
        <CallPanel />
        <OwnCameraWindow />
        <WatchedCameraWindow />
      </div>
      <WatchRequests />
      <IncomingCall />
      <InvitationQuestion />
      <GameStrip />
      <Announcements />
    </>
  );
}
