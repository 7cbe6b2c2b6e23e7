import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { isElsewhere } from '../../model/join_state';
import { model } from '../../model/model';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { isIgnored } from '../members/ignoring';
import { currentIdOf, memberOf, peerOf, RECONNECT_GRACE_MS, stillHasId } from '../members/peers';
import { applyPrivateTalk } from '../mic/mic_mutes';
import { roomVoice } from '../mic/room_voice';
import { notifications } from '../notifications';
import type { RoomSession } from '../room_session';
import { noteTrouble } from './call_chat_lines';
import { isSameCall } from './call_identity';
import {
  endCall,
  endOnceSilent,
  notifyCallEnded,
  RING_TAG,
  resumedCall,
  silenceCaller,
} from './calls';
import { currentCall } from './current_call';

// What a call brings with it, and what ends it, without anybody asking for it.

/** Longer than a server rings, or waits for somebody to come back. */
const CONNECT_TIMEOUT_MS = 70_000;

/** Longer than a server needs to name the call, and a phone to notice that the other one is silent. */
const RESUME_TIMEOUT_MS = 8000;

/** A link that was only interrupted is back by itself by then. */
const LINK_RECOVERY_MS = 4000;

/**
 * The user is back in the room, maybe in a page that was loaded anew, and its server names the call that
 * goes on, if it still knows it.
 */
export function resumeCall(session: RoomSession): void {
  session.scope.after(RESUME_TIMEOUT_MS, () => {
    // It may have ended with the page.
    applyPrivateTalk(calledMemberId());
    const { id, caller, talksWith } = currentCall;
    // Where the user calls somebody, it may still ring.
    if ((caller ?? talksWith) && resumedCall(session).id !== id) endOnceSilent();
  });
}

/** 0 without a call. */
function calledMemberId(): number {
  const { talksWith } = currentCall;
  return talksWith ? currentIdOf(talksWith) : 0;
}

/** How long the call waits for its other side, 0 while there is no need; null without a call. */
function peerAbsenceLimit(): number | null {
  const { peer, phase } = currentCall;
  if (!peer) return null;
  if (!memberOf(peerOf(peer))) return RECONNECT_GRACE_MS;
  // A guest comes back under another id, to which no link can be built.
  return phase === 'active' || stillHasId(peer) ? 0 : LINK_RECOVERY_MS;
}

/** Everything that a call brings with it, and what ends it. */
export function followCalls(): void {
  // A call lasts as long as the stay in the room, also over a lost connection, and goes with it to another
  // page. Who was removed can still tell the other side.
  reaction(
    () => (model.room.isStaying ? model.room : null),
    () => {
      if (isElsewhere(model.room.joinState)) currentCall.putDown();
      else void endCall();
    },
  );

  reaction(
    () => {
      const { identity, isMicMuted, isSoundMuted, isCameraOff } = currentCall;
      return identity && { ...identity, isOver: false, isMicMuted, isSoundMuted, isCameraOff };
    },
    (choices) => {
      const { room } = model;
      const isOver = isSameCall(currentCall.last, room.callChoices);
      room.callChoices = choices || (room.callChoices && { ...room.callChoices, isOver });
    },
  );

  // What is said in a call is not for the room.
  reaction(calledMemberId, (peerNameId) => applyPrivateTalk(peerNameId));

  // Whoever is heard over the call isn't heard a second time over the room.
  reaction(
    () => (currentCall.isPeerHeard ? calledMemberId() : 0),
    (peerNameId) => {
      model.room.heardInCall = peerNameId;
      roomVoice().applyRoom();
    },
  );

  reaction(
    () => currentCall.caller !== null && isIgnored(currentCall.caller.nickname),
    (isUnwanted) => {
      if (isUnwanted) silenceCaller();
    },
  );

  // The notification of a call goes when it no longer rings.
  reaction(
    () => currentCall.caller,
    (caller) => {
      if (!caller) void notifications.cancel(RING_TAG);
    },
  );

  let connectTimeout: Timer | null = null;

  reaction(
    // Before the server knows the call, the phone may still ask the user for the microphone.
    () => (currentCall.id ? currentCall.phase : 'idle'),
    (phase) => {
      connectTimeout?.cancel();
      if (phase === 'idle' || phase === 'active') return;
      connectTimeout = platform.clock.after(CONNECT_TIMEOUT_MS, () => {
        if (phase === 'ringing') notifyCallEnded();
        else if (currentCall.peer) noteTrouble(currentCall.peer, tr('call_no_connection'));
        void endCall();
      });
    },
  );

  // Who leaves the room leaves the call, also when their phone had no time to say so. While the two still
  // hear each other, only the connection to the server is lost.
  let absenceTimeout: Timer | null = null;

  reaction(peerAbsenceLimit, (milliseconds, before) => {
    absenceTimeout?.cancel();
    // Some are called who aren't in the room's list.
    if (!milliseconds || before === null) return;
    absenceTimeout = platform.clock.after(milliseconds, () => {
      if (currentCall.phase !== 'active') void endCall();
    });
  });
}
