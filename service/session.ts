import { randomBytes } from 'node:crypto';
import type { Member, Origin, Room } from './room';
import type { VoiceLine } from './voice_relay';
import type { Connection } from './wire';

export interface Identity {
  /** Generated for guests; for a protected name its own, which the entry into a room must confirm. */
  nameId: number;
  nickname: string;
  icon: string;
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
