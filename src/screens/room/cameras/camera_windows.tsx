/*
 * Draws the two floating camera windows: one for the user's own camera, one for the camera being
 * watched. Each asks the room's camera control whether it should exist and renders nothing
 * otherwise; streams, viewers and watch states come from the session. Button taps go back to the
 * control, whose changed state then redraws or removes the window. Text tables turn policies and
 * watch states into messages, shown in the status line or over the picture.
 */
import flip from '@material-symbols/svg-400/rounded/cameraswitch.svg';
import close from '@material-symbols/svg-400/rounded/close.svg';
import cameraOff from '@material-symbols/svg-400/rounded/videocam_off-fill.svg';
import camera from '@material-symbols/svg-400/rounded/videocam-fill.svg';
import viewersIcon from '@material-symbols/svg-400/rounded/visibility.svg';
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { shownNick } from '../../../model/nicknames';
import type { Policy } from '../../../model/room_settings';
import { ownCameraStream } from '../../../session/cameras/own_camera';
import { cameraStream, type Watch, watchOf } from '../../../session/cameras/own_watches';
import { acceptedViewers, watchRequests } from '../../../session/cameras/viewers';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { WrittenText } from '../../../ui/written_text';
import { ParticipantVideo } from '../floating/participant_video';
import { RoomWindow, WindowHeaderButton } from '../floating/room_window';
import { useRoom } from '../room_context';
import { showAudienceSheet } from './audience_sheet';
import styles from './camera_windows.module.css';

/** The texts that say who may use a camera in the room. */
const POLICY_TEXTS = {
  everybody: 'camera_available',
  members: 'camera_members_and_admins',
  admins: 'camera_admins_only',
  nobody: 'camera_disabled',
} satisfies Record<Policy, TranslationKey>;

/**
 * The window with the user's own camera. Always shown while the camera is on, so that users know
 * when they can be seen.
 */
export const OwnCameraWindow = observer(() => {
  const { cameras } = useRoom();
  // This is already true while the camera is starting, so the window can appear before there is a
  // stream.
  if (!cameras.isOwnCameraOn) return null;
  // Requests are added to the status line only when there are some: 2 viewers and 0 requests show
  // the viewers' text alone.
  const viewersText = tr('camera_viewers_count', { count: acceptedViewers().length });
  const requestsText = tr('camera_requests_count', { count: watchRequests().length });
  const title = tr('my_camera');
  const stream = ownCameraStream();
  // This flag comes from the room model and is separate from the control's getter of the same
  // name, which also counts a pending start. While there is no stream, it picks the text: if it is
  // false and the policy is 'members', the window shows 'camera_members_and_admins'.
  const { isOwnCameraOn, settings } = model.room;
  const user = { nameId: model.ownNameId, nickname: model.ownNickname };
  return (
    <RoomWindow
      actions={
        <WindowHeaderButton
          icon={cameraOff}
          isDestructive
          label={tr('stop_camera')}
          onPress={() => void cameras.toggleCamera()}
        />
      }
      icon={camera}
      isLive
      name="own camera"
      status={watchRequests().length > 0 ? `${viewersText} • ${requestsText}` : viewersText}
      title={title}
    >
      <ParticipantVideo isMirrored label={title} person={user} stream={stream}>
        {!stream && (
          <p className={styles.summary}>
            {tr(isOwnCameraOn ? 'camera_enabled' : POLICY_TEXTS[settings.cameraPolicy])}
          </p>
        )}
        <div className={styles.controls}>
          <button onClick={() => void showAudienceSheet(cameras)} type="button">
            <Icon size={22} src={viewersIcon} />
            <span className={styles.label}>{tr('camera_audience_title')}</span>
          </button>
          <IconButton
            icon={flip}
            label={tr('switch_camera')}
            size={22}
            onClick={() => void cameras.flip()}
          />
        </div>
      </ParticipantVideo>
    </RoomWindow>
  );
});

/**
 * The satisfies clause makes the type check fail if a watch status is added without a text.
 */
const STATUS_TEXTS = {
  asking: 'camera_watch_request_pending',
  connecting: 'camera_watch_request_accepted',
  live: 'camera_watch_live',
  ended: 'camera_watch_request_rejected',
} satisfies Record<Watch['status'], TranslationKey>;

/**
 * No watch yet counts as asking, which covers the moment between the tap and the first watch
 * state. A live but interrupted watch reads as connecting, although its status stays 'live'.
 */
const watchStatusText = (watch: Watch | null): TranslationKey =>
  watch?.status === 'live' && watch.isInterrupted
    ? 'camera_connecting'
    : STATUS_TEXTS[watch?.status ?? 'asking'];

/** The window with the camera that the user is watching or has asked to watch. */
export const WatchedCameraWindow = observer(() => {
  const { cameras } = useRoom();
  // This can be a member who has already left the room, as long as their video is live. The window
  // is keyed by name ID, so switching to another member mounts a fresh one instead of reusing the
  // old video.
  const member = cameras.watchedMember;
  if (!member) return null;
  const { nameId } = member;
  const nickname = shownNick(member.nickname);
  // Once the watch has ended, the member's camera flag decides the message. If the camera is on,
  // the given reason is shown, or a general text when the reason is missing or empty; if it is
  // off, the reason is ignored.
  const watch = watchOf(nameId);
  const label = `${tr('tooltip_camera')} ${nickname}`;
  return (
    <RoomWindow
      actions={
        <WindowHeaderButton
          icon={close}
          isDestructive
          label={tr('close_camera_watch')}
          onPress={() => cameras.endWatch()}
        />
      }
      icon={camera}
      key={nameId}
      label={label}
      name="watched camera"
      status={tr(watchStatusText(watch))}
      title={nickname}
    >
      <ParticipantVideo label={label} person={member} stream={cameraStream(nameId)}>
        {watch?.status === 'ended' && (
          <p className={styles.reason}>
            <WrittenText
              text={
                member.isCameraOn
                  ? watch.reason || tr('camera_live_member')
                  : tr('camera_off_member')
              }
            />
          </p>
        )}
      </ParticipantVideo>
    </RoomWindow>
  );
});
