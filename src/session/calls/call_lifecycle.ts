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

// Observers through which a call affects the rest of the app, and which end it automatically.

/** Longer than servers let a call ring, and longer than they wait for somebody to reconnect. */
const CONNECT_TIMEOUT_MS = 70_000;

/**
 * Enough for the server to report the call again, and for the phone to notice that the other one has
 * stopped responding.
 */
const RESUME_TIMEOUT_MS = 8000;

/** How long an interrupted link may take to recover. */
const LINK_RECOVERY_MS = 4000;

/**
 * Runs when the user is back in the room, maybe after a reload. If the server still knows the call, it
 * reports it again. If not, the call ends once the two phones lose their direct connection.
 */
export function syncCallAfterReconnect(session: RoomSession): void {
  session.scope.after(RESUME_TIMEOUT_MS, () => {
    // If a reload has ended the call, `room.calledMember` is still set.
    applyCalledMember(calledMemberId());
    const { id, caller, talkingTo } = currentCall;
    // Outgoing calls that nobody has answered are left alone: the other phone may still be ringing.
    if ((caller ?? talkingTo) && callKnownToServer(session).id !== id) endOnceDisconnected();
  });
}

/** Returns 0 if the user isn't talking to anybody. */
function calledMemberId(): number {
  const { talkingTo } = currentCall;
  return talkingTo ? currentIdOf(talkingTo) : 0;
}

/**
 * How long to wait for the other person to return, in milliseconds. 0 if there is nothing to wait for,
 * null if there is no call.
 */
function peerAbsenceLimit(): number | null {
  const { peer, phase } = currentCall;
  if (!peer) return null;
  if (!memberOf(peerOf(peer))) return RECONNECT_GRACE_MS;
  // Guests reconnect with a new id, so a lost link to them can't be re-established.
  return phase === 'active' || stillHasId(peer) ? 0 : LINK_RECOVERY_MS;
}

export function followCalls(): void {
  // A call lasts as long as the stay in the room: it survives lost connections, and moves to another
  // page with the stay. A user who is removed from the room can still tell the other phone that the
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

  // Mutes the other person's voice in the room while it arrives over the call, or it would be heard twice.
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
    // The timeout starts once the call has an id: until then the phone may still be asking for
    // permission to use the microphone.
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

  // Ends the call if the other person has left the room, even if their phone had no time to end it. As
  // long as the two phones are connected, that person has lost only the connection to the server.
  let absenceTimeout: Timer | null = null;

  reaction(peerAbsenceLimit, (milliseconds, before) => {
    absenceTimeout?.cancel();
    // People who were missing from the member list when the call began don't count as absent: some can
    // be called anyway.
    if (!milliseconds || before === null) return;
    absenceTimeout = platform.clock.after(milliseconds, () => {
      if (currentCall.phase !== 'active') void endCall();
    });
  });
}
