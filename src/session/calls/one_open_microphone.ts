import { reaction } from 'mobx';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { muteOwnMic } from '../mic/mic_mutes';
import { Scope } from '../scope';
import { currentCall } from './current_call';

const isOpenToRoom = () => model.room.isOnMic && !model.room.isOwnMicMuted;
const isOpenToCall = () => currentCall.talkingTo !== null && !currentCall.isMicMuted;

function muteAll(): void {
  if (isOpenToRoom()) muteOwnMic(true);
  if (isOpenToCall()) currentCall.setMicMuted(true);
}

/**
 * The user may be in different rooms in several tabs, but is heard only where they opened their
 * microphone last. Speaking doesn't wait for the lock: if another tab keeps it, the microphone is
 * muted again.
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
        // A reloaded page keeps its microphone open, unless the user now speaks in another tab.
        takesOver: wasOpen !== undefined,
        onLost: muteAll,
      });
      if (release) scope.addCleanup(release);
      else if (!scope.ended) muteAll();
    },
    { fireImmediately: true },
  );
}
