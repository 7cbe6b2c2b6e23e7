import { randomBytes } from 'node:crypto';
import type { Connection } from '../protocol/connection';
import type { Member, Origin } from '../rooms/member';
import type { Room } from '../rooms/room';
import type { VoiceClient } from '../voice/voice_relay';

export interface Identity {
  /** Generated for guests. That of a protected name has to be confirmed when a room is entered. */
  nameId: number;
  nickname: string;
  /** Whether the account that owns the name has confirmed it. */
  isConfirmed: boolean;
  avatarIcon: string;
  deviceType: string | undefined;
  origin: Origin;
}

/** The connection of one client, and who they claim to be. */
export class Session {
  readonly id = randomBytes(16).toString('hex');
  locale = '';
  identity?: Identity;
  voice?: VoiceClient;
  member?: Member;
  /** The pending request, if the client waits at a door. */
  waiting?: { room: Room; requestId: string };

  constructor(readonly connection: Connection) {}
}
