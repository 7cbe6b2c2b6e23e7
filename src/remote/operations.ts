import type { MessageNumber } from '../model/lines';
import { type JsonObject, pickText, textOf, truthOf } from '../text/lenient_json';
import type { Connection } from './connection';
import { Envelope } from './envelope';
import { isRefusal } from './failures';
import type { PeerSignal } from './peer_signal';
import { hasReason } from './refusal';

/** Whether an answer that is no refusal by its name says yes. */
type IsDone = (answer: JsonObject) => boolean;

interface Request {
  readonly op: string;
  readonly data?: JsonObject;
  readonly timeoutMs?: number;
  /** Each says so for itself: with `ok: false` servers mean "no", "not yet", or nothing at all. */
  readonly isDone: IsDone;
}

/** For questions, and for what the server only has to hear. */
const isAnswer: IsDone = () => true;
/** For what is done or not. */
export const isNotDenied: IsDone = ({ ok }) => textOf(ok).toLowerCase() !== 'false';
const hasId: IsDone = (answer) => pickText(answer, 'id', 'requestId', 'inviteId', 'callId') !== '';
/** What has an id there was taken, whatever is still to come. */
const isTaken: IsDone = (answer) => isNotDenied(answer) || hasId(answer);

const PLACES_AT_MIC = ['ON_MIC', 'QUEUED'];
/** Whoever is to wait isn't turned away: a no has a reason, and leaves nobody a place. */
const isNotTurnedAway: IsDone = (answer) =>
  isNotDenied(answer) ||
  [answer.status, answer.code].some((told) => PLACES_AT_MIC.includes(textOf(told).toUpperCase())) ||
  !hasReason(answer);

const WATCH_IS_DONE = {
  request: isTaken,
  accept: isNotTurnedAway,
  reject: isAnswer,
  close: isAnswer,
};

// How values travel: as given, or by these rules. What is undefined is left out of the message.
const text = (value: string) => value.trim();
export const nonBlank = (value = '') => value.trim() || undefined;
const positive = (value = 0) => (value > 0 ? value : undefined);
const told = (value: MessageNumber = 0) => (Number(value) > 0 ? value : undefined);
const allTold = (values: readonly MessageNumber[]) => values.filter(told);
const nonEmpty = <T extends JsonObject | readonly unknown[]>(value?: T) =>
  value && Object.keys(value).length > 0 ? value : undefined;

interface InRoom {
  readonly roomNo: string;
}

/** What recognises somebody; "" for what the server didn't tell. */
export interface Identity {
  readonly name: string;
  readonly ip: string;
  readonly device: string;
  readonly cpu: string;
  readonly country: string;
}

const identity = ({ name, ip, device, cpu, country }: Identity) => ({
  name: nonBlank(name),
  ip: nonBlank(ip),
  device: nonBlank(device),
  cpu: nonBlank(cpu),
  country: nonBlank(country),
});

interface MessageKind {
  readonly messageType?: string;
  readonly mediaKind?: string;
  readonly mediaUrl?: string;
  readonly legacyType?: string;
  readonly extra?: JsonObject;
}

const messageKind = (message: MessageKind) => ({
  messageType: nonBlank(message.messageType),
  mediaKind: nonBlank(message.mediaKind),
  mediaUrl: nonBlank(message.mediaUrl),
  legacyType: nonBlank(message.legacyType),
  extra: nonEmpty(message.extra),
});

/**
 * What the app asks of the realtime server: the request that a method of this name sends. Fields are
 * named as they travel.
 */
