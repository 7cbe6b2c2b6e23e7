import { tr } from '../../i18n/translations';
import { type AtDoor, doorOf, INSIDE, type Inside, wasInside } from '../../model/join_state';
import { model } from '../../model/model';
import { isRegistered } from '../../model/people';
import { sleep } from '../../platform/clock';
import { NetworkFailure } from '../../platform/network';
import { platform } from '../../platform/platform';
import type { Envelope } from '../../remote/envelope';
import { describeError, isRefusal, RequestTimeout, ServerRefusal } from '../../remote/failures';
import { refusalCode } from '../../remote/refusal';
import { serverConfig } from '../../remote/server_config';
import { Transport } from '../../remote/transport';
import { withLatinDigits } from '../../text/digits';
import { isJsonObject, textOf } from '../../text/lenient_json';
import { sendWaitingMessages } from '../chat/outbox';
import { pullPrivateMessages } from '../chat/private_messages';
import { CONFIRMING_EVENT } from '../event_confirmations';
import { forgetMarks } from '../members/member_list';
import { forgetMicReports } from '../mic/mic_state';
import { roomVoice } from '../mic/room_voice';
import { listsUser } from '../own_member';
import { resendOwnState } from '../own_state';
import { refreshPresence, schedulePresenceRefresh } from '../presence';
import { holdAtDoor } from '../room/at_door';
import { removalBy, removalByName, removeOwnMember } from '../room/removal';
import { connectedSession, currentSession, RoomSession, replaceSession } from '../room_session';
import { clientIdentity } from './client_identity';
import { dispatch } from './dispatcher';
import { confirmJoin, entries } from './join_confirmation';
import { entryFailureText, isLasting, joinRefusalCode } from './join_refusals';
import { isProofMissing, missingProofText, proofOf } from './name_proof';
import type { EntryResult, Refusal } from './room_stay';
import { showAvailableUpdate, showRequiredUpdate } from './update_prompts';

const PROBE_TIMEOUT_MS = 4000;
const MEMBERSHIP_TIMEOUT_MS = 7000;
/** Pauses before each question whether an unanswered entry has worked after all. */
const MEMBERSHIP_CHECK_DELAYS_MS = [450, 900, 900, 900];

/** The newest attempt to connect: every older one ends without a trace. */
let newestAttempt: object | null = null;

