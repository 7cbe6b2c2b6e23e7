/*
 * Supplies the pieces that show and control the user's own mic. Each is a separate observer that
 * reads shared state itself instead of taking props, so a change redraws just the pieces that read
 * it. The buttons change nothing here: they call the session, and the new state returns through
 * the observed values.
 */
import arrow from '@material-symbols/svg-400/rounded/arrow_downward.svg';
import micOff from '@material-symbols/svg-400/rounded/mic_off-fill.svg';
import mic from '@material-symbols/svg-400/rounded/mic-fill.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { ownAudibility } from '../../../session/mic/audibility';
import { muteOwnMic } from '../../../session/mic/mic_mutes';
import { Icon } from '../../../ui/icon';
import { useRoom } from '../room_context';
import { Countdown } from './countdown';
import { OwnLevelRing } from './own_level_ring';
import styles from './own_mic.module.css';

/** Shows whether the user can be heard, and how much time they have left on the mic. */
export const OwnMicState = observer(() => {
  const audibility = ownAudibility();
  if (!audibility) return null;
  return (
    <>
      <span className={styles.icon}>
        <OwnLevelRing />
        <Icon size={22} src={audibility.state === 'heard' ? mic : micOff} />
      </span>
      <strong className={styles.text}>{tr(audibility.textKey)}</strong>
      {audibility.state !== 'unheard' && <TimeLeft />}
    </>
  );
});

const TimeLeft = observer(() => {
  // Without an own speaker in the list, or with one that has no end time, the text for open talk
  // takes the countdown's place.
  const ownSpeaker = useRoom().mic.speakers.find(({ isOwn }) => isOwn);
  return (
    <span className={styles.time} data-time>
      {ownSpeaker?.endsAt ? <Countdown endsAt={ownSpeaker.endsAt} /> : tr('room_talk_open_short')}
    </span>
  );
});

export const MuteButton = observer(() => {
  // The icon and label show what a tap will do, not the present state: while muted, the button
  // carries the open mic and offers to unmute.
  const isMuted = model.room.isOwnMicMuted;
  return (
    <button
      className={styles.button}
      data-muted={isMuted}
      onClick={() => muteOwnMic(!isMuted)}
      type="button"
    >
      <Icon size={20} src={isMuted ? mic : micOff} />
      <span>{tr(isMuted ? 'unmute_short' : 'mute_short')}</span>
    </button>
  );
});

/**
 * Disabled while the control is busy, so a second tap can't ask to leave again during a running
 * request.
 */
export const LowerMicButton = observer(() => {
  const { mic: control } = useRoom();
  return (
    <button
      className={`${styles.button} ${styles.lower}`}
      disabled={control.isBusy}
      onClick={() => void control.leaveMic()}
      type="button"
    >
      <Icon size={20} src={arrow} />
      <span>{tr('leave_mic')}</span>
    </button>
  );
});
