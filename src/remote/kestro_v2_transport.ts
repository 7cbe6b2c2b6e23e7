/*
 * Opens a realtime connection and authenticates it as a registered name or as a guest. The static
 * connect methods choose the identity, and `opened` then runs connect, HELLO and AUTH in this
 * order, returning a transport only if all three succeed. A registered name first tries a token
 * from the control panel and falls back to its bare id. An accepted AUTH stores the session on the
 * instance and starts the heartbeat, while the data of a refusal goes into a static field that all
 * transports share.
 */
import { platform } from '../platform/platform';
import { type Data, integerOf, integerOrNull, textOf } from '../text/lenient';
import { CpApiService } from './cp_api_service';
import type { KestroV2Envelope } from './envelope';
import {
  ArgumentFailure,
  describeError,
  envelopeError,
  isErrorEnvelope,
  StateFailure,
} from './failures';
import { nonBlank, withOperations } from './operations';
import { trace, V2Connection } from './v2_connection';

/**
 * Limits only the wait for the token. When it runs out, the connection is made without one.
 */
const NAME_TOKEN_TIMEOUT_MS = 5000;
/** Name ids above this one are given to guests anew at each connection. */
const LAST_REGISTERED_NAME_ID = 1_899_999_999;

const CAPABILITIES = [
  'json-v2',
  'presence',
  'presence-v2',
  'room-state-v2',
  'event-dedupe',
  'name-token',
  'dm-v2',
  'dm-control-v2',
  'webrtc-signaling',
  'camera-watch-v2',
  'profile-realtime',
  'typing-v2',
  'vdd-store-v1',
];

/** What every authentication says about the device. */
export interface ClientIdentity {
  /**
   * Extra entries for AUTH. An entry with the same key as one of the fixed fields is overridden.
   */
  readonly meta: Data;
  readonly cpu: string;
  readonly deviceKey: string;
  readonly hardDisk: string;
  readonly icon: string;
}

/** An authenticated connection to the realtime server, with one method for each operation. */
export class KestroV2Transport extends withOperations(V2Connection) {
  /** What the server said when it last refused an authentication. */
  static lastAuthFailure: Data = {};

  static readonly isErrorEnvelope = isErrorEnvelope;
  static readonly describeError = describeError;
  static readonly envelopeError = envelopeError;

  /**
   * Null until an authentication is accepted. For a guest this is the id that the server reports,
   * not one that the client chose.
   */
  nameId: number | null = null;
  /** All that the server said when it accepted the authentication. */
  authData: Data | null = null;

  /** A registered name is asked for by its id, everybody else enters as a guest. */
  static async connectWithRoomIdentity(
    client: ClientIdentity,
    room: { readonly idcolor: string; readonly nickname: string; readonly roomNo: string },
  ): Promise<KestroV2Transport> {
    const idcolor = room.idcolor.trim();
    const nickname = room.nickname.trim();
    // The room number is only required here, it isn't part of the authentication.
    if (!room.roomNo.trim()) {
      throw new ArgumentFailure('roomNo is required');
    }
    const nameId = integerOf(idcolor);
    // For example, 1899999999 is still sent as a registered name, but 1900000001 belongs to an
    // earlier guest connection and can't be reused.
    if (nameId > 0 && nameId <= LAST_REGISTERED_NAME_ID) {
      return KestroV2Transport.connectWithCpName(client, idcolor, nickname);
    }
    if (nameId > 0) {
      // Both traces only explain why the id is ignored, and the guest path follows in either case.
      // An empty id or '0' is normal for a guest and isn't logged.
      trace(`Ignoring previous V2 guest idcolor=${idcolor}; using guest nickname resolver.`);
    } else if (idcolor && idcolor !== '0') {
      trace(
        `Ignoring non numeric idcolor for V2 auth: "${idcolor}"; using guest nickname resolver.`,
      );
    }
    // Checked only now, since a registered name may come without a nickname.
    if (!nickname) {
      throw new ArgumentFailure('nickname is required');
    }
    return KestroV2Transport.opened((transport) => transport.authGuestNickname(client, nickname));
  }

  /** With a token of the control panel where it gives one, else by the name's id alone. */
  static async connectWithCpName(
    client: ClientIdentity,
    nameId: string,
    nickname?: string,
  ): Promise<KestroV2Transport> {
    // Requested before the connection is opened, so a slow control panel doesn't keep an
    // unauthenticated connection waiting.
    const token = await nameToken(nameId);
    return KestroV2Transport.opened(async (transport) => {
      if (token) {
        try {
          await transport.authNameToken(client, token);
          return;
        } catch (error) {
          // Without a socket there is nothing to send a second AUTH on. Otherwise the fallback
          // uses the same connection, and HELLO isn't repeated.
          if (!transport.socket) {
            throw error;
          }
          trace(
            `AUTH nameToken failed for nameId=${nameId}; trying directName resolver: ${describeError(error)}`,
          );
        }
      }
      // Reached without a token or after a failed one. This second AUTH clears `lastAuthFailure`,
      // so only its own refusal remains there.
      await transport.authNameIdDirect(client, nameId, nickname);
    });
  }

