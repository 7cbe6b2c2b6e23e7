/*
 * Draws the window of the current call from the shared currentCall object, which the components
 * observe and whose methods they call, so no call state is kept here. CallPanel decides whether
 * there is a window at all; CallWindow then fills it with the peer's video or face, a status that
 * follows the phase, and the controls. The mute buttons exist twice, in the folded window's header
 * and in the full controls, and stay in step because both read the same flags.
 */
import hangUp from '@material-symbols/svg-400/rounded/call_end-fill.svg';
import phone from '@material-symbols/svg-400/rounded/call-fill.svg';
import flip from '@material-symbols/svg-400/rounded/cameraswitch.svg';
import micOff from '@material-symbols/svg-400/rounded/mic_off-fill.svg';
import mic from '@material-symbols/svg-400/rounded/mic-fill.svg';
import shareScreen from '@material-symbols/svg-400/rounded/screen_share.svg';
import stopSharing from '@material-symbols/svg-400/rounded/stop_screen_share.svg';
import cameraOff from '@material-symbols/svg-400/rounded/videocam_off-fill.svg';
import camera from '@material-symbols/svg-400/rounded/videocam-fill.svg';
import soundOff from '@material-symbols/svg-400/rounded/volume_off-fill.svg';
import sound from '@material-symbols/svg-400/rounded/volume_up-fill.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../../../i18n/translations';
import { accessErrorKey } from '../../../media/media_access';
import { shownNick } from '../../../model/nicknames';
import { platform } from '../../../platform/platform';
import { endCall } from '../../../session/calls/calls';
import { type CallPeer, currentCall } from '../../../session/calls/current_call';
import { Icon } from '../../../ui/icon';
import { announceToScreenReader } from '../../../ui/screen_reader';
import { showFailure } from '../../../ui/snack_bars';
import { ParticipantVideo } from '../floating/participant_video';
import { RoomWindow, WindowHeaderButton } from '../floating/room_window';
import { StreamView } from '../floating/stream_view';
import { MemberFace } from '../members/member_face';
import styles from './call_panel.module.css';
import { CallTime } from './call_time';

const ANNOUNCE_DELAY_MS = 1500;

/**
 * The window for a call that the user has started or accepted. Before that, an incoming call is
 * shown as a dialog.
 */
export const CallPanel = observer(() => {
  const { peer, caller } = currentCall;
  // A caller is set while an incoming call awaits an answer, and the dialog handles that stage.
  // For an outgoing call there is a peer but no caller, so the window opens at once.
  if (!peer || caller) return null;
  return <CallWindow peer={peer} />;
});

const CallWindow = observer(({ peer }: { readonly peer: CallPeer }) => {
  const { isVideo, remoteStream } = currentCall;
  const kind = tr(isVideo ? 'video_call' : 'voice_call');
  return (
    <RoomWindow
      actions={
        <WindowHeaderButton icon={hangUp} isDestructive label={tr('call_end')} onPress={endCall} />
      }
      controlsHeight={72}
      foldedActions={<MuteButtons />}
      icon={isVideo ? camera : phone}
      isLive
      label={`${kind} ${shownNick(peer.nickname)}`}
      name="call"
      status={<CallStatus />}
      title={shownNick(peer.nickname)}
    >
      {isVideo ? (
        <ParticipantVideo label={shownNick(peer.nickname)} person={peer} stream={remoteStream}>
          <OwnVideo />
        </ParticipantVideo>
      ) : (
        <div className={styles.voice}>
          <MemberFace person={peer} size={64} />
        </div>
      )}
      <Controls />
    </RoomWindow>
  );
});

/** The progress of the call or, while it is connected, its duration. */
const CallStatus = observer(() => {
  const { id, phase, connectedAt } = currentCall;
  // Phases other than active and reconnecting fall through to the last line. There, ringing
  // without an id still reads as connecting.
  if (phase === 'active') return <CallTime connectedAt={connectedAt} />;
  if (phase === 'reconnecting') return <ReconnectingStatus />;
  // The other phone doesn't ring until the call has an id.
  return tr(phase === 'ringing' && id ? 'call_ringing' : 'call_connecting');
});

/**
 * Announced to screen readers with a delay, because the connection also breaks just before the app
 * learns that the other side has hung up.
 */
const ReconnectingStatus = observer(() => {
  const text = tr('call_reconnecting');
  // If the connection recovers or the call ends after 800 ms, unmounting cancels the timer and
  // nothing is announced. A change of the text restarts the delay.
  useEffect(() => {
    const timer = platform.clock.after(ANNOUNCE_DELAY_MS, () => announceToScreenReader(text));
    return () => timer.cancel();
  }, [text]);
  // Live announcements are off here, since the text would otherwise be read out at once by a
  // surrounding live region, in spite of the delay.
  return <span aria-live="off">{text}</span>;
});

