import { model } from '../model/model';
import { sleep } from '../platform/clock';
import { platform } from '../platform/platform';
import { describeError, RequestTimeout, StateFailure } from '../remote/failures';
import { KestroV2Transport } from '../remote/kestro_v2_transport';
import { integerOf, isMap, listOf, mapOf, textOf } from '../text/lenient';
import { confirmJoin } from './arrival';
import { clientIdentity } from './client_identity';
import { dispatch } from './dispatcher';
import { entryFailureText, joinRefusalCode, joinRefusalText } from './join_refusals';
import { AndroidRoomKeepAliveService } from './keep_alive';
import { forgetMarks } from './member_list';
import { forgetMicReports } from './mic_state';
import { syncPersonalRealtimeState } from './personal_state';
import { schedulePresenceRefresh } from './presence';
import { removeSelf } from './removal';
import { isRefusal } from './requests';
import { connectedSession, currentSession, RoomSession, replaceSession } from './room_session';
import { roomVoice } from './room_voice';
import { showAvailableUpdate, showRequiredUpdate } from './update_prompts';

const PROBE_TIMEOUT_MS = 4000;
const STILL_INSIDE_TIMEOUT_MS = 7000;
/** Pauses before each question whether an unanswered entry has worked after all. */
const RECOVERY_PAUSES_MS = [450, 900, 900, 900];

/** Who enters which room. */
interface Entry {
  readonly idcolor: string;
  readonly nickname: string;
  readonly roomNo: string;
}

/** The newest attempt to connect: every older one ends without a trace. */
let newestAttempt: object | null = null;

/** Puts a new connection into the place of whatever was there. */
function attach(transport: KestroV2Transport): RoomSession {
  const session = new RoomSession(transport);
  replaceSession(session);
  forgetMicReports();
  forgetMarks();
  void AndroidRoomKeepAliveService.clearMediaState();
  void roomVoice().setInputMuted(model.room.localMicSelfMuted);
  void roomVoice().setOutputMuted(model.room.RoomSoundMuted);
  const stopListening = transport.messages.listen({
    onMessage: (envelope) => dispatch(envelope, session),
    onLost: () => lifecycle.onTransportError?.(),
  });
  session.scope.own(stopListening);
  return session;
}

async function endSession(): Promise<void> {
  const session = currentSession();
  replaceSession(null);
  session?.scope.end();
  await session?.transport.close();
}

/** Enters the room, or comes to its door. Throws what the user should read when neither worked. */
async function enter(session: RoomSession, entry: Entry): Promise<void> {
  const { roomNo } = entry;
  try {
    const reply = await session.transport.joinRoom({
      roomNo,
      namePassword: model.PassName,
      roomPassword: model.PassRoom,
    });
    if (!session.isCurrent) return;
    if (!isRefusal(reply) && reply.op === 'ROOM_GATE_WAIT') {
      model.room.entry = 'waiting';
      return;
    }
    if (isRefusal(reply) || reply.op !== 'ROOM_STATE') {
      // Who was banned while the connection was away has been removed like anybody else.
      const isBanned = joinRefusalCode(reply) === 'BANNED';
      if (isBanned && model.room.entry === 'joined') removeSelf('banned', session);
      throw new StateFailure(joinRefusalText(reply));
    }
  } catch (error) {
    if (!(error instanceof RequestTimeout) || !(await isInsideAfterAll(session, entry)))
      throw error;
  }
  confirmJoin(session, roomNo);
}

/** On a bad network the answer to an entry can be lost, and the user be in the room nevertheless. */
async function isInsideAfterAll(session: RoomSession, entry: Entry): Promise<boolean> {
  for (const pause of RECOVERY_PAUSES_MS) {
    if (session.joinedRoomNo === entry.roomNo) return true;
    await sleep(platform.clock, pause);
    if (connectedSession() !== session) return false;
    if (await isListed(session, entry, PROBE_TIMEOUT_MS)) return true;
  }
  return session.joinedRoomNo === entry.roomNo;
}

/** Whether the server has the user in the room. */
async function isListed(session: RoomSession, entry: Entry, timeoutMs: number): Promise<boolean> {
  const { transport } = session;
  const own = transport.nameId || integerOf(entry.idcolor);
  const ownNickname = entry.nickname.toLowerCase();
  try {
    const reply = await transport.presenceGet(entry.roomNo, timeoutMs);
    if (isRefusal(reply) || reply.op !== 'PRESENCE_STATE') return false;
    return listOf(reply.data?.members)
      .map(mapOf)
      .some(({ nameId, nickname, name }) =>
        own > 0
          ? integerOf(nameId) === own
          : ownNickname !== '' && textOf(nickname ?? name).toLowerCase() === ownNickname,
      );
  } catch {
    return false;
  }
}

