/*
 * Draws the row of mic seats and lets one tap take or leave a seat. The stage reads the seats from
 * the room's mic control and gives each seat button its index and its sitter, if there is one. The
 * button works out from these whether the seat is own, taken, closed or free, and sends a tap back
 * to the same control. The result of a tap comes back through the observed control, since no
 * component here keeps state of its own.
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
import { LevelBars, OwnLevelBars } from './level_bars';
import styles from './mic_stage.module.css';

const AVATAR = 44;

/** The four seats of a room that has them. */
export const MicStage = observer(() => {
  const { mic: control } = useRoom();
  if (!control.hasFourSeats) return null;
  // A free seat is an undefined entry, so the array's length can't tell how many are taken: two
  // sitters and two undefined entries give 2.
  const taken = control.seats.filter((sitter) => sitter !== undefined).length;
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
        {control.seats.map((sitter, seat) => (
          <li key={seat}>
            <MicSeat seat={seat} sitter={sitter} />
          </li>
        ))}
      </ul>
    </section>
  );
});

interface MicSeatProps {
  /** 0 to 3. */
  readonly seat: number;
  /**
   * Undefined while the seat is free.
   */
  readonly sitter: MicSpeaker | undefined;
}

/** One tap sits down here or stands up. */
const MicSeat = observer(({ seat, sitter }: MicSeatProps) => {
  const { mic: control } = useRoom();
  // The phone's feedback comes first, so that it doesn't wait for the seat change, whose promise
  // nobody awaits here. The control gets the index from 0, while the labels show it plus 1: seat 0
  // reads as 1 of 4.
  const press = () => {
    platform.phone.selectionClick();
    void control.toggleSeat(seat);
  };
  // The user's own seat counts as muted in any state but 'heard'; other seats go by the member's
  // own flag. A speaker without a member gives undefined, which counts as not muted, so level bars
  // are drawn instead of the badge.
  const isMuted = sitter?.isOwn ? control.ownState !== 'heard' : sitter?.member?.micSelfMuted;
  // Changes only the icon and the data-state; the button stays enabled and a tap still reaches
  // toggleSeat.
  const isClosed = !sitter && !canRequestMic();
  const isHeard = sitter?.isHeard || (sitter?.isOwn && control.isOwnVoiceHeard);
  return (
    <button
      aria-busy={control.isBusy}
      className={styles.seat}
      data-state={sitter ? (sitter.isOwn ? 'own' : 'taken') : isClosed ? 'closed' : 'free'}
      onClick={press}
      type="button"
    >
      <span className={styles.unseen}>{tr('mic_slot_position', { slot: seat + 1, total: 4 })}</span>
      <span className={styles.avatar} data-heard={isHeard}>
        {sitter ? <Face sitter={sitter} /> : <Icon size={26} src={isClosed ? micOff : mic} />}
        <span aria-hidden="true" className={styles.number}>
          {seat + 1}
        </span>
        {isMuted && (
          <span className={styles.mute}>
            <Icon size={15} src={micOff} />
          </span>
        )}
        {sitter && !isMuted && (
          <span className={styles.level}>
            {sitter.isOwn ? <OwnLevelBars /> : <LevelBars level={sitter.level} />}
          </span>
        )}
      </span>
      <Name className={styles.name}>{sitterName(sitter)}</Name>
      {isMuted && <span className={styles.unseen}>{tr('call_muted')}</span>}
      {sitter && (
        <span className={styles.time}>
          {sitter.endsAt ? (
            <Countdown endsAt={sitter.endsAt} />
          ) : (
            tr(sitter.isOpenEnded ? 'open_time' : 'on_mic_short')
          )}
        </span>
      )}
      {(!sitter || sitter.isOwn) && (
        <span className={styles.unseen}>{tr(sitter ? 'leave_mic' : 'request_mic')}</span>
      )}
    </button>
  );
});

function sitterName(sitter: MicSpeaker | undefined): string {
  if (!sitter) return tr('mic_slot_available');
  return sitter.isOwn ? tr('you_here_short') : sitter.nickname;
}

function Face({ sitter: { member, avatarIcon } }: { readonly sitter: MicSpeaker }) {
  // The member's icon wins over the one that came with the speaker, which also steps in when the
  // member's is empty.
  const icon = member?.avatarIcon || avatarIcon;
  return <Avatar icon={icon} photo={member?.avatarUrl ?? ''} size={AVATAR} />;
}