/**
 * The label names the feature and isOn says whether it works, so a muted mic is "mic, off". Both
 * must keep this sense, opposite to the muted flags.
 */
const MuteButtons = observer(() => {
  const { isMicMuted, isSoundMuted } = currentCall;
  return (
    <>
      <WindowHeaderButton
        icon={isMicMuted ? micOff : mic}
        isOn={!isMicMuted}
        label={tr('call_mic')}
        onPress={() => currentCall.setMicMuted(!isMicMuted)}
      />
      <WindowHeaderButton
        icon={isSoundMuted ? soundOff : sound}
        isOn={!isSoundMuted}
        label={tr('call_sound')}
        onPress={() => currentCall.setSoundMuted(!isSoundMuted)}
      />
    </>
  );
});

const OwnVideo = observer(() => {
  const { localStream, isCameraOff, isScreenShared } = currentCall;
  // While the screen is shared, an icon replaces the preview even if a local stream exists. The
  // icon for sharing takes precedence over the one for a camera that is off; the plain camera icon
  // remains for the time without a stream.
  const hasVideo = localStream && !isScreenShared && !isCameraOff;
  return (
    <span className={styles.own}>
      {hasVideo ? (
        <StreamView isMirrored label={tr('my_camera')} stream={localStream} />
      ) : (
        <Icon src={isScreenShared ? shareScreen : isCameraOff ? cameraOff : camera} />
      )}
    </span>
  );
});

/**
 * Reports a refused or failed camera to the user instead of rejecting, which is why the button can
 * discard the promise.
 */
async function setCameraOn(isOn: boolean): Promise<void> {
  try {
    await currentCall.setCameraOn(isOn);
  } catch (failure) {
    showFailure(tr('call'), tr(accessErrorKey('camera', failure)));
  }
}

/**
 * Each toggle passes the opposite of the current flag. The camera's case is easy to misread: its
 * flag says "off", so isCameraOff itself is the new value for "on". Camera switching and screen
 * sharing appear only in video calls, and sharing only where the call allows it.
 */
const Controls = observer(() => {
  const call = currentCall;
  const { isMicMuted, isSoundMuted, isCameraOff, isScreenShared } = call;
  return (
    <div className={styles.controls}>
      <Control
        icon={isMicMuted ? micOff : mic}
        device={tr('call_mic')}
        isPressed={isMicMuted}
        label={tr(isMicMuted ? 'call_muted' : 'call_mic')}
        onPress={() => call.setMicMuted(!isMicMuted)}
      />
      <Control
        icon={isSoundMuted ? soundOff : sound}
        device={tr('call_sound')}
        isPressed={isSoundMuted}
        label={tr(isSoundMuted ? 'call_silent' : 'call_sound')}
        onPress={() => call.setSoundMuted(!isSoundMuted)}
      />
      {call.isVideo && (
        <>
          <Control
            icon={isCameraOff ? cameraOff : camera}
            device={tr('tooltip_camera')}
            isPressed={isCameraOff}
            label={tr(isCameraOff ? 'camera_off_short' : 'tooltip_camera')}
            onPress={() => void setCameraOn(isCameraOff)}
          />
          <Control
            icon={flip}
            label={tr('call_switch_camera')}
            onPress={() => void call.flipCamera()}
          />
          {call.canShareScreen && (
            <Control
              icon={isScreenShared ? stopSharing : shareScreen}
              isPressed={isScreenShared}
              label={tr(isScreenShared ? 'call_stop_screen_share' : 'call_screen_share')}
              onPress={() => void call.shareScreen(!isScreenShared)}
            />
          )}
        </>
      )}
    </div>
  );
});

interface ControlProps {
  readonly icon: string;
  readonly label: string;
  readonly onPress: () => void;
  readonly isPressed?: boolean;
  /**
   * For toggle buttons: the feature's name, as the accessible label. Screen reader users would
   * mistake a label such as "Camera off" for the button's action.
   */
  readonly device?: string;
}

/**
 * isPressed means that the visible state is the unusual one, such as muted. With a device name,
 * aria-pressed is therefore inverted: for a muted mic, isPressed is true, the visible label says
 * muted, and screen readers get the mic's name with aria-pressed false. Without a device name, as
 * for screen sharing, the label already tells the action, so aria-pressed is left out.
 */
function Control({ icon, label, onPress, isPressed = false, device }: ControlProps) {
  return (
    <button
      aria-label={device}
      aria-pressed={device ? !isPressed : undefined}
      data-pressed={isPressed}
      onClick={onPress}
      type="button"
    >
      <Icon size={24} src={icon} />
      {label}
    </button>
  );
}