const operations = {
  // Room, presence and settings
  roomJoin: (a: { roomNo: string; namePassword?: string; roomPassword?: string }) => ({
    op: 'ROOM_JOIN',
    data: {
      roomNo: text(a.roomNo),
      passName: nonBlank(a.namePassword),
      namePassword: nonBlank(a.namePassword),
      passRoom: nonBlank(a.roomPassword),
      roomPassword: nonBlank(a.roomPassword),
    },
    timeoutMs: 30_000,
    isDone: isAnswer,
  }),
  roomLeave: (roomNumber: string) => ({
    op: 'ROOM_LEAVE',
    data: { roomNo: text(roomNumber) },
    isDone: isAnswer,
  }),
  presenceGet: (roomNumber: string, timeoutMs = 10_000) => ({
    op: 'PRESENCE_GET',
    data: { roomNo: text(roomNumber) },
    timeoutMs,
    isDone: isAnswer,
  }),
  roomSelfState: (a: InRoom & { action: string; value: string | boolean }) => ({
    op: 'ROOM_SELF_STATE',
    data: { roomNo: nonBlank(a.roomNo), action: a.action, value: a.value },
    isDone: a.action === 'camera_on' ? isNotTurnedAway : isAnswer,
  }),
  roomSettingsGet: (roomNumber: string) => ({
    op: 'ROOM_SETTINGS_GET',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: isAnswer,
  }),
  roomSettingsUpdate: (a: InRoom & { kind: string; patch: JsonObject }) => ({
    op: 'ROOM_SETTINGS_UPDATE',
    data: { roomNo: nonBlank(a.roomNo), kind: text(a.kind), patch: a.patch },
    isDone: isNotDenied,
  }),
  roomGateDecide: (a: InRoom & { requestId: string; action: 'accept' | 'reject' }) => ({
    op: 'ROOM_GATE_DECIDE',
    data: { roomNo: nonBlank(a.roomNo), requestId: text(a.requestId), action: a.action },
    isDone: isNotTurnedAway,
  }),

  // Moderation, warnings and reports
  roomMod: (
    a: InRoom & {
      action: string;
      targetNameId: number;
      durationSec?: number;
      reason?: string;
      targetNickname?: string;
      targetIp?: string;
      targetHdd?: string;
      targetCpu?: string;
      targetConId?: string;
      targetCountryAr?: string;
      targetCountryEn?: string;
    },
  ) => ({
    op: 'ROOM_MOD',
    data: {
      roomNo: nonBlank(a.roomNo),
      action: a.action,
      targetNameId: a.targetNameId,
      durationSec: positive(a.durationSec),
      reason: nonBlank(a.reason),
      targetNickname: nonBlank(a.targetNickname),
      targetIp: nonBlank(a.targetIp),
      targetHdd: nonBlank(a.targetHdd),
      targetCpu: nonBlank(a.targetCpu),
      targetConId: nonBlank(a.targetConId),
      targetCountryAr: nonBlank(a.targetCountryAr),
      targetCountryEn: nonBlank(a.targetCountryEn),
    },
    isDone: isNotDenied,
  }),
  userWarning: (a: InRoom & { targetNameId: number; message: string }) => ({
    op: 'USER_WARNING',
    data: {
      roomNo: nonBlank(a.roomNo),
      targetNameId: a.targetNameId,
      message: text(a.message),
    },
    isDone: isNotDenied,
  }),
  userReport: (
    a: InRoom & {
      targetNameId: number;
      category: string;
      detail?: string;
      targetNickname?: string;
    },
  ) => ({
    op: 'USER_REPORT',
    data: {
      roomNo: nonBlank(a.roomNo),
      targetNameId: a.targetNameId,
      category: nonBlank(a.category) ?? '8',
      detail: nonBlank(a.detail),
      targetNickname: nonBlank(a.targetNickname),
    },
    isDone: isNotDenied,
  }),
  userInfo: (a: InRoom & { targetNameId: number }) => ({
    op: 'USER_INFO',
    data: { ...a },
    isDone: isAnswer,
  }),
  roomPasswordChange: (
    a: InRoom & {
      kind: 'master' | 'admin';
      oldPassword: string;
      newPassword: string;
      code: string;
    },
  ) => ({
    op: 'ROOM_PASSWORD_CHANGE',
    data: {
      roomNo: a.roomNo,
      kind: a.kind,
      oldPassword: text(a.oldPassword),
      newPassword: text(a.newPassword),
      code: nonBlank(a.code),
    },
    isDone: isNotDenied,
  }),
  giftSend: (
    a: InRoom & {
      coins: number;
      scope: 'user';
      giftCode: string;
      receiverNameId: number;
      receiverNickname: string;
      clientMsgId: string;
    },
  ) => ({
    op: 'GIFT_SEND',
    data: { ...a, receiverNickname: nonBlank(a.receiverNickname) },
    isDone: isNotDenied,
  }),

  // Administration
  roomAdminDataGet: (a: InRoom & { kind: string; page: number; pageSize: number }) => ({
    op: 'ROOM_ADMIN_DATA_GET',
    data: { ...a },
    isDone: isAnswer,
  }),
  roomAdminManage: (
    a: InRoom & {
      action: string;
      roleCode: number;
      name: string;
      password: string;
      perms: string;
      locked: boolean;
      adminId: string;
      masterColorCode: string;
    },
  ) => ({
    op: 'ROOM_ADMIN_MANAGE',
    data: {
      ...a,
      name: text(a.name),
      password: nonBlank(a.password),
      perms: nonBlank(a.perms),
      adminId: nonBlank(a.adminId),
      masterColorCode: nonBlank(a.masterColorCode),
    },
    isDone: isNotDenied,
  }),
  roomUnbanEntry: (a: InRoom & Identity & { scope: string; id: string }) => ({
    op: 'ROOM_UNBAN_ENTRY',
    data: { roomNo: a.roomNo, scope: a.scope, id: nonBlank(a.id), ...identity(a) },
    isDone: isNotDenied,
  }),
  roomAdminLogAction: (a: InRoom & Identity & { action: 'block_pc' | 'block_ip' }) => ({
    op: 'ROOM_ADMIN_LOG_ACTION',
    data: { roomNo: a.roomNo, action: a.action, ...identity(a) },
    isDone: isNotDenied,
  }),
  roomLogClear: (a: InRoom & { type: 'logs' | 'alogs' }) => ({
    op: 'ROOM_LOG_CLEAR',
    data: { ...a },
    isDone: isNotDenied,
  }),

  // Public chat, private messages and typing
  chatSend: (a: InRoom & MessageKind & { text: string }) => ({
    op: 'CHAT_SEND',
    data: { roomNo: nonBlank(a.roomNo), text: a.text, ...messageKind(a) },
    isDone: isNotDenied,
  }),
  chatControl: (
    a: InRoom & {
      action: string;
      scope?: string;
      messageId?: string;
      messageHtml?: string;
      senderNick?: string;
      dmId?: MessageNumber;
      text?: string;
      popup?: boolean;
      adminsOnly?: boolean;
    },
  ) => ({
    op: 'CHAT_CONTROL',
    data: {
      roomNo: nonBlank(a.roomNo),
      action: text(a.action),
      scope: nonBlank(a.scope),
      messageId: nonBlank(a.messageId),
      messageHtml: nonBlank(a.messageHtml),
      senderNick: nonBlank(a.senderNick),
      dmId: told(a.dmId),
      text: nonBlank(a.text),
      popup: a.popup,
      adminsOnly: a.adminsOnly,
    },
    isDone: isNotDenied,
  }),
  dmSend: (a: InRoom & MessageKind & { toNameId: number; text: string; clientMsgId?: string }) => ({
    op: 'DM_SEND',
    data: {
      toNameId: a.toNameId,
      text: a.text,
      roomNo: nonBlank(a.roomNo),
      clientMsgId: nonBlank(a.clientMsgId),
      ...messageKind(a),
    },
    isDone: isTaken,
  }),
  dmPull: (limit: number) => ({
    op: 'DM_PULL',
    data: { limit: positive(limit) },
    isDone: isAnswer,
  }),
  dmAck: (ids: readonly MessageNumber[]) => ({
    op: 'DM_ACK',
    data: { ids: allTold(ids) },
    isDone: isAnswer,
  }),
  dmControl: (
    a: InRoom & { action: string; peerNameId?: number; ids?: readonly MessageNumber[] },
  ) => ({
    op: 'DM_CONTROL',
    data: {
      action: text(a.action),
      peerNameId: positive(a.peerNameId),
      roomNo: nonBlank(a.roomNo),
      ids: nonEmpty(allTold(a.ids ?? [])),
    },
    isDone: isAnswer,
  }),
  /** To the member of that name id, or to the room. */
  typing: (to: { toNameId: number } | InRoom) => ({
    op: 'TYPING',
    data:
      'toNameId' in to ? { scope: 'dm', ...to } : { scope: 'room', roomNo: nonBlank(to.roomNo) },
    isDone: isAnswer,
  }),

  // Games and invitations to them
  gameCatalog: (roomNumber: string) => ({
    op: 'GAME_CATALOG',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: isAnswer,
  }),
  gameHub: (roomNumber: string) => ({
    op: 'GAME_HUB',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: isAnswer,
  }),
  gameGet: (gameId: string) => ({
    op: 'GAME_GET',
    data: { gameId: text(gameId) },
    isDone: isNotDenied,
  }),
  gameCreate: (a: InRoom & { kind: string; config: JsonObject }) => ({
    op: 'GAME_CREATE',
    data: { roomNo: nonBlank(a.roomNo), kind: a.kind, config: nonEmpty(a.config) },
    isDone: isNotDenied,
  }),
  gameJoin: (gameId: string, watches = false) => ({
    op: 'GAME_JOIN',
    data: { gameId: text(gameId), ...(watches && { spectator: true, role: 'spectator' }) },
    isDone: isNotDenied,
  }),
  gameLeave: (gameId: string, reason: string) => ({
    op: 'GAME_LEAVE',
    data: { gameId: text(gameId), reason: nonBlank(reason) },
    isDone: isAnswer,
  }),
  gameAction: (gameId: string, action: JsonObject) => ({
    op: 'GAME_ACTION',
    data: { gameId: text(gameId), action },
    isDone: isNotDenied,
  }),
  inviteCreate: (a: InRoom & { gameId: string; note: string }) => ({
    op: 'INVITE_CREATE',
    data: {
      kind: 'game',
      roomNo: nonBlank(a.roomNo),
      gameId: text(a.gameId),
      note: nonBlank(a.note),
    },
    isDone: hasId,
  }),
  inviteSend: (inviteId: string, toNameId: number) => ({
    op: 'INVITE_SEND',
    data: { inviteId, toNameId },
    isDone: isNotDenied,
  }),
  inviteAccept: (inviteId: string) => ({
    op: 'INVITE_ACCEPT',
    data: { inviteId },
    isDone: isAnswer,
  }),

  // Microphone
  micRequest: (roomNumber: string) => ({
    op: 'MIC_REQUEST',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: isNotTurnedAway,
  }),
  micLeave: (roomNumber: string, timeoutMs?: number) => ({
    op: 'MIC_LEAVE',
    data: { roomNo: nonBlank(roomNumber) },
    timeoutMs,
    isDone: isAnswer,
  }),
  micSeatClaim: (a: InRoom & { slot: number }) => ({
    op: 'MIC_SEAT_CLAIM',
    data: { roomNo: nonBlank(a.roomNo), slot: a.slot },
    isDone: ({ ok }: JsonObject) => truthOf(ok),
  }),
  micSeatLeave: (a: InRoom & { slot?: number }, timeoutMs?: number) => ({
    op: 'MIC_SEAT_LEAVE',
    data: { roomNo: nonBlank(a.roomNo), slot: positive(a.slot) },
    timeoutMs,
    isDone: isAnswer,
  }),

  // Cameras, calls and the signals between browsers
  cameraWatch: (
    a: InRoom & {
      action: keyof typeof WATCH_IS_DONE;
      targetNameId?: number;
      requestId?: string;
      reason?: string;
    },
  ) => ({
    op: 'CAMERA_WATCH',
    data: {
      roomNo: nonBlank(a.roomNo),
      action: a.action,
      targetNameId: positive(a.targetNameId),
      requestId: nonBlank(a.requestId),
      reason: nonBlank(a.reason),
    },
    isDone: WATCH_IS_DONE[a.action],
  }),
  callInvite: (a: { toNameId: number; media: 'audio' | 'video' }) => ({
    op: 'CALL_INVITE',
    data: a,
    isDone: isTaken,
  }),
  callAccept: (callId: string) => ({ op: 'CALL_ACCEPT', data: { callId }, isDone: isNotDenied }),
  callReject: (callId: string) => ({ op: 'CALL_REJECT', data: { callId }, isDone: isAnswer }),
  callCancel: (callId: string) => ({ op: 'CALL_CANCEL', data: { callId }, isDone: isAnswer }),
  callEnd: (callId: string) => ({ op: 'CALL_END', data: { callId }, isDone: isAnswer }),
  webrtcSignal: (signal: PeerSignal) => ({
    op: 'WEBRTC_SIGNAL',
    data: { ...signal },
    isDone: isAnswer,
  }),

  // The store
  storeVddCatalog: () => ({ op: 'STORE_VDD_CATALOG', isDone: isAnswer }),
  storeVddPacks: () => ({ op: 'STORE_VDD_PACKS', isDone: isAnswer }),
  storeEntranceCatalog: () => ({ op: 'STORE_ENTRANCE_CATALOG', isDone: isAnswer }),
  storeVddOwned: () => ({ op: 'STORE_VDD_OWNED', isDone: isAnswer }),
  storeVddOwnedPacks: () => ({ op: 'STORE_VDD_PACKS_OWNED', isDone: isAnswer }),
  storeEntranceOwned: () => ({ op: 'STORE_ENTRANCE_OWNED', isDone: isAnswer }),

  // Voice
  mediaBind: (a: InRoom & { udpPort: number }) => ({
    op: 'MEDIA_BIND',
    data: {
      kind: 'voice',
      udpPort: a.udpPort,
      roomNo: nonBlank(a.roomNo),
    },
    isDone: isAnswer,
  }),
} satisfies Record<string, (...args: never[]) => Request>;

/** Whoever has asked knows one kind of refusal. */
function judged(answer: Envelope, isDone: IsDone): Envelope {
  return isRefusal(answer) || isDone(answer.data ?? {}) ? answer : new Envelope('ERR', answer);
}

type Operations = typeof operations;

/** One method for each operation; it resolves with the server's reply, a refusal included. */
type OperationMethods = {
  readonly [Name in keyof Operations]: (...args: Parameters<Operations[Name]>) => Promise<Envelope>;
};

/** The same class with the methods of all operations. */
export function withOperations(Base: typeof Connection): new () => Connection & OperationMethods {
  class Operating extends Base {}
  for (const [name, build] of Object.entries(operations)) {
    Object.defineProperty(Operating.prototype, name, {
      value(this: Connection, ...args: never[]) {
        const { op, data, timeoutMs, isDone } = (build as (...args: never[]) => Request)(...args);
        return this.request(op, data, timeoutMs).then((answer) => judged(answer, isDone));
      },
    });
  }
  return Operating as new () => Connection & OperationMethods;
}
