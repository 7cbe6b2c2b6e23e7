import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { model } from '../../../model/model';
import { LiveStrip } from '../floating/live_strip';
import { useRoom } from '../room_context';
import { LowerMicButton, MuteButton, OwnMicState } from './own_mic';

export const MicStrip = observer(() => {
  const { mic } = useRoom();
  if (!model.room.isOnMic) return null;
  const isHeld = mic.ownState === 'muted' || mic.isUnheard;
  return (
    <LiveStrip label={tr('my_microphone')} tone={isHeld ? 'held' : 'live'}>
      <OwnMicState />
      <MuteButton />
      <LowerMicButton />
    </LiveStrip>
  );
});
