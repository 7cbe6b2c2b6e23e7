import { autorun } from 'mobx';
import { model } from '../../model/model';
import type { RoomButtons } from '../../platform/lock_screen_controls';
import { platform } from '../../platform/platform';
import { endCall, rejectCall } from '../../session/calls/calls';
import { currentCall } from '../../session/calls/current_call';
import { muteOwnMic, muteRoomSound } from '../../session/mic/mic_mutes';
import type { Scope } from '../../session/scope';
import type { RoomExit } from './leave/room_exit';

/**
 * Adds buttons for the room to the device's media controls, such as those on the lock screen. During
 * a private call, the microphone and hang-up buttons control the call, but the sound button still mutes
 * the room.
 */
export function offerLockScreenButtons(scope: Scope, exit: RoomExit): void {
  const { lockScreenControls } = platform;
  if (!lockScreenControls) return;
  const hangUp = () => {
    // There is no confirmation on the lock screen. So that an accidental touch loses nothing, the
    // user's conversations and other data in the room are kept until they return.
    if (currentCall.phase === 'idle') void exit.leaveRoomAndGoHome('for now');
    else void (currentCall.caller ? rejectCall() : endCall());
  };
  scope.addCleanup(
    autorun(() => {
      const { soundMuted } = model.room;
      const sound = { isOn: !soundMuted, flip: () => muteRoomSound(!model.room.soundMuted) };
      lockScreenControls.setButtons({ sound, microphone: microphoneSwitch(), hangUp });
    }),
  );
}

function microphoneSwitch(): RoomButtons['microphone'] {
  if (currentCall.phase !== 'idle') {
    const { isMicMuted } = currentCall;
    return { isOn: !isMicMuted, flip: () => currentCall.setMicMuted(!isMicMuted) };
  }
  if (!model.room.isOnMic) return null;
  const isMuted = model.room.isOwnMicMuted;
  return { isOn: !isMuted, flip: () => muteOwnMic(!isMuted) };
}
