/*
 * Turns method calls into requests to the realtime server and gives rejections one form. Each
 * entry of the `operations` table builds a message name, its data, an optional timeout and a test
 * for success, and `withOperations` puts a method for each entry on a subclass of the connection
 * class. Such a method hands the request to the connection and runs the reply through
 * `normalizeRefusal`, where the entry's test decides whether it is passed on unchanged or wrapped
 * as `ERR`. The method types come from the same table, so a new entry needs no second declaration.
 */
import type { PrivateMessageId } from '../model/lines';
import { booleanOf, type JsonObject, pickText, textOf } from '../text/lenient_json';
import type { Connection } from './connection';
import { Envelope } from './envelope';
import { isRefusal } from './failures';
import type { PeerSignal } from './peer_signal';
import { hasReason } from './refusal';

/** Whether a reply means success, if its name doesn't mark it as an error. */
type IsDone = (answer: JsonObject) => boolean;

interface Request {
  readonly op: string;
  readonly data?: JsonObject;
  /**
   * Handed to the connection's `request` as it is, so undefined where an operation sets no limit
   * of its own.
   */
  readonly timeoutMs?: number;
  /** Differs between operations: with `ok: false` servers may mean "no", "not yet", or nothing at all. */
  readonly isDone: IsDone;
}

/** For queries, and for messages that need no confirmation. */
const always: IsDone = () => true;
/** For actions that are either carried out or not. */
export const isNotRejected: IsDone = ({ ok }) => textOf(ok).toLowerCase() !== 'false';
/**
 * INVITE_CREATE uses this test alone: without an id its reply counts as rejected, whatever `ok`
 * says, because inviteSend and inviteAccept can't be called without one.
 */
const hasId: IsDone = (answer) => pickText(answer, 'id', 'requestId', 'inviteId', 'callId') !== '';
/** If the reply has an id, the server has accepted the request, even if it is still pending. */
const isCreated: IsDone = (answer) => isNotRejected(answer) || hasId(answer);

/**
 * Must be upper case, since replies are converted to upper case before the comparison: a `status`
 * or `code` of "queued" matches too. The gate and camera operations share this list through
 * isGrantedOrWaiting.
 */
const MIC_STATUSES = ['ON_MIC', 'QUEUED'];
/**
 * For requests after which the user may have to wait. Waiting isn't a rejection: a rejection contains a
 * reason, and no place at the mic or in the queue.
 */
const isGrantedOrWaiting: IsDone = (answer) =>
  isNotRejected(answer) ||
  [answer.status, answer.code].some((status) =>
    MIC_STATUSES.includes(textOf(status).toUpperCase()),
  ) ||
  !hasReason(answer);

/**
 * The keys are also the actions that cameraWatch accepts, so a new action needs its rule here. A
 * `request` answered with `ok: false` and a requestId is still pending, not rejected; replies to
 * `reject` and `close` are passed on whatever their data says.
 */
const IS_WATCH_DONE = {
  request: isCreated,
  accept: isGrantedOrWaiting,
  reject: always,
  close: always,
};

// These functions prepare values for sending. Fields that become undefined are left out of the message.
const trimmed = (value: string) => value.trim();
/**
 * "  12 " becomes "12", while "" and "   " become undefined, so the field is left out. With
 * `trimmed`, by contrast, a blank value is still sent, as "".
 */
export const nonBlank = (value = '') => value.trim() || undefined;
/**
 * Zero, negative numbers and NaN all become undefined, as no comparison with NaN is true.
 */
const positive = (value = 0) => (value > 0 ? value : undefined);
/**
 * The conversion to a number serves only the test; a valid id is returned in the form in which it
 * came, and one that isn't a number fails, because NaN > 0 is false.
 */
const validId = (value: PrivateMessageId = 0) => (Number(value) > 0 ? value : undefined);
/**
 * Works as a filter because validId returns either undefined or an id above zero, which is truthy.
 * The result can be an empty list, which is sent unless the caller wraps it in nonEmpty.
 */
