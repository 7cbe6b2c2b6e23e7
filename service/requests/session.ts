import { randomBytes } from 'node:crypto';
import type { Connection } from '../protocol/connection';
import type { Member, Origin } from '../rooms/member';
import type { Room } from '../rooms/room';
import type { VoiceLine } from '../voice/voice_relay';

export interface Identity {
  /** Generated for guests; for a protected name its own, which the entry into a room must confirm. */
  nameId: number;
  nickname: string;
  /** Whether the account that owns the name has said that it is them. */
  isConfirmed: boolean;
  avatarIcon: string;
  deviceType: string | undefined;
  origin: Origin;
}

/** One client's connection and who it says it is. */
export class Session {
  readonly id = randomBytes(16).toString('hex');
  locale = '';
  identity?: Identity;
  voice?: VoiceLine;
  member?: Member;
  /** The request with which the client waits at a door. */
  waiting?: { room: Room; requestId: string };

  constructor(readonly connection: Connection) {}
}
