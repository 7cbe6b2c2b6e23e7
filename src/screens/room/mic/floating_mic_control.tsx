import arrow from '@material-symbols/svg-400/rounded/arrow_downward.svg';
import micOff from '@material-symbols/svg-400/rounded/mic_off-fill.svg';
import mic from '@material-symbols/svg-400/rounded/mic-fill.svg';
import minus from '@material-symbols/svg-400/rounded/remove.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useState } from 'react';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { muteOwnMic } from '../../../session/mic/mic_mutes';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { Floating } from '../floating/floating';
import { useDrag } from '../floating/use_drag';
import { useRoom } from '../room_context';
import { AudioChoices } from './audio_choices';
import { Countdown } from './countdown';
import styles from './floating_mic_control.module.css';
import { OwnLevel } from './own_level';

/**
 * What the user needs while on the mic. It stands over the input bar until it is dragged away, on low
 * screens as a slim bar.
 */
export const FloatingMicControl = observer(() => {
  const { mic: control } = useRoom();
  return control.isOnMic && control.isExpanded ? <Panel /> : null;
});

const Panel = observer(() => {
  const { mic: control, windows } = useRoom();
  const { place, handle } = useDrag();
  const [showsChoices, setShowsChoices] = useState(false);
  const isMuted = control.ownState === 'muted';
  // What a call has muted opens by itself afterwards.
  const muteWords = model.room.isOwnMicMuted ? 'mic_self_muted_state' : 'mic_muted_in_call';
  return (
    <Floating place={place}>
      <section
        aria-label={tr('my_microphone')}
        className={styles.panel}
        data-floating={place !== null}
        data-muted={isMuted}
        dir={direction.current}
      >
        <header className={styles.head} {...handle}>
          <span className={styles.sign}>
            <OwnLevel />
            <Icon size={22} src={isMuted ? micOff : mic} />
          </span>
          <strong role="status">{tr(isMuted ? muteWords : 'you_are_on_mic')}</strong>
          <TimeLeft />
          <IconButton icon={minus} label={tr('close')} onClick={() => control.setExpanded(false)} />
        </header>
        <div className={styles.actions}>
          <button aria-pressed={isMuted} onClick={() => void muteOwnMic(!isMuted)} type="button">
            <Icon size={20} src={isMuted ? mic : micOff} />
            <span>{tr(isMuted ? 'unmute_short' : 'mute_short')}</span>
          </button>
          <IconButton
            icon={tune}
            label={tr('audio_controls')}
            size={20}
            aria-expanded={showsChoices}
            onClick={() => setShowsChoices(!showsChoices)}
          />
          <button
            className={styles.leave}
            disabled={control.isBusy}
            onClick={() => void control.leaveMic()}
            type="button"
          >
            <Icon size={20} src={arrow} />
            <span>{tr('lower_mic')}</span>
          </button>
        </div>
        {showsChoices && (
          <div
            className={styles.choices}
            style={{ '--stage': `${windows.height}px` } as CSSProperties}
          >
            <AudioChoices />
          </div>
        )}
      </section>
    </Floating>
  );
});

const TimeLeft = observer(() => {
  const own = useRoom().mic.speakers.find(({ isOwn }) => isOwn);
  if (!own?.endsAt) return <span>{tr('room_talk_open_short')}</span>;
  return <Countdown endsAt={own.endsAt} />;
});