const validIds = (values: readonly PrivateMessageId[]) => values.filter(validId);
/**
 * Object.keys counts the elements of a list as well as the fields of an object, so both [] and {}
 * become undefined.
 */
const nonEmpty = <T extends JsonObject | readonly unknown[]>(value?: T) =>
  value && Object.keys(value).length > 0 ? value : undefined;

interface InRoom {
  readonly roomNo: string;
}

/**
 * The data that identifies a person in the lists of bans and visits; "" for values that the server
 * didn't send.
 */
export interface PersonIdentifiers {
  readonly name: string;
  readonly ip: string;
  readonly device: string;
  readonly cpu: string;
  readonly country: string;
}

/**
 * Picks the five fields by name, so callers can pass their whole arguments without sending the
 * rest twice. A person known only by ip yields a message with just that identifier.
 */
const identifierFields = ({ name, ip, device, cpu, country }: PersonIdentifiers) => ({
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

/**
 * For a plain text message all five become undefined, and only the caller's own fields are sent.
 * Spreading `args` instead would send blank values too.
 */
const messageKind = (message: MessageKind) => ({
  messageType: nonBlank(message.messageType),
  mediaKind: nonBlank(message.mediaKind),
  mediaUrl: nonBlank(message.mediaUrl),
  legacyType: nonBlank(message.legacyType),
  extra: nonEmpty(message.extra),
});

/**
 * The requests that the app sends to the realtime server. `withOperations` creates a method for each.
 * The fields in `data` have the names that the protocol uses.
 */
const operations = {
  // Room, presence and settings
  roomJoin: (args: { roomNo: string; namePassword?: string; roomPassword?: string }) => ({
    op: 'ROOM_JOIN',
    data: {
      roomNo: trimmed(args.roomNo),
      passName: nonBlank(args.namePassword),
      namePassword: nonBlank(args.namePassword),
      passRoom: nonBlank(args.roomPassword),
      roomPassword: nonBlank(args.roomPassword),
    },
    timeoutMs: 30_000,
    isDone: always,
  }),
  // A blank room number is sent as "" here, whereas most operations leave the field out.
  roomLeave: (roomNumber: string) => ({
    op: 'ROOM_LEAVE',
    data: { roomNo: trimmed(roomNumber) },
    isDone: always,
  }),
  presenceGet: (roomNumber: string, timeoutMs = 10_000) => ({
    op: 'PRESENCE_GET',
    data: { roomNo: trimmed(roomNumber) },
    timeoutMs,
    isDone: always,
  }),
  // Only `camera_on` can be turned into an error by the data of its reply, and being queued still
  // counts as success. For other actions a reply with `ok: false` reaches the caller unchanged.
  roomSelfState: (args: InRoom & { action: string; value: string | boolean }) => ({
    op: 'ROOM_SELF_STATE',
    data: { roomNo: nonBlank(args.roomNo), action: args.action, value: args.value },
    isDone: args.action === 'camera_on' ? isGrantedOrWaiting : always,
  }),
  roomSettingsGet: (roomNumber: string) => ({
    op: 'ROOM_SETTINGS_GET',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: always,
  }),
  // The patch goes out untouched, even when it is empty or contains blank texts, so callers must
  // put in only what should change.
  roomSettingsUpdate: (args: InRoom & { kind: string; patch: JsonObject }) => ({
    op: 'ROOM_SETTINGS_UPDATE',
    data: { roomNo: nonBlank(args.roomNo), kind: trimmed(args.kind), patch: args.patch },
    isDone: isNotRejected,
  }),
  roomGateDecide: (args: InRoom & { requestId: string; action: 'accept' | 'reject' }) => ({
    op: 'ROOM_GATE_DECIDE',
    data: {
      roomNo: nonBlank(args.roomNo),
      requestId: trimmed(args.requestId),
      action: args.action,
    },
    isDone: isGrantedOrWaiting,
  }),

  // Moderation, warnings and reports
  roomMod: (
    args: InRoom & {
      action: string;
      targetNameId: number;
      /**
       * With 0 or less the message contains no duration at all, not a duration of 0.
       */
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
      roomNo: nonBlank(args.roomNo),
      action: args.action,
      targetNameId: args.targetNameId,
      durationSec: positive(args.durationSec),
      reason: nonBlank(args.reason),
      targetNickname: nonBlank(args.targetNickname),
      targetIp: nonBlank(args.targetIp),
      targetHdd: nonBlank(args.targetHdd),
      targetCpu: nonBlank(args.targetCpu),
      targetConId: nonBlank(args.targetConId),
      targetCountryAr: nonBlank(args.targetCountryAr),
      targetCountryEn: nonBlank(args.targetCountryEn),
    },
    isDone: isNotRejected,
  }),
  userWarning: (args: InRoom & { targetNameId: number; message: string }) => ({
    op: 'USER_WARNING',
    data: {
      roomNo: nonBlank(args.roomNo),
      targetNameId: args.targetNameId,
      message: trimmed(args.message),
    },
    isDone: isNotRejected,
  }),
  userReport: (
    args: InRoom & {
      targetNameId: number;
      /**
       * A blank category is sent as '8'. The `??` is enough for that, since nonBlank has already
       * turned "" and spaces into undefined.
       */
      category: string;
      detail?: string;
      targetNickname?: string;
    },
  ) => ({
    op: 'USER_REPORT',
    data: {
      roomNo: nonBlank(args.roomNo),
      targetNameId: args.targetNameId,
      category: nonBlank(args.category) ?? '8',
      detail: nonBlank(args.detail),
      targetNickname: nonBlank(args.targetNickname),
    },
    isDone: isNotRejected,
  }),
  // Copies all arguments, so a field added to them reaches the server under the same name and
  // without any trimming.
  userInfo: (args: InRoom & { targetNameId: number }) => ({
    op: 'USER_INFO',
    data: { ...args },
    isDone: always,
  }),
  // Spaces around both passwords are removed, but a blank password is still sent as "". Only a
  // blank `code` is left out.
  roomPasswordChange: (
    args: InRoom & {
      kind: 'master' | 'admin';
      oldPassword: string;
      newPassword: string;
      code: string;
    },
  ) => ({
    op: 'ROOM_PASSWORD_CHANGE',
    data: {
      roomNo: args.roomNo,
      kind: args.kind,
      oldPassword: trimmed(args.oldPassword),
      newPassword: trimmed(args.newPassword),
      code: nonBlank(args.code),
    },
    isDone: isNotRejected,
  }),
  // The nickname has to come after the spread, or the raw value would replace the cleaned one.
  giftSend: (
    args: InRoom & {
      coins: number;
      scope: 'user';
      giftCode: string;
      receiverNameId: number;
      receiverNickname: string;
      clientMsgId: string;
    },
  ) => ({
    op: 'GIFT_SEND',
    data: { ...args, receiverNickname: nonBlank(args.receiverNickname) },
    isDone: isNotRejected,
  }),

  // Administration
  roomAdminDataGet: (args: InRoom & { kind: string; page: number; pageSize: number }) => ({
    op: 'ROOM_ADMIN_DATA_GET',
    data: { ...args },
    isDone: always,
  }),
  // The cleaned fields follow the spread so that they win over the raw ones. A blank password is
  // left out, while a `roleCode` of 0 and `locked: false` are sent as they are.
  roomAdminManage: (
    args: InRoom & {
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
      ...args,
      name: trimmed(args.name),
      password: nonBlank(args.password),
      perms: nonBlank(args.perms),
      adminId: nonBlank(args.adminId),
      masterColorCode: nonBlank(args.masterColorCode),
    },
    isDone: isNotRejected,
  }),
  // An entry without an id is sent without that field, which leaves the scope and the person's
  // known identifiers to describe it.
  roomUnbanEntry: (args: InRoom & PersonIdentifiers & { scope: string; id: string }) => ({
    op: 'ROOM_UNBAN_ENTRY',
    data: {
      roomNo: args.roomNo,
      scope: args.scope,
      id: nonBlank(args.id),
      ...identifierFields(args),
    },
    isDone: isNotRejected,
  }),
  roomAdminLogAction: (args: InRoom & PersonIdentifiers & { action: 'block_pc' | 'block_ip' }) => ({
    op: 'ROOM_ADMIN_LOG_ACTION',
    data: { roomNo: args.roomNo, action: args.action, ...identifierFields(args) },
    isDone: isNotRejected,
  }),
  roomLogClear: (args: InRoom & { type: 'logs' | 'alogs' }) => ({
    op: 'ROOM_LOG_CLEAR',
    data: { ...args },
    isDone: isNotRejected,
  }),

  // Public chat, private messages and typing
  chatSend: (args: InRoom & MessageKind & { text: string }) => ({
    op: 'CHAT_SEND',
    data: { roomNo: nonBlank(args.roomNo), text: args.text, ...messageKind(args) },
    isDone: isNotRejected,
  }),
  chatControl: (
    args: InRoom & {
      action: string;
      scope?: string;
      messageId?: string;
      messageHtml?: string;
      senderNick?: string;
      dmId?: PrivateMessageId;
      text?: string;
      /**
       * `false` is sent, while undefined leaves the field out, so the two aren't the same to the
       * server. This holds for `adminsOnly` too.
       */
      popup?: boolean;
      adminsOnly?: boolean;
    },
  ) => ({
    op: 'CHAT_CONTROL',
    data: {
      roomNo: nonBlank(args.roomNo),
      action: trimmed(args.action),
      scope: nonBlank(args.scope),
      messageId: nonBlank(args.messageId),
      messageHtml: nonBlank(args.messageHtml),
      senderNick: nonBlank(args.senderNick),
      dmId: validId(args.dmId),
      text: nonBlank(args.text),
      popup: args.popup,
      adminsOnly: args.adminsOnly,
    },
    isDone: isNotRejected,
  }),
  // The text keeps its spaces and may be empty. A reply such as { ok: false, id: "55" } counts as
  // success, because isCreated takes the id as proof that the message was accepted.
  dmSend: (
    args: InRoom & MessageKind & { toNameId: number; text: string; clientMsgId?: string },
  ) => ({
    op: 'DM_SEND',
    data: {
      toNameId: args.toNameId,
      text: args.text,
      roomNo: nonBlank(args.roomNo),
      clientMsgId: nonBlank(args.clientMsgId),
      ...messageKind(args),
    },
    isDone: isCreated,
  }),
  dmPull: (limit: number) => ({
    op: 'DM_PULL',
    data: { limit: positive(limit) },
    isDone: always,
  }),
  // Ids [0, 12] are sent as [12]. If none is valid, the message still goes out with an empty list.
  dmAck: (ids: readonly PrivateMessageId[]) => ({
    op: 'DM_ACK',
    data: { ids: validIds(ids) },
    isDone: always,
  }),
  // Unlike in dmAck, a list without valid ids is left out entirely: [0] leads to no `ids` field,
  // just as if none had been passed.
  dmControl: (
    args: InRoom & { action: string; peerNameId?: number; ids?: readonly PrivateMessageId[] },
  ) => ({
    op: 'DM_CONTROL',
    data: {
      action: trimmed(args.action),
      peerNameId: positive(args.peerNameId),
      roomNo: nonBlank(args.roomNo),
      ids: nonEmpty(validIds(args.ids ?? [])),
    },
    isDone: always,
  }),
  /** Sent to the member with that name id, or to everybody in the room. */
  typing: (to: { toNameId: number } | InRoom) => ({
    op: 'TYPING',
    data:
      'toNameId' in to ? { scope: 'dm', ...to } : { scope: 'room', roomNo: nonBlank(to.roomNo) },
    isDone: always,
  }),

  // Games and invitations to them
  gameCatalog: (roomNumber: string) => ({
    op: 'GAME_CATALOG',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: always,
  }),
  gameHub: (roomNumber: string) => ({
    op: 'GAME_HUB',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: always,
  }),
  // Although this is a query, `ok: false` becomes an error here, unlike in gameCatalog and
  // gameHub.
  gameGet: (gameId: string) => ({
    op: 'GAME_GET',
    data: { gameId: trimmed(gameId) },
    isDone: isNotRejected,
  }),
  gameCreate: (args: InRoom & { kind: string; config: JsonObject }) => ({
    op: 'GAME_CREATE',
    data: { roomNo: nonBlank(args.roomNo), kind: args.kind, config: nonEmpty(args.config) },
    isDone: isNotRejected,
  }),
  // Spreading `false` adds nothing, so a player's request contains only the game id; a watcher's
  // has both spectator fields as well.
  gameJoin: (gameId: string, watches = false) => ({
    op: 'GAME_JOIN',
    data: { gameId: trimmed(gameId), ...(watches && { spectator: true, role: 'spectator' }) },
    isDone: isNotRejected,
  }),
  gameLeave: (gameId: string, reason: string) => ({
    op: 'GAME_LEAVE',
    data: { gameId: trimmed(gameId), reason: nonBlank(reason) },
    isDone: always,
  }),
  gameAction: (gameId: string, action: JsonObject) => ({
    op: 'GAME_ACTION',
    data: { gameId: trimmed(gameId), action },
    isDone: isNotRejected,
  }),
  inviteCreate: (args: InRoom & { gameId: string; note: string }) => ({
    op: 'INVITE_CREATE',
    data: {
      kind: 'game',
      roomNo: nonBlank(args.roomNo),
      gameId: trimmed(args.gameId),
      note: nonBlank(args.note),
    },
    isDone: hasId,
  }),
  inviteSend: (inviteId: string, toNameId: number) => ({
    op: 'INVITE_SEND',
    data: { inviteId, toNameId },
    isDone: isNotRejected,
  }),
  // A reply with `ok: false` isn't turned into an error, so a caller who needs to know must look
  // at its data.
  inviteAccept: (inviteId: string) => ({
    op: 'INVITE_ACCEPT',
    data: { inviteId },
    isDone: always,
  }),

  // Microphone
  micRequest: (roomNumber: string) => ({
    op: 'MIC_REQUEST',
    data: { roomNo: nonBlank(roomNumber) },
    isDone: isGrantedOrWaiting,
  }),
  micLeave: (roomNumber: string, timeoutMs?: number) => ({
    op: 'MIC_LEAVE',
    data: { roomNo: nonBlank(roomNumber) },
    timeoutMs,
    isDone: always,
  }),
  micSeatClaim: (args: InRoom & { slot: number }) => ({
    op: 'MIC_SEAT_CLAIM',
    data: { roomNo: nonBlank(args.roomNo), slot: args.slot },
    // Stricter than the test of micRequest: a QUEUED status or a missing reason can't make up for
    // an `ok` that doesn't read as true.
    isDone: ({ ok }: JsonObject) => booleanOf(ok),
  }),
  // A slot of 0 or none is left out, so the message then names only the room; micSeatClaim sends
  // its slot unchecked.
  micSeatLeave: (args: InRoom & { slot?: number }, timeoutMs?: number) => ({
    op: 'MIC_SEAT_LEAVE',
    data: { roomNo: nonBlank(args.roomNo), slot: positive(args.slot) },
    timeoutMs,
    isDone: always,
  }),

  // Cameras, calls and the signals between browsers
  cameraWatch: (
    args: InRoom & {
      action: keyof typeof IS_WATCH_DONE;
      targetNameId?: number;
      requestId?: string;
      reason?: string;
    },
  ) => ({
    op: 'CAMERA_WATCH',
    data: {
      roomNo: nonBlank(args.roomNo),
      action: args.action,
      targetNameId: positive(args.targetNameId),
      requestId: nonBlank(args.requestId),
      reason: nonBlank(args.reason),
    },
    isDone: IS_WATCH_DONE[args.action],
  }),
  callInvite: (args: { toNameId: number; media: 'audio' | 'video' }) => ({
    op: 'CALL_INVITE',
    data: args,
    isDone: isCreated,
  }),
  // Of the four operations on an existing call, only this one turns `ok: false` into an error.
  callAccept: (callId: string) => ({ op: 'CALL_ACCEPT', data: { callId }, isDone: isNotRejected }),
  callReject: (callId: string) => ({ op: 'CALL_REJECT', data: { callId }, isDone: always }),
  callCancel: (callId: string) => ({ op: 'CALL_CANCEL', data: { callId }, isDone: always }),
  callEnd: (callId: string) => ({ op: 'CALL_END', data: { callId }, isDone: always }),
  webrtcSignal: (signal: PeerSignal) => ({
    op: 'WEBRTC_SIGNAL',
    data: { ...signal },
    isDone: always,
  }),

  // The store
  storeVddCatalog: () => ({ op: 'STORE_VDD_CATALOG', isDone: always }),
  storeVddPacks: () => ({ op: 'STORE_VDD_PACKS', isDone: always }),
  storeEntranceCatalog: () => ({ op: 'STORE_ENTRANCE_CATALOG', isDone: always }),
  storeVddOwned: () => ({ op: 'STORE_VDD_OWNED', isDone: always }),
  storeVddOwnedPacks: () => ({ op: 'STORE_VDD_PACKS_OWNED', isDone: always }),
  storeEntranceOwned: () => ({ op: 'STORE_ENTRANCE_OWNED', isDone: always }),

  // Voice
  mediaBind: (args: InRoom & { udpPort: number }) => ({
    op: 'MEDIA_BIND',
    data: {
      kind: 'voice',
      udpPort: args.udpPort,
      roomNo: nonBlank(args.roomNo),
    },
    isDone: always,
  }),
} satisfies Record<string, (...args: never[]) => Request>;

