import { translations } from '../i18n/translations';
import { isRegistered } from '../model/name_ids';
import { platform } from '../platform/platform';
import { integerOrNull, type JsonObject, textOf } from '../text/lenient_json';
import { Connection, trace } from './connection';
import type { Envelope } from './envelope';
import {
  ArgumentFailure,
  describeError,
  isRefusal,
  RequestTimeout,
  ServerRefusal,
} from './failures';
import { nonBlank, withOperations } from './operations';
import { serverConfig } from './server_config';

/** The timeout after an attempt that timed out, for a server that is slow to let users in. */
const LONG_TIMEOUT_MS = 24_000;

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

/** The facts about the device that are sent with every authentication. */
export interface ClientIdentity {
  readonly meta: JsonObject;
  readonly cpu: string;
  readonly deviceKey: string;
  readonly hardDisk: string;
  readonly icon: string;
}

/** The user's identity, and the room to enter. */
export interface Visitor {
  /** 0 for a guest. */
  readonly nameId: number;
  readonly nickname: string;
  readonly roomNumber: string;
  /** Proves that the user owns the registered name; "" if there is no token. */
  readonly nameToken?: string;
}

/** An authenticated connection to the realtime server, with one method for each operation. */
export class Transport extends withOperations(Connection) {
  /** The server's reply if it rejected the last authentication, otherwise empty. */
  static lastAuthFailure: JsonObject = {};

  /**
   * The timeout for the next HELLO and AUTH; undefined for the default. When everybody reconnects at
   * once, a client that gives up before the reply has to start again at the end of the server's queue.
   */
  private static entryTimeoutMs: number | undefined;

  nameId: number | null = null;
  /** Everything that the server sent when it accepted the authentication. */
  authData: JsonObject | null = null;

  /**
   * Connects and authenticates. Registered names are requested by their id; everybody else enters as a
   * guest.
   */
  static async connectAs(client: ClientIdentity, visitor: Visitor): Promise<Transport> {
    const { nameId, nameToken } = visitor;
    const nickname = visitor.nickname.trim();
    if (!visitor.roomNumber.trim()) throw new ArgumentFailure('roomNo is required');
    if (isRegistered(nameId)) {
      return Transport.connectWithName(client, nameId, nickname, nameToken);
    }
    if (!nickname) throw new ArgumentFailure('nickname is required');
    return Transport.openTransport((transport) =>
      transport.authenticate(client, { nickname, guest: true }),
    );
  }

  /** Tries the token if there is one, then the name's id alone. */
  private static connectWithName(
    client: ClientIdentity,
    nameId: number,
    nickname: string,
    nameToken = '',
  ): Promise<Transport> {
    return Transport.openTransport(async (transport) => {
      if (nameToken) {
        try {
          await transport.authenticate(client, { nameToken });
          return;
        } catch (error) {
          if (!transport.socket) throw error;
          trace(`The server rejected the token of name ${nameId}: ${describeError(error)}`);
        }
      }
      const identity = { nameId, nickname: nonBlank(nickname), directName: true };
      await transport.authenticate(client, identity);
    });
  }

  /**
   * Opens and authenticates a connection. If that fails, closes the connection before passing on the
   * error.
   */
  private static async openTransport(
    authenticate: (transport: Transport) => Promise<unknown>,
  ): Promise<Transport> {
    const transport = new Transport();
    try {
      await transport.connect();
      await transport.hello();
      await authenticate(transport);
      Transport.entryTimeoutMs = undefined;
      return transport;
    } catch (error) {
      Transport.entryTimeoutMs = error instanceof RequestTimeout ? LONG_TIMEOUT_MS : undefined;
      void transport.close();
      serverConfig.expire();
      throw error;
    }
  }

  private hello(): Promise<Envelope> {
    const clientInfo = {
      platform: 'web',
      clientVersion: 'v2-a2',
      capabilities: CAPABILITIES,
      locale: translations.language,
      tz: platform.device.timeZone,
    };
    return this.request('HELLO', clientInfo, Transport.entryTimeoutMs);
  }

  private async authenticate(client: ClientIdentity, identity: JsonObject): Promise<void> {
    Transport.lastAuthFailure = {};
    const credentials = {
      ...cleanClientMeta(client.meta),
      ...identity,
      deviceKey: nonBlank(client.deviceKey),
      hardDisk: nonBlank(client.hardDisk),
      cpu: nonBlank(client.cpu),
      appVersion: '1',
      icon: nonBlank(client.icon),
    };
    const reply = await this.request('AUTH', credentials, Transport.entryTimeoutMs);
    if (isRefusal(reply) || reply.op !== 'AUTH_OK') {
      Transport.lastAuthFailure = reply.data ?? {};
      throw new ServerRefusal('AUTH', reply);
    }
    this.sessionId = reply.sid ?? textOf(reply.data?.sessionId);
    this.nameId = integerOrNull(reply.data?.nameId);
    this.authData = reply.data;
    this.startHeartbeat();
  }
}

/** Removes entries without a key or a value. */
function cleanClientMeta(meta: JsonObject): JsonObject {
  return Object.fromEntries(
    Object.entries(meta)
      .map(([key, value]) => [key.trim(), value] as const)
      .filter(([key, value]) => key && textOf(value)),
  );
}
