import { observer } from 'mobx-react-lite';
import { direction } from '../../../i18n/direction';
import { tr } from '../../../i18n/translations';
import { BelowScreens } from '../../../ui/below_screens';
import { dialogs } from '../../../ui/dialogs';
import { navigation } from '../../../ui/navigation';
import { useRoom } from '../room_context';
import styles from './mic_strip.module.css';
import { LowerMicButton, MuteButton, OwnMicState } from './own_mic';

/** Whoever is on the mic sees it and can end it wherever they are in the app, not only in the room. */
export const MicStrip = observer(() => {
  const { mic } = useRoom();
  if (!mic.isOnMic || !isRoomCovered()) return null;
  return (
    <BelowScreens>
      <section
        aria-label={tr('my_microphone')}
        className={styles.strip}
        data-muted={mic.ownState === 'muted'}
        dir={direction.current}
      >
        <OwnMicState />
        <MuteButton />
        <LowerMicButton />
      </section>
    </BelowScreens>
  );
});

/** A menu is too short a visit to move the screen for it. */
function isRoomCovered(): boolean {
  return (
    navigation.currentRoute !== '/RoomChatScr' || dialogs.open.some(({ kind }) => kind !== 'menu')
  );
}