/** Converts all rejections to the same form, so that callers need only `isRefusal`. */
function normalizeRefusal(answer: Envelope, isDone: IsDone): Envelope {
  // The check for an existing refusal comes first, so that an error isn't wrapped a second time. A
  // reply without data is tested as {}, which fails hasId, for example. With { ok: false }, a
  // reply to GAME_CREATE becomes `ERR`, while one to ROOM_LEAVE stays as it is.
  return isRefusal(answer) || isDone(answer.data ?? {}) ? answer : new Envelope('ERR', answer);
}

type Operations = typeof operations;

/** One method for each operation; it resolves with the server's reply, even if that is an error. */
type OperationMethods = {
  /**
   * Takes the parameters from the builder but replaces its result, since callers get the reply and
   * never see the Request. `satisfies` on the table keeps these exact parameter types; a plain
   * Record annotation would lose them.
   */
  readonly [Name in keyof Operations]: (...args: Parameters<Operations[Name]>) => Promise<Envelope>;
};

/** Returns a subclass with a method for each operation. */
export function withOperations(Base: typeof Connection): new () => Connection & OperationMethods {
  // The methods go on the prototype of this subclass, so Base itself stays unchanged.
  class ConnectionWithOperations extends Base {}
  for (const [name, build] of Object.entries(operations)) {
    // A property defined this way is read-only and isn't enumerable, so assigning a replacement to
    // an instance throws in strict mode. An inherited method with the same name would be hidden.
    Object.defineProperty(ConnectionWithOperations.prototype, name, {
      // Must not be an arrow function: `this` has to be the connection on which the method is
      // called.
      value(this: Connection, ...args: never[]) {
        const { op, data, timeoutMs, isDone } = (build as (...args: never[]) => Request)(...args);
        // Only replies are normalized. If `request` itself rejects, that rejection reaches the
        // caller unchanged.
        return this.request(op, data, timeoutMs).then((answer) => normalizeRefusal(answer, isDone));
      },
    });
  }
  // The compiler can't see properties that are defined in a loop, hence the cast. It holds because
  // the loop and OperationMethods use the same table.
  return ConnectionWithOperations as new () => Connection & OperationMethods;
}
