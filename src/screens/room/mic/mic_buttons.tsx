/*
 * Turns the state of `MicControl` into the look and label of two buttons and sends their taps back
 * to it. The label names what `toggleMic` will do, so `micActionLabel` has to branch on the same
 * state as that method. The components are observers and keep no state of their own, so a change
 * of the mic state is enough to redraw them.
 */
import down from '@material-symbols/svg-400/rounded/arrow_downward.svg';
import hand from '@material-symbols/svg-400/rounded/back_hand-fill.svg';
import micOff from '@material-symbols/svg-400/rounded/mic_off.svg';
import mic from '@material-symbols/svg-400/rounded/mic-fill.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { type TranslationKey, tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { platform } from '../../../platform/platform';
import { canRequestMic } from '../../../session/members/rights';
import { Icon } from '../../../ui/icon';
import { IconButton } from '../../../ui/icon_button';
import { useRoom } from '../room_context';
import styles from './mic_buttons.module.css';
import { type MicControl, micDenialText } from './mic_control';

/** The first buttons of the input bar: one takes or leaves the mic, the other reopens the mic controls. */
export const MicButtons = observer(() => {
  const { mic } = useRoom();
  return (
    <>
      {/* In rooms with four seats, the user taps a seat instead. */}
      {!mic.hasFourSeats && <MicButton />}
      {model.room.isOnMic && !mic.isExpanded && <MicToolsButton />}
    </>
  );
});

/** Icons for what a tap does in each state. */
const STATE_ICONS = { off: mic, waiting: hand, heard: down, muted: down, unheard: down };

const MicButton = observer(() => {
  const { mic: control } = useRoom();
  const { ownState, queuePosition } = control;
  const press = () => {
    platform.phone.selectionClick();
    void control.toggleMic();
  };
  // Closed changes just the look and the label. A tap still reaches `toggleMic`, which then shows
  // the reason for the denial. A user who is waiting or on the mic isn't shown as closed, because
  // they can still leave.
  const isClosed = ownState === 'off' && !canRequestMic();
  const action = tr(micActionLabel(control));
  const label = isClosed ? `${action} • ${micDenialText()}` : action;
  return (
    <IconButton
      aria-busy={control.isBusy}
      className={styles.mic}
      data-state={isClosed ? 'closed' : ownState}
      icon={
        <>
          <Icon size={26} src={isClosed ? micOff : STATE_ICONS[ownState]} />
          {queuePosition > 0 && <span className={styles.position}>{queuePosition}</span>}
        </>
      }
      label={queuePosition > 0 ? `${label} ${queuePosition}` : label}
      onClick={press}
    />
  );
});

const MicToolsButton = observer(() => {
  const { mic } = useRoom();
  return (
    <IconButton icon={tune} label={tr('audio_controls')} onClick={() => mic.setExpanded(true)} />
  );
});

/**
 * The own state is checked before the right to speak, so a user who loses that right while waiting
 * or on the mic still gets the label for leaving. `heard`, `muted` and `unheard` all give
 * `leave_mic`.
 */
function micActionLabel({ ownState }: MicControl): TranslationKey {
  if (ownState === 'waiting') return 'cancel_raise_hand';
  if (ownState !== 'off') return 'leave_mic';
  if (!canRequestMic()) return 'mic_unavailable';
  return model.room.micApprovalRequired ? 'raise_hand' : 'request_mic';
}
