import { randomBytes } from 'node:crypto';
import type { Connection } from '../protocol/connection';
import type { Member, Origin } from '../rooms/member';
import type { Room } from '../rooms/room';
import type { AccountSession } from '../state/account_sessions';
import type { VoiceClient } from '../voice/voice_relay';

export interface Identity {
  /** Generated for guests. The id of a protected name has to be confirmed when the user enters a room. */
  nameId: number;
  nickname: string;
  /** The account session that has confirmed the name, if any. If the user ends it, the connection is closed. */
  accountSession: AccountSession | undefined;
  avatarIcon: string;
  deviceType: string | undefined;
  origin: Origin;
}

/** The connection of one client, and the identity that the client claims. */
export class Session {
  readonly id = randomBytes(16).toString('hex');
  locale = '';
  identity?: Identity;
  voice?: VoiceClient;
  member?: Member;
  /** The pending request to enter, if the client is waiting at a door. */
  waiting?: { room: Room; requestId: string };

  constructor(readonly connection: Connection) {}
}
