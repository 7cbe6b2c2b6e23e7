/*
 * Rings and shows a dialog for as long as currentCall has a caller. IncomingCall renders nothing
 * itself: its effect opens the dialog and starts the ringing timer, and its cleanup ends both. The
 * dialog's buttons only send the response or ignore the caller; it is the change of the shared
 * call state that takes the dialog away.
 */
import hangUp from '@material-symbols/svg-400/rounded/call_end-fill.svg';
import phone from '@material-symbols/svg-400/rounded/call-fill.svg';
import camera from '@material-symbols/svg-400/rounded/videocam-fill.svg';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { tr } from '../../../i18n/translations';
import { shownNick } from '../../../model/nicknames';
import { platform } from '../../../platform/platform';
import { acceptCall, rejectCall } from '../../../session/calls/calls';
import { type CallPeer, currentCall } from '../../../session/calls/current_call';
import { toggleIgnored } from '../../../session/members/ignoring';
import { personalSettings } from '../../../settings/personal_settings';
import { showDialog } from '../../../ui/dialogs';
import band from '../../../ui/header_band.module.css';
import { Icon } from '../../../ui/icon';
import { pendingTasks } from '../../../ui/pending_tasks';
import { roomAccent } from '../../../ui/room_accent';
import { playSound } from '../../../ui/sounds';
import { NamesakeWarning } from '../../shared/namesake_warning';
import { MemberFace } from '../members/member_face';
import { PersonName } from '../members/person_name';
import styles from './incoming_call.module.css';

const RING_INTERVAL_MS = 4000;

/** Shows a dialog over any screen while an incoming call is ringing. */
export const IncomingCall = observer(() => {
  const { caller, isVideo } = currentCall;
  // The effect's lifetime is that of one ringing call. A different caller, or a change between
  // voice and video, first cleans up the old dialog and timer and then starts anew.
  useEffect(() => {
    if (!caller) return;
    const ringing = new AbortController();
    const kind = tr(isVideo ? 'incoming_video_call' : 'incoming_voice_call');
    // An empty nickname is filtered out, so the label is then just the kind of call, without a
    // leading separator.
    void showDialog({
      label: [shownNick(caller.nickname), kind].filter(Boolean).join(' • '),
      isUnprompted: true,
      backCloses: false,
      signal: ringing.signal,
      content: () => <IncomingCallDialog caller={caller} isVideo={isVideo} />,
    });
    // The setting is read at each ring, so muting during a call silences the next ring, at most 4
    // seconds later. The dialog appears in either case.
    const ring = () => {
      if (!personalSettings.muteVoiceNoti) void playSound('call_ring');
    };
    // Rings right away, since the timer is for the repeats.
    ring();
    const ringTimer = platform.clock.every(RING_INTERVAL_MS, ring);
    // Without this cleanup, the sound would go on every 4 seconds after the call was answered or
    // given up, and the dialog's signal would never be aborted.
    return () => {
      ringTimer.cancel();
      ringing.abort();
    };
  }, [caller, isVideo]);
  return null;
});

interface IncomingCallDialogProps {
  readonly caller: CallPeer;
  readonly isVideo: boolean;
}

/** Stays open if the user's response can't be sent, since the call is still ringing. */
const IncomingCallDialog = observer(({ caller, isVideo }: IncomingCallDialogProps) => {
  const { nickname } = caller;
  // The caller object is the key of the pending task, so one response disables both buttons until
  // it has finished. They are enabled again if sending fails, and the user can retry.
  const isAnswering = pendingTasks.has(caller);
  const respond = (sendResponse: () => Promise<unknown>) =>
    void pendingTasks.run(caller, sendResponse);
  // Without a nickname, a general sentence replaces the name, and the ignore button is left out
  // because ignoring works by nickname. That button isn't tied to the pending response, and
  // pressing it sends no answer to the call from here.
  return (
    <div className={styles.call}>
      <p className={`${band.band} ${styles.kind}`} style={roomAccent()}>
        <Icon size={20} src={isVideo ? camera : phone} />
        {tr(isVideo ? 'incoming_video_call' : 'incoming_voice_call')}
      </p>
      <span className={styles.face}>
        <MemberFace person={caller} size={88} />
      </span>
      <p className={styles.text}>
        {nickname ? (
          <>
            <PersonName person={caller} /> {tr('call_is_calling')}
          </>
        ) : (
          tr('call_from_somebody')
        )}
        <NamesakeWarning person={caller} />
      </p>
      <div className={styles.answers}>
        <button
          className={styles.refuse}
          disabled={isAnswering}
          onClick={() => respond(rejectCall)}
          type="button"
        >
          <Icon src={hangUp} />
          {tr('reject')}
        </button>
        <button
          className={styles.accept}
          disabled={isAnswering}
          onClick={() => respond(acceptCall)}
          type="button"
        >
          <Icon src={isVideo ? camera : phone} />
          {tr('accept')}
        </button>
      </div>
      {nickname && (
        <button className={styles.ignore} onClick={() => toggleIgnored(nickname)} type="button">
          {tr('ignore_user')}
        </button>
      )}
    </div>
  );
});
