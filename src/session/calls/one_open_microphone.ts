import { reaction } from 'mobx';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { muteOwnMic } from '../mic/mic_mutes';
import { Scope } from '../scope';
import { currentCall } from './current_call';

const isOpenToRoom = () => model.room.isOnMic && !model.room.isOwnMicMuted;
const isOpenToCall = () => currentCall.talksWith !== null && !currentCall.isMicMuted;

function muteAll(): void {
  if (isOpenToRoom()) muteOwnMic(true);
  if (isOpenToCall()) currentCall.muteMic(true);
}

/**
 * The user may be in another room in another tab: only where they have opened their microphone last are they
 * heard. Nobody waits for that to speak.
 */
export function followOpenMicrophone(): void {
  let hold = new Scope();
  reaction(
    () => isOpenToRoom() || isOpenToCall(),
    async (isOpen, wasOpen) => {
      hold.end();
      if (!isOpen) return;
      const own = new Scope();
      hold = own;
      const release = await platform.instanceLocks.claim('microphone', {
        // A page that was loaded anew goes on, unless they speak elsewhere by now.
        takesOver: wasOpen !== undefined,
        onLost: muteAll,
      });
      if (release) own.addCleanup(release);
      else if (!own.ended) muteAll();
    },
    { fireImmediately: true },
  );
}
