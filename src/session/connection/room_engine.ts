import { tr } from '../../i18n/translations';
import { type AtDoor, doorOf, INSIDE, type Inside, wasInside } from '../../model/join_state';
import { model } from '../../model/model';
import { isRegistered } from '../../model/name_ids';
import { sleep } from '../../platform/clock';
import { NetworkFailure } from '../../platform/network';
import { platform } from '../../platform/platform';
import type { Envelope } from '../../remote/envelope';
import { describeError, isRefusal, RequestTimeout, ServerRefusal } from '../../remote/failures';
import type { Outcome } from '../../remote/outcome';
import { refusalCode } from '../../remote/refusal';
import { serverConfig } from '../../remote/server_config';
import { Transport } from '../../remote/transport';
import { toLatinDigits } from '../../text/digits';
import { isJsonObject, textOf } from '../../text/lenient_json';
import { sendWaitingMessages } from '../chat/outbox';
import { pullPrivateMessages } from '../chat/private_messages';
import { CONFIRMING_EVENT } from '../event_confirmations';
import { resetTemporaryMarks } from '../members/member_list';
import { clearMicLists } from '../mic/mic_state';
import { roomVoice } from '../mic/room_voice';
import { includesOwnMember } from '../own_member';
import { resendOwnState } from '../own_state';
import { refreshPresence, schedulePresenceRefresh } from '../presence';
import { waitAtDoor } from '../room/own_door_request';
import { recentRemovalByName, removalForCode, removeOwnMember } from '../room/removal';
import { connectedSession, currentSession, RoomSession, replaceSession } from '../room_session';
import { clientIdentity } from './client_identity';
import { dispatch } from './dispatcher';
import { confirmJoin, joinConfirmations } from './join_confirmation';
import { entryFailureText, isPermanentRefusal, joinRefusalCode } from './join_refusals';
import {
  isProofMissing,
  missingProof,
  missingProofText,
  requestNameProof,
  unprovenReturns,
} from './name_proof';
import type { EntryResult, Refusal } from './room_stay';
import { showAvailableUpdate, showRequiredUpdate } from './update_prompts';

const PROBE_TIMEOUT_MS = 4000;
const MEMBERSHIP_TIMEOUT_MS = 7000;
/** The delays before each check whether a join that got no reply has succeeded after all. */
const MEMBERSHIP_CHECK_DELAYS_MS = [450, 900, 900, 900];

/** The latest attempt to connect. Older attempts are ignored when they finish. */
let newestAttempt: object | null = null;

/** Replaces the current session with one for the new connection. */
function attach(transport: Transport): RoomSession {
  const session = new RoomSession(transport);
  replaceSession(session);
  // Guests get a new id with each connection. Some servers send it only in the member list.
  const registeredId = isRegistered(model.ownNameId) ? model.ownNameId : 0;
  model.ownNameId = Math.max(transport.nameId ?? 0, 0) || registeredId;
  clearMicLists();
  resetTemporaryMarks();
  roomVoice().setOutputMuted(model.room.soundMuted);
  const stopListening = transport.messages.listen({
    onMessage: (envelope) => dispatch(envelope, session),
    onLost: () => {
      const removal = recentRemovalByName(session);
      if (removal && model.room.joinState.kind === 'inside') removeOwnMember(removal, session);
      roomEngine.onConnectionLost?.();
    },
  });
  session.scope.addCleanup(stopListening);
  return session;
}

async function endSession(): Promise<void> {
  const session = currentSession();
  replaceSession(null);
  session?.scope.end();
  await session?.transport.close();
}

/** Tries the password as typed and with Latin digits, since it may have been set on a different keyboard. */
async function requestJoin(session: RoomSession, roomNo: string): Promise<Envelope> {
  const { namePassword, room } = model;
  const joinWith = (password: string) =>
    joinConfirmations.replyOrEvent(
      roomNo,
      session.transport.roomJoin({ roomNo, namePassword, roomPassword: password }),
    );
  const latinPassword = toLatinDigits(room.password);
  const isClosed = model.directory.roomByNumber(roomNo)?.lock === 'closed';
  // An open room accepts the first attempt, and derives the user's rank from the password sent with it.
  const [first, second] = isClosed
    ? [latinPassword, room.password]
    : [room.password, latinPassword];
  const reply = await joinWith(first);
  const isLocked = joinRefusalCode(reply) === 'ROOM_LOCKED';
  return isLocked && second !== first ? joinWith(second) : reply;
}

