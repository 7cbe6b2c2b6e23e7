import { reaction } from 'mobx';
import { tr } from '../../i18n/translations';
import { isElsewhere } from '../../model/join_state';
import { model } from '../../model/model';
import type { Timer } from '../../platform/clock';
import { platform } from '../../platform/platform';
import { isIgnored } from '../members/ignoring';
import { currentIdOf, memberOf, peerOf, RECONNECT_GRACE_MS, stillHasId } from '../members/peers';
import { applyCalledMember } from '../mic/mic_mutes';
import { roomVoice } from '../mic/room_voice';
import { notifications } from '../notifications';
import type { RoomSession } from '../room_session';
import { reportCallProblem } from './call_chat_lines';
import { isSameCall } from './call_identity';
import {
  callKnownToServer,
  endCall,
  endOnceDisconnected,
  RING_TAG,
  showCallEnded,
  silenceCaller,
} from './calls';
import { currentCall } from './current_call';

// The effects of a call on the rest of the app, and the events that end it automatically.

/** Longer than a server lets a call ring, or waits for somebody to reconnect. */
const CONNECT_TIMEOUT_MS = 70_000;

/** Longer than a server needs to report the call again, and a phone to notice that the other one is silent. */
const RESUME_TIMEOUT_MS = 8000;

/** How long a link that was only interrupted may take to recover. */
const LINK_RECOVERY_MS = 4000;

/**
 * Runs when the user is back in the room, maybe after a reload. A server that still knows the call
 * reports it again; otherwise the call lasts only while the two phones are connected.
 */
export function resumeCall(session: RoomSession): void {
  session.scope.after(RESUME_TIMEOUT_MS, () => {
    // If the call has ended with the page, `room.calledMember` is still set.
    applyCalledMember(calledMemberId());
    const { id, caller, talkingTo } = currentCall;
    // If the user is the caller, the other phone may still be ringing.
    if ((caller ?? talkingTo) && callKnownToServer(session).id !== id) endOnceDisconnected();
  });
}

/** Returns 0 without a call. */
function calledMemberId(): number {
  const { talkingTo } = currentCall;
  return talkingTo ? currentIdOf(talkingTo) : 0;
}

/**
 * How many milliseconds the call waits for its other side to return: 0 if there is no need to, null
 * without a call.
 */
function peerAbsenceLimit(): number | null {
  const { peer, phase } = currentCall;
  if (!peer) return null;
  if (!memberOf(peerOf(peer))) return RECONNECT_GRACE_MS;
  // A guest returns with a new id, to which no link can be built.
  return phase === 'active' || stillHasId(peer) ? 0 : LINK_RECOVERY_MS;
}

export function followCalls(): void {
  // A call lasts as long as the stay in the room, even over a lost connection, and moves to another
  // page together with it. A user who was removed from the room can still tell the other side that the
  // call has ended.
  reaction(
    () => (model.room.isStaying ? model.room : null),
    () => {
      if (isElsewhere(model.room.joinState)) currentCall.release();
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
      const isOver = isSameCall(currentCall.lastCall, room.callChoices);
      room.callChoices = choices || (room.callChoices && { ...room.callChoices, isOver });
    },
  );

  // The room must not hear what is said in a call.
  reaction(calledMemberId, (peerNameId) => applyCalledMember(peerNameId));

  // A member who is heard over the call must not be heard over the room as well.
  reaction(
    () => (currentCall.isPeerHeard ? calledMemberId() : 0),
    (peerNameId) => {
      model.room.heardInCall = peerNameId;
      roomVoice().updateParticipants();
    },
  );

  reaction(
    () => currentCall.caller !== null && isIgnored(currentCall.caller.nickname),
    (isUnwanted) => {
      if (isUnwanted) silenceCaller();
    },
  );

  // Removes the notification when the call stops ringing.
  reaction(
    () => currentCall.caller,
    (caller) => {
      if (!caller) void notifications.cancel(RING_TAG);
    },
  );

  let connectTimeout: Timer | null = null;

  reaction(
    // As long as the server doesn't know the call, the phone may still be asking the user for the microphone.
    () => (currentCall.id ? currentCall.phase : 'idle'),
    (phase) => {
      connectTimeout?.cancel();
      if (phase === 'idle' || phase === 'active') return;
      connectTimeout = platform.clock.after(CONNECT_TIMEOUT_MS, () => {
        if (phase === 'ringing') showCallEnded();
        else if (currentCall.peer) reportCallProblem(currentCall.peer, tr('call_no_connection'));
        void endCall();
      });
    },
  );

  // Whoever leaves the room leaves the call, even if their phone had no time to say so. If the two
  // phones are still connected, the other user has lost only the connection to the server.
  let absenceTimeout: Timer | null = null;

  reaction(peerAbsenceLimit, (milliseconds, before) => {
    absenceTimeout?.cancel();
    // Some people can be called although they aren't in the room's member list.
    if (!milliseconds || before === null) return;
    absenceTimeout = platform.clock.after(milliseconds, () => {
      if (currentCall.phase !== 'active') void endCall();
    });
  });
}
