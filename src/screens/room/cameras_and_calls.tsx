import { CallPanel } from './calls/call_panel';
import { IncomingCall } from './calls/incoming_call';
import { OwnCameraWindow, WatchedCameraWindow } from './cameras/camera_windows';
import { WatchRequests } from './cameras/watch_requests';

/** Everything that shows people to each other, above the conversation. */
export function CamerasAndCalls() {
  return (
    <>
      <CallPanel />
      <OwnCameraWindow />
      <WatchedCameraWindow />
      <WatchRequests />
      <IncomingCall />
    </>
  );
}