/** The one live room session of the app. It never connects by itself, and nothing here rejects. */
export const lifecycle = {
  /** Why the last connection or entry failed, in words for the user. */
  lastJoinError: '',

  /** Called when the connection of the current session is lost. */
  onTransportError: null as (() => void) | null,

  get isConnected(): boolean {
    return connectedSession() !== null;
  },

  isJoinedToRoom(roomNo: string): boolean {
    const room = roomNo.trim();
    return room !== '' && connectedSession()?.joinedRoomNo === room;
  },

  /** Whether the server still answers; otherwise the connection is lost with this call. */
  async probeConnection(): Promise<boolean> {
    return (await connectedSession()?.transport.probeConnection(PROBE_TIMEOUT_MS)) ?? false;
  },

  /**
   * Connects and enters the room. True also when its door holds the entry until a moderator decides:
   * then the room's `entry` is "waiting".
   */
  async tryConnectCurrentRoom(nameId: string, nickname: string, roomNo: string): Promise<boolean> {
    const entry = { idcolor: nameId.trim(), nickname: nickname.trim(), roomNo: roomNo.trim() };
    lifecycle.lastJoinError = '';
    if (!entry.roomNo || (['', '0'].includes(entry.idcolor) && !entry.nickname)) {
      lifecycle.lastJoinError = 'Missing room number or nickname';
      return false;
    }
    if (lifecycle.isJoinedToRoom(entry.roomNo)) {
      schedulePresenceRefresh(entry.roomNo);
      return true;
    }
    const attempt = {};
    newestAttempt = attempt;
    const isNewest = () => newestAttempt === attempt;
    await endSession();
    let session: RoomSession | null = null;
    try {
      const transport = await KestroV2Transport.connectWithRoomIdentity(clientIdentity(), entry);
      if (!isNewest()) {
        void transport.close();
        return false;
      }
      session = attach(transport);
      const update = transport.authData?.update;
      if (isMap(update) && update.available === true) {
        const decided = showAvailableUpdate(update);
        // Who comes back to a room doesn't stay outside until they look at the phone.
        if (model.room.entry !== 'joined') await decided;
      }
      await enter(session, entry);
      if (!isNewest()) return false;
      if ((transport.nameId ?? 0) > 0) model.MyNameId = String(transport.nameId);
      return true;
    } catch (error) {
      if (!isNewest()) return false;
      lifecycle.lastJoinError = entryFailureText(error);
      console.debug(`[Kestro V2] tryConnectCurrentRoom failed: ${describeError(error)}`);
      if (session?.isCurrent) await endSession();
      const failure = KestroV2Transport.lastAuthFailure;
      if (textOf(failure.code).toUpperCase() === 'UPDATE_REQUIRED')
        await showRequiredUpdate(failure);
      return false;
    }
  },

  /** Makes sure that the user is in the room or at its door, over a new connection if need be. */
  async ensureCurrentRoomConnected(
    nameId: string,
    nickname: string,
    roomNo: string,
  ): Promise<boolean> {
    const entry = { idcolor: nameId.trim(), nickname: nickname.trim(), roomNo: roomNo.trim() };
    const session = connectedSession();
    if (lifecycle.isJoinedToRoom(entry.roomNo)) {
      schedulePresenceRefresh(entry.roomNo);
      void syncPersonalRealtimeState();
      return true;
    }
    if (session && model.room.entry === 'waiting') return true;
    if (session && entry.roomNo) {
      const isInside = await isListed(session, entry, STILL_INSIDE_TIMEOUT_MS);
      // Whoever closed it meanwhile has left, or enters anew.
      if (!session.isCurrent) return false;
      if (isInside) {
        confirmJoin(session, entry.roomNo);
        return true;
      }
    }
    return lifecycle.tryConnectCurrentRoom(nameId, nickname, roomNo);
  },

  /** Tells the server that the user leaves; true once it has answered anything. */
  async leaveRoom(roomNo: string): Promise<boolean> {
    const session = connectedSession();
    if (!session) return false;
    return session.transport.leaveRoom(roomNo).then(
      () => true,
      () => false,
    );
  },

  /** Ends the session and every attempt to begin one. */
  async close(): Promise<void> {
    newestAttempt = null;
    await endSession();
  },
};
