/*
 * Offers two buttons that start an audio or a video call with the given member. Both follow the
 * one shared current call.
 */
import phone from '@material-symbols/svg-400/rounded/call.svg';
import camera from '@material-symbols/svg-400/rounded/videocam.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { startCall } from '../../../session/calls/calls';
import { currentCall } from '../../../session/calls/current_call';
import { IconButton } from '../../../ui/icon_button';

/** Buttons for a voice or video call with the peer of the open conversation. */
export const CallButtons = observer(({ nameId }: { readonly nameId: number }) => {
  // Any phase but idle disables both buttons, including a call that is still ringing or
  // reconnecting, so these buttons can't start a second call on top of it.
  const isBusy = currentCall.phase !== 'idle';
  return (
    <>
      <IconButton
        icon={phone}
        label={tr('voice_call')}
        size={22}
        disabled={isBusy}
        onClick={() => void startCall(nameId, 'audio')}
      />
      <IconButton
        icon={camera}
        label={tr('video_call')}
        size={22}
        disabled={isBusy}
        onClick={() => void startCall(nameId, 'video')}
      />
    </>
  );
});