/** Enters the room, or waits at its door. Throws if the server allows neither. */
async function enter(session: RoomSession, roomNumber: string): Promise<EntryResult> {
  try {
    const reply = await requestJoin(session, roomNumber);
    if (!session.isCurrent) return SUPERSEDED;
    const op = isRefusal(reply) ? 'ERR' : reply.op;
    if (op === 'ROOM_GATE_WAIT') return waitAtDoor(reply.data ?? {});
    if (op !== 'ROOM_STATE' && op !== CONFIRMING_EVENT) throw new ServerRefusal('ROOM_JOIN', reply);
  } catch (error) {
    if (!(error instanceof RequestTimeout) || !(await hasJoinedDespiteTimeout(session, roomNumber)))
      throw error;
  }
  confirmJoin(session, roomNumber);
  return INSIDE;
}

/** On a bad network, the reply to a join can be lost although the server has let the user in. */
async function hasJoinedDespiteTimeout(session: RoomSession, roomNumber: string): Promise<boolean> {
  for (const pause of MEMBERSHIP_CHECK_DELAYS_MS) {
    if (session.joinedRoomNumber === roomNumber) return true;
    await sleep(platform.clock, pause);
    if (connectedSession() !== session) return false;
    if (await isListed(session, roomNumber, PROBE_TIMEOUT_MS)) return true;
  }
  return session.joinedRoomNumber === roomNumber;
}

/** Whether the server lists the user as a member of the room. */
async function isListed(
  session: RoomSession,
  roomNumber: string,
  timeoutMs: number,
): Promise<boolean> {
  try {
    const reply = await session.transport.presenceGet(roomNumber, timeoutMs);
    return (
      !isRefusal(reply) && reply.op === 'PRESENCE_STATE' && includesOwnMember(reply.data ?? {})
    );
  } catch {
    return false;
  }
}

function isInRoom(roomNumber: string): boolean {
  return roomNumber !== '' && connectedSession()?.joinedRoomNumber === roomNumber;
}

function refusalOf(failure: unknown, message: string, proof: Outcome): Refusal {
  if (failure instanceof ServerRefusal) {
    const code = joinRefusalCode(failure.reply);
    return {
      kind: 'refused',
      cause: isPermanentRefusal(code) ? 'permanent' : 'temporary',
      message,
      missing: missingProof(failure, proof),
    };
  }
  const isUnreachable = failure instanceof NetworkFailure && failure.kind === 'unreachable';
  return { kind: 'refused', cause: isUnreachable ? 'unreachable' : 'unknown', message };
}

/** Applies a kick or ban that happened while the connection was lost, with the same effect as any other. */
function applyRemoval(failure: unknown, message: string, session: RoomSession): void {
  if (!(failure instanceof ServerRefusal) || !wasInside(model.room.joinState)) return;
  const removal = removalForCode(joinRefusalCode(failure.reply));
  if (removal) removeOwnMember(removal, session, message);
}

/** The result of an attempt that was canceled or replaced by a newer one. Nothing waits for this result. */
const SUPERSEDED: Refusal = { kind: 'refused', cause: 'unknown', message: '' };