  /** A connection that cannot be used is closed before its failure is passed on. */
  private static async opened(
    authenticate: (transport: KestroV2Transport) => Promise<unknown>,
  ): Promise<KestroV2Transport> {
    const transport = new KestroV2Transport();
    try {
      await transport.connect();
      await transport.hello();
      await authenticate(transport);
      return transport;
    } catch (error) {
      // Not awaited, so the caller gets the original error without waiting for the connection to
      // close.
      void transport.close();
      throw error;
    }
  }

  hello(): Promise<KestroV2Envelope> {
    return this.request('HELLO', {
      platform: 'web',
      clientVersion: 'v2-a2',
      capabilities: CAPABILITIES,
      locale: platform.device.localeName,
      tz: platform.device.timeZone,
    });
  }

  /**
   * Being async, this reports a blank nickname as a rejection, like any failure of the request,
   * and not as a synchronous throw.
   */
  async authGuestNickname(client: ClientIdentity, nickname: string): Promise<KestroV2Envelope> {
    if (!nickname.trim()) {
      throw new ArgumentFailure('nickname is required for V2 guest auth');
    }
    return this.authenticate(client, { nickname: nickname.trim(), guest: true });
  }

  async authNameIdDirect(
    client: ClientIdentity,
    nameId: string,
    nickname?: string,
  ): Promise<KestroV2Envelope> {
    const id = integerOf(nameId);
    // Zero and negative ids are rejected before anything is sent.
    if (id <= 0) {
      throw new ArgumentFailure('nameId is required for V2 direct name auth');
    }
    return this.authenticate(client, {
      nameId: id,
      nickname: nonBlank(nickname),
      directName: true,
    });
  }

  authNameToken(client: ClientIdentity, token: string): Promise<KestroV2Envelope> {
    return this.authenticate(client, { nameToken: token });
  }

  private async authenticate(client: ClientIdentity, identity: Data): Promise<KestroV2Envelope> {
    // Cleared first, so that after a timeout or a lost connection nobody reads the reason of an
    // earlier attempt.
    KestroV2Transport.lastAuthFailure = {};
    // Later entries win: the identity overrides `meta`, and the device fields override both.
    const reply = await this.request('AUTH', {
      ...cleanClientMeta(client.meta),
      ...identity,
      deviceKey: nonBlank(client.deviceKey),
      hardDisk: nonBlank(client.hardDisk),
      cpu: nonBlank(client.cpu),
      appVersion: '1',
      icon: nonBlank(client.icon),
    });
    // Any reply other than AUTH_OK is a failure, even if it isn't marked as an error.
    if (isErrorEnvelope(reply) || reply.op !== 'AUTH_OK') {
      KestroV2Transport.lastAuthFailure = reply.data ?? {};
      throw envelopeError('AUTH', reply);
    }
    // The envelope's own session id takes precedence, and the one in the data is used only if
    // `sid` is null.
    this.sessionId = reply.sid ?? textOf(reply.data?.sessionId);
    this.nameId = integerOrNull(reply.data?.nameId);
    this.authData = reply.data;
    this.startHeartbeat();
    return reply;
  }
}

/** Without the entries that say nothing. */
function cleanClientMeta(meta: Data): Data {
  // Keys are trimmed before the check, so ' os ' becomes 'os' and a blank key is dropped. If two
  // keys become equal, the later entry wins. Values are only tested as text and keep their type.
  return Object.fromEntries(
    Object.entries(meta)
      .map(([key, value]) => [key.trim(), value] as const)
      .filter(([key, value]) => key && textOf(value)),
  );
}

/**
 * Turns every failure, including the timeout, into null, because a missing token must not prevent
 * the connection.
 */
async function nameToken(nameId: string): Promise<string | null> {
  try {
    return await within(NAME_TOKEN_TIMEOUT_MS, CpApiService.issueNameToken(nameId));
  } catch (error) {
    trace(`CP name token unavailable for nameId=${nameId}: ${describeError(error)}`);
    return null;
  }
}

function within<T>(milliseconds: number, result: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    // Whichever settles first decides. The timeout doesn't cancel the work behind `result`, it
    // only stops waiting for it.
    const timer = platform.clock.after(milliseconds, () =>
      reject(new StateFailure(`No answer within ${milliseconds} ms`)),
    );
    // Cancels the timer on success and on failure. A rejection that comes after the timeout is
    // still handled here and has no further effect.
    result.finally(() => timer.cancel()).then(resolve, reject);
  });
}
