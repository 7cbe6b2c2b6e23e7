import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { hideMessage, showNotice } from '../../ui/snack_bars';
import { muteOwnMic } from '../mic/mic_mutes';
import { Scope } from '../scope';
import { currentCall } from './current_call';

const isOpenToRoom = () => model.room.isOnMic && !model.room.isOwnMicMuted;
const isOpenToCall = () => currentCall.talkingTo !== null && !currentCall.isMicMuted;
const isMicOpen = () => isOpenToRoom() || isOpenToCall();

/** Mutes the user's microphone because it is open in another tab or window. */
function muteAll(): void {
  if (!isMicOpen()) return;
  if (isOpenToRoom()) muteOwnMic(true);
  if (isOpenToCall()) currentCall.setMicMuted(true);
  showNotice('', tr('mic_open_elsewhere'));
}

/**
 * Ensures that the user is heard in only one tab, even if several tabs are in different rooms: the one
 * that opened its microphone last. The microphone opens without waiting for the lock, and is muted
 * again if another tab keeps it.
 */
export function followOpenMicrophone(): void {
  let claimScope = new Scope();
  reaction(
    isMicOpen,
    async (isOpen, wasOpen) => {
      claimScope.end();
      if (!isOpen) return;
      hideMessage(tr('mic_open_elsewhere'));
      const scope = new Scope();
      claimScope = scope;
      const release = await platform.instanceLocks.claim('microphone', {
        // A microphone that was open before a reload doesn't take over from another tab, where the user
        // may now be speaking.
        takesOver: wasOpen !== undefined,
        onLost: muteAll,
      });
      if (release) scope.addCleanup(release);
      else if (!scope.ended) muteAll();
    },
    { fireImmediately: true },
  );
}
