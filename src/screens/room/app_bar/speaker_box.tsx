/*
 * Shows the mic's state and current speaker in one line, and the time or details with the room's
 * name in another. The user's own state is used unless it is 'off' while somebody speaks. The same
 * state styles the box and selects the sign, and the texts come from the header functions for the
 * same mic control.
 */
import hand from '@material-symbols/svg-400/rounded/back_hand-fill.svg';
import micOff from '@material-symbols/svg-400/rounded/mic_off-fill.svg';
import mic from '@material-symbols/svg-400/rounded/mic-fill.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { Icon } from '../../../ui/icon';
import { Countdown } from '../mic/countdown';
import { roomMicHeaderPrimary, roomMicHeaderSecondary } from '../mic/header_texts';
import { useRoom } from '../room_context';
import { roomName } from '../room_name';
import styles from './speaker_box.module.css';

/** Who speaks and for how long, and the name of the room where there is space for it. */
export const SpeakerBox = observer(() => {
  const { mic: control } = useRoom();
  const { ownState, speakers } = control;
  const state = ownState === 'off' && speakers.length > 0 ? 'others' : ownState;
  // There are three cases: an empty string leaves the room's name alone, other text marks the name
  // as hidden, and an object with an end time shows a countdown next to the name.
  const more = roomMicHeaderSecondary(control);
  return (
    <div className={styles.box} data-mic={state}>
      <p className={styles.speaker} role="status">
        <Sign state={state} />
        <bdi>{roomMicHeaderPrimary(control)}</bdi>
      </p>
      <div className={styles.more}>
        {more !== '' && (
          <bdi className={styles.time}>
            {typeof more === 'string' ? more : <Countdown endsAt={more.endsAt} />}
          </bdi>
        )}
        <h1 data-hidden={typeof more === 'string' && more !== ''}>
          <bdi>{roomName()}</bdi>
        </h1>
      </div>
    </div>
  );
});

/**
 * The const assertion keeps the names as literal types, so that tr can check them as translation
 * keys.
 */
const SIGNS = {
  others: { icon: mic, name: 'on_mic_short' },
  live: { icon: mic, name: 'on_mic_short' },
  muted: { icon: micOff, name: 'mic_self_muted_state' },
  waiting: { icon: hand, name: 'hand_raised' },
} as const;

function Sign({ state }: { readonly state: keyof typeof SIGNS | 'off' }) {
  // SIGNS has no entry for 'off', so this check must come before the lookup.
  if (state === 'off') return null;
  const { icon, name } = SIGNS[state];
  return (
    <span aria-label={tr(name)} className={styles.sign} role="img">
      <Icon size={16} src={icon} />
    </span>
  );
}
