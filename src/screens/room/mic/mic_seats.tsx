/*
 * Draws the seats from `MicControl.seats` and sends each tap to `toggleSeat`, which decides
 * whether to take the seat, leave it or refuse. `MicSeats` renders nothing under other talk
 * policies. For the user's own seat, the mute badge and the highlight come from the state of the
 * control; for other seats they come from the occupant's data. Texts that are visually replaced by
 * icons are added for screen readers.
 */
import mic from '@material-symbols/svg-400/rounded/mic.svg';
import micOff from '@material-symbols/svg-400/rounded/mic_off-fill.svg';
import { observer } from 'mobx-react-lite';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { platform } from '../../../platform/platform';
import { canRequestMic } from '../../../session/members/rights';
import type { MicSpeaker } from '../../../session/mic/mic_places';
import { Icon } from '../../../ui/icon';
import { Name } from '../../../ui/name';
import { Avatar } from '../../shared/avatar';
import { useRoom } from '../room_context';
import { Countdown } from './countdown';
import { OwnLevelBars, SpeakerLevelBars } from './level_bars';
import styles from './mic_seats.module.css';

const AVATAR_SIZE = 44;

/** The four seats at the mic, in rooms that have seats instead of a single mic. */
export const MicSeats = observer(() => {
  const { mic: control } = useRoom();
  if (!control.hasFourSeats) return null;
  // Occupants without a nickname are already `undefined` in `seats`, so they count as free. Two
  // named occupants and one without a name give 2.
  const taken = control.seats.filter((occupant) => occupant !== undefined).length;
  return (
    <section
      aria-label={tr('room_four_mics_short')}
      className={styles.stage}
      dir={direction.current}
    >
      <div className={styles.title}>
        <b>4Mic</b>
        <span>{tr('mic_seats_taken', { count: taken })}</span>
      </div>
      <ul aria-label={tr('room_mic_slots_short')} className={styles.seats}>
        {control.seats.map((occupant, seat) => (
          <li key={seat}>
            <MicSeat seat={seat} occupant={occupant} />
          </li>
        ))}
      </ul>
    </section>
  );
});

interface MicSeatProps {
  /** 0 to 3. */
  readonly seat: number;
  readonly occupant: MicSpeaker | undefined;
}

/** A seat at the mic. Tapping it takes or leaves the seat. */
const MicSeat = observer(({ seat, occupant }: MicSeatProps) => {
  const { mic: control } = useRoom();
  const press = () => {
    platform.phone.selectionClick();
    void control.toggleSeat(seat);
  };
  // The user's own seat also gets the mute badge while they are `unheard`, since nobody hears them
  // then either. For others, just their own muting counts; without member data the seat is shown
  // as not muted, with level bars.
  const isMuted = occupant?.isOwn ? control.ownState !== 'heard' : occupant?.member?.micSelfMuted;
  // Affects the look alone. A tap on a closed seat still calls `toggleSeat`, which tells the user
  // why they may not speak.
  const isClosed = !occupant && !canRequestMic();
  // The second condition adds the level measured at the user's own microphone, so their seat can
  // light up even if `isHeard` is false.
  const isHeard = occupant?.isHeard || (occupant?.isOwn && control.isOwnVoiceHeard);
  return (
    <button
      aria-busy={control.isBusy}
      className={styles.seat}
      data-state={occupant ? (occupant.isOwn ? 'own' : 'taken') : isClosed ? 'closed' : 'free'}
      onClick={press}
      type="button"
    >
      <span className={styles.unseen}>{tr('mic_slot_position', { slot: seat + 1, total: 4 })}</span>
      <span className={styles.avatar} data-heard={isHeard}>
        {occupant ? <Face occupant={occupant} /> : <Icon size={26} src={isClosed ? micOff : mic} />}
        <span aria-hidden="true" className={styles.number}>
          {seat + 1}
        </span>
        {isMuted && (
          <span className={styles.mute}>
            <Icon size={15} src={micOff} />
          </span>
        )}
        {occupant && !isMuted && (
          <span className={styles.level}>
            {occupant.isOwn ? <OwnLevelBars /> : <SpeakerLevelBars speaker={occupant} />}
          </span>
        )}
      </span>
      <Name className={styles.name}>{occupantName(occupant)}</Name>
      {isMuted && <span className={styles.unseen}>{tr('call_muted')}</span>}
      {occupant && (
        // Some screen readers would announce the focused seat again with every second of the countdown.
        <span aria-hidden={occupant.endsAt !== null} className={styles.time}>
          {occupant.endsAt ? (
            <Countdown endsAt={occupant.endsAt} />
          ) : (
            tr(occupant.isOpenEnded ? 'open_time' : 'on_mic_short')
          )}
        </span>
      )}
      {(!occupant || occupant.isOwn) && (
        <span className={styles.unseen}>{tr(occupant ? 'leave_mic' : 'request_mic')}</span>
      )}
    </button>
  );
});

/**
 * A free seat gets a text as well, so the name line is there in both cases.
 */
function occupantName(occupant: MicSpeaker | undefined): string {
  if (!occupant) return tr('mic_slot_available');
  return occupant.isOwn ? tr('you_here_short') : occupant.nickname;
}

/**
 * The member's icon comes first, and `||` makes an empty one fall back to the icon of the mic
 * report. Without member data, the photo is an empty string.
 */
function Face({ occupant: { member, avatarIcon, nickname } }: { readonly occupant: MicSpeaker }) {
  const icon = member?.avatarIcon || avatarIcon;
  const photo = member?.avatarUrl ?? '';
  return <Avatar icon={icon} name={nickname} photo={photo} size={AVATAR_SIZE} />;
}
