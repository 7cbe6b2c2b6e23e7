/*
 * Shows the user's mic controls in a panel that can be dragged and folded. An outer component
 * decides from the room model and the mic controller whether the panel exists, and the panel
 * itself arranges the buttons and the audio settings that open below them. Both are observers, so
 * they follow changes in the model without props.
 */
import minus from '@material-symbols/svg-400/rounded/remove.svg';
import tune from '@material-symbols/svg-400/rounded/tune.svg';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useState } from 'react';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { IconButton } from '../../../ui/icon_button';
import { Floating } from '../floating/floating';
import { useDrag } from '../floating/use_drag';
import { useRoom } from '../room_context';
import { AudioChoices } from './audio_choices';
import styles from './floating_mic_control.module.css';
import { LowerMicButton, MuteButton, OwnMicState } from './own_mic';
import ownMicStyles from './own_mic.module.css';

/**
 * The panel with the mic controls, shown while the user is on the mic. It is above the input bar
 * until the user drags it away. On low screens, the panel is a slim bar.
 */
export const FloatingMicControl = observer(() => {
  const { mic: control } = useRoom();
  // Being on the mic isn't enough: the minus button sets `isExpanded` to false, which removes the
  // panel while the user's turn goes on. Removing it also discards `showsChoices`, so the audio
  // settings are closed when it returns.
  return model.room.isOnMic && control.isExpanded ? <Panel /> : null;
});

const Panel = observer(() => {
  const { mic: control, windows } = useRoom();
  // `place` is null until the panel has been dragged. The handlers in `handle` go on the header
  // alone, so the buttons below it don't start a drag.
  const { place, handle } = useDrag();
  const [showsChoices, setShowsChoices] = useState(false);
  // React writes false into a data attribute as "false" but omits undefined, hence `|| undefined`
  // for an attribute that should be absent. The cast on `--stage` is needed because
  // `CSSProperties` doesn't know custom properties.
  return (
    <Floating place={place}>
      <section
        aria-label={tr('my_microphone')}
        className={styles.panel}
        data-floating={place !== null}
        data-own={control.ownState}
        data-unasked={control.controls === 'open by themselves' || undefined}
        dir={direction.current}
      >
        <header className={styles.head} {...handle}>
          <OwnMicState />
          <IconButton
            icon={minus}
            label={tr('window_fold')}
            onClick={() => control.setExpanded(false)}
          />
        </header>
        <div className={styles.actions}>
          <MuteButton />
          <IconButton
            className={ownMicStyles.button}
            icon={tune}
            label={tr('audio_controls')}
            size={20}
            aria-expanded={showsChoices}
            onClick={() => setShowsChoices(!showsChoices)}
          />
          <LowerMicButton />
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
