/*
 * Puts the user's mic state beside the buttons for muting and leaving, in a strip that exists only
 * while ownAudibility returns something and has the live tone only when that state is 'heard'.
 */
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { ownAudibility } from '../../../session/mic/audibility';
import { LiveStrip } from '../floating/live_strip';
import { LowerMicButton, MuteButton, OwnMicState } from './own_mic';

export const MicStrip = observer(() => {
  const audibility = ownAudibility();
  if (!audibility) return null;
  return (
    <LiveStrip
      isKnown
      label={tr('my_microphone')}
      tone={audibility.state === 'heard' ? 'live' : 'held'}
    >
      <OwnMicState />
      <MuteButton />
      <LowerMicButton />
    </LiveStrip>
  );
});