/** Puts a new connection into the place of whatever was there. */
function attach(transport: Transport): RoomSession {
  const session = new RoomSession(transport);
  replaceSession(session);
  // A guest's holds for one connection. Some servers tell the next one only among the members.
  const registeredId = isRegistered(model.ownNameId) ? model.ownNameId : 0;
  model.ownNameId = Math.max(transport.nameId ?? 0, 0) || registeredId;
  forgetMicReports();
  forgetMarks();
  roomVoice().setOutputMuted(model.room.soundMuted);
  const stopListening = transport.messages.listen({
    onMessage: (envelope) => dispatch(envelope, session),
    onLost: () => {
      const removal = removalByName(session);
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

/** Whoever set the room's password may have written its digits on another keyboard than the user. */
async function requestJoin(session: RoomSession, roomNo: string): Promise<Envelope> {
  const { namePassword, room } = model;
  const joinWith = (password: string) =>
    entries.replyOrEvent(
      roomNo,
      session.transport.roomJoin({ roomNo, namePassword, roomPassword: password }),
    );
  const latinPassword = withLatinDigits(room.password);
  const isClosed = model.directory.roomByNumber(roomNo)?.lock === 'closed';
  // In an open room the first answer already decides the rank.
  const [first, second] = isClosed
    ? [latinPassword, room.password]
    : [room.password, latinPassword];
  const reply = await joinWith(first);
  const isLocked = joinRefusalCode(reply) === 'ROOM_LOCKED';
  return isLocked && second !== first ? joinWith(second) : reply;
}

/** Enters the room, or comes to its door. Throws what the user should read when neither worked. */
async function enter(session: RoomSession, roomNumber: string): Promise<EntryResult> {
  try {
    const reply = await requestJoin(session, roomNumber);
    if (!session.isCurrent) return SUPERSEDED;
    const op = isRefusal(reply) ? 'ERR' : reply.op;
    if (op === 'ROOM_GATE_WAIT') return holdAtDoor(reply.data ?? {});
    if (op !== 'ROOM_STATE' && op !== CONFIRMING_EVENT) throw new ServerRefusal('ROOM_JOIN', reply);
  } catch (error) {
    if (!(error instanceof RequestTimeout) || !(await hasJoinedDespiteTimeout(session, roomNumber)))
      throw error;
  }
  confirmJoin(session, roomNumber);
  return INSIDE;
}

/** On a bad network the answer to an entry can be lost, and the user be in the room nevertheless. */
async function hasJoinedDespiteTimeout(session: RoomSession, roomNumber: string): Promise<boolean> {
  for (const pause of MEMBERSHIP_CHECK_DELAYS_MS) {
    if (session.joinedRoomNumber === roomNumber) return true;
    await sleep(platform.clock, pause);
    if (connectedSession() !== session) return false;
    if (await isListed(session, roomNumber, PROBE_TIMEOUT_MS)) return true;
  }
  return session.joinedRoomNumber === roomNumber;
}

/** Whether the server has the user in the room. */
async function isListed(
  session: RoomSession,
  roomNumber: string,
  timeoutMs: number,
): Promise<boolean> {
  try {
    const reply = await session.transport.presenceGet(roomNumber, timeoutMs);
    return !isRefusal(reply) && reply.op === 'PRESENCE_STATE' && listsUser(reply.data ?? {});
  } catch {
    return false;
  }
}

function isInRoom(roomNumber: string): boolean {
  return roomNumber !== '' && connectedSession()?.joinedRoomNumber === roomNumber;
}

function refusalOf(failure: unknown, message: string): Refusal {
  if (failure instanceof ServerRefusal) {
    const code = joinRefusalCode(failure.reply);
    return {
      kind: 'refused',
      cause: isLasting(code) ? 'permanent' : 'temporary',
      message,
      needsNamePassword: code === 'NAME_PASSWORD_REQUIRED' && !isProofMissing(failure),
    };
  }
  const isUnreachable = failure instanceof NetworkFailure && failure.kind === 'unreachable';
  return { kind: 'refused', cause: isUnreachable ? 'unreachable' : 'unknown', message };
}

/** Who was removed while the connection was away hears of it like anybody else. */
function applyRemoval(failure: unknown, message: string, session: RoomSession): void {
  if (!(failure instanceof ServerRefusal) || !wasInside(model.room.joinState)) return;
  const removal = removalBy(joinRefusalCode(failure.reply));
  if (removal) removeOwnMember(removal, session, message);
}

/** There is a newer attempt, or the user has left: nobody waits for this one. */
const SUPERSEDED: Refusal = { kind: 'refused', cause: 'unknown', message: '' };

/** The one live room session of the app. It never connects by itself, and nothing here rejects. */
export const roomEngine = {
  /** Called when the connection of the current session is lost. */
  onConnectionLost: null as (() => void) | null,

  get isConnected(): boolean {
    return connectedSession() !== null;
  },

  /** Where the open connection has the user, undefined when it is gone or they are outside. */
  joinStateIn(roomNumber: string): Inside | AtDoor | undefined {
    if (isInRoom(roomNumber.trim())) return INSIDE;
    return connectedSession() ? doorOf(model.room.joinState) : undefined;
  },

  /** Until the connection has shown that it is still there, nobody is asked for anything over it. */
  cutOff(): void {
    const session = currentSession();
    if (session) session.isCutOff = true;
  },

  /** Whether the server still answers; otherwise the connection is lost with this call. */
  async probeConnection(): Promise<boolean> {
    const session = connectedSession();
    if (!(await session?.transport.probeConnection(PROBE_TIMEOUT_MS))) return false;
    resendOwnState();
    if (session?.isCutOff) {
      session.isCutOff = false;
      sendWaitingMessages();
    }
    return true;
  },

  /** Connects and enters the room. Its door may hold the entry until a moderator decides. */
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
    // Where a line has died, each answer may be waited for in vain.
    void serverConfig.ensureConfig();
    const proof = await proofOf(nameId);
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
        // Who comes back to a room doesn't stay outside until they look at the phone.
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
      return refusalOf(error, message);
    }
  },

  /** Makes sure that the user is in the room or at its door, over a new connection if need be. */
  async returnToRoom(nameId: number, nickname: string, roomNumber: string): Promise<EntryResult> {
    const trimmedNumber = roomNumber.trim();
    const session = connectedSession();
    const joinState = roomEngine.joinStateIn(trimmedNumber);
    if (joinState?.kind === 'at the door') return joinState;
    if (session && !joinState && trimmedNumber) {
      const isInside = await isListed(session, trimmedNumber, MEMBERSHIP_TIMEOUT_MS);
      // Whoever closed it meanwhile has left, or enters anew.
      if (!session.isCurrent) return SUPERSEDED;
      if (isInside) {
        confirmJoin(session, trimmedNumber);
        return INSIDE;
      }
    }
    return roomEngine.enterRoom(nameId, nickname, roomNumber);
  },

  /** Tells the server that the user leaves; true once it has answered anything. */
  async leaveRoom(roomNumber: string): Promise<boolean> {
    const session = connectedSession();
    if (!session) return false;
    return session.transport.roomLeave(roomNumber).then(
      () => true,
      () => false,
    );
  },

  /** Ends the session and every attempt to begin one. */
  async close(): Promise<void> {
    newestAttempt = null;
    await endSession();
  },

  refreshPresence,
  pullPrivateMessages,
};
