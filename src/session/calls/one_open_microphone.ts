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
  let claimScope = new Scope();
  reaction(
    () => isOpenToRoom() || isOpenToCall(),
    async (isOpen, wasOpen) => {
      claimScope.end();
      if (!isOpen) return;
      const scope = new Scope();
      claimScope = scope;
      const release = await platform.instanceLocks.claim('microphone', {
        // A page that was loaded anew goes on, unless they speak elsewhere by now.
        takesOver: wasOpen !== undefined,
        onLost: muteAll,
      });
      if (release) scope.addCleanup(release);
      else if (!scope.ended) muteAll();
    },
    { fireImmediately: true },
  );
}
