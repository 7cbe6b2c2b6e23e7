import phone from '@material-symbols/svg-400/rounded/call.svg';
import camera from '@material-symbols/svg-400/rounded/videocam.svg';
import { observer } from 'mobx-react-lite';
import { tr } from '../../../i18n/translations';
import { type CallMediaKind, startCall } from '../../../session/calls/calls';
import { currentCall } from '../../../session/calls/current_call';
import { Icon } from '../../../ui/icon';
import { showNotice } from '../notice';

/** Call the member of the open conversation. */
export const CallButtons = observer(({ nameId }: { readonly nameId: number }) => {
  const call = async (media: CallMediaKind) => {
    if (!(await startCall(nameId, media))) showNotice(tr('call'), tr('call_start_failed'));
  };
  const isBusy = currentCall.phase !== 'idle';
  return (
    <>
      <button
        aria-label={tr('voice_call')}
        disabled={isBusy}
        onClick={() => call('audio')}
        type="button"
      >
        <Icon size={22} src={phone} />
      </button>
      <button
        aria-label={tr('video_call')}
        disabled={isBusy}
        onClick={() => call('video')}
        type="button"
      >
        <Icon size={22} src={camera} />
      </button>
    </>
  );
});