/** The app's only live room session. It never connects on its own, and none of its methods rejects. */
export const roomEngine = {
  /** Called when the connection of the current session is lost. */
  onConnectionLost: null as (() => void) | null,

  get isConnected(): boolean {
    return connectedSession() !== null;
  },

  /** Whether the user is in the room or at its door over the open connection; undefined if neither. */
  joinStateIn(roomNumber: string): Inside | AtDoor | undefined {
    if (isInRoom(roomNumber.trim())) return INSIDE;
    return connectedSession() ? doorOf(model.room.joinState) : undefined;
  },

  /**
   * Marks the connection as possibly lost. Until it is known to work, only messages that can safely arrive
   * late are sent.
   */
  markPossiblyLost(): void {
    const session = currentSession();
    if (session) session.isPossiblyLost = true;
  },

  /** Checks whether the server still replies, and drops the connection if it doesn't. */
  async probeConnection(): Promise<boolean> {
    const session = connectedSession();
    if (!(await session?.transport.probeConnection(PROBE_TIMEOUT_MS))) return false;
    resendOwnState();
    if (session?.isPossiblyLost) {
      session.isPossiblyLost = false;
      sendWaitingMessages();
    }
    return true;
  },

  /** Connects and enters the room. The user may have to wait at its door until a moderator decides. */
  async enterRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryResult> {
    const visitor = { nameId, nickname: nickname.trim(), roomNumber: roomNumber.trim() };
    if (!visitor.roomNumber || (nameId === 0 && !visitor.nickname)) {
      return { kind: 'refused', cause: 'permanent', message: tr('room_name_or_number_empty') };
    }
    if (isInRoom(visitor.roomNumber)) {
      schedulePresenceRefresh(visitor.roomNumber);
      return INSIDE;
    }
    const attempt = {};
    newestAttempt = attempt;
    const isNewest = () => newestAttempt === attempt;
    await endSession();
    // Not awaited, so that it runs in parallel with the token request: on a dead connection both may time out.
    void serverConfig.ensureConfig();
    const proof = await requestNameProof(nameId);
    let session: RoomSession | null = null;
    try {
      const nameToken = proof.status === 'done' ? textOf(proof.reply.token) : '';
      const transport = await Transport.connectAs(clientIdentity(), { ...visitor, nameToken });
      if (!isNewest()) {
        void transport.close();
        return SUPERSEDED;
      }
      session = attach(transport);
      const update = transport.authData?.update;
      if (isJsonObject(update) && update.available === true) {
        const userDecision = showAvailableUpdate(update);
        // A returning user must get back into the room even if they aren't looking at the phone.
        if (model.room.joinState.kind !== 'cut off') await userDecision;
      }
      const result = await enter(session, visitor.roomNumber);
      return isNewest() ? result : SUPERSEDED;
    } catch (error) {
      const message = isProofMissing(error)
        ? await missingProofText(proof)
        : entryFailureText(error);
      if (!isNewest()) return SUPERSEDED;
      console.debug(`[Kestro V2] tryConnectCurrentRoom failed: ${describeError(error)}`);
      if (session?.isCurrent) {
        applyRemoval(error, message, session);
        await endSession();
      }
      const failure = Transport.lastAuthFailure;
      if (refusalCode(failure) === 'UPDATE_REQUIRED') await showRequiredUpdate(failure);
      if (isProofMissing(error) && model.room.joinState.kind === 'cut off')
        unprovenReturns.emit(proof);
      return refusalOf(error, message, proof);
    }
  },

  /** Makes sure that the user is in the room or at its door, over a new connection if necessary. */
  async returnToRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryResult> {
    const trimmedNumber = roomNumber.trim();
    const session = connectedSession();
    const joinState = roomEngine.joinStateIn(trimmedNumber);
    if (joinState?.kind === 'at the door') return joinState;
    if (session && !joinState && trimmedNumber) {
      const isInside = await isListed(session, trimmedNumber, MEMBERSHIP_TIMEOUT_MS);
      // The session was closed in the meantime: the user has left or is entering again.
      if (!session.isCurrent) return SUPERSEDED;
      if (isInside) {
        confirmJoin(session, trimmedNumber);
        return INSIDE;
      }
    }
    return roomEngine.enterRoom(nameId, nickname, roomNumber);
  },

  /** Tells the server that the user is leaving. Resolves with true if the server replied. */
  async leaveRoom(roomNumber: string): Promise<boolean> {
    const session = connectedSession();
    if (!session) return false;
    return session.transport.roomLeave(roomNumber).then(
      () => true,
      () => false,
    );
  },

  /** Ends the session and any attempt to start one. */
  async close(): Promise<void> {
    newestAttempt = null;
    await endSession();
  },

  refreshPresence,
  pullPrivateMessages,
};
