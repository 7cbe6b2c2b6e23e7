import { isoTimestamp } from '../shared/iso_timestamp';
import type { Member } from './member';

/** Codes that clients translate. Any other action is shown unchanged. */
export const STAFF_ACTIONS = {
  unmute: '0',
  addAccount: '1',
  editAccount: '2',
  deleteAccount: '3',
  style_mob: '4',
  voice: '5',
  webcam: '6',
  emoticons: '7',
  private: '8',
  advanced: '9',
  ban: '10',
  unban: '11',
  mute: '12',
} as const;

/** The person who carries out an action: a member of the room, or its owner, who can also act from outside. */
export type Actor = Pick<Member, 'nickname' | 'nameId' | 'origin' | 'authority'>;

const MAX_ACTIONS = 2000;

/** The actions of a room's staff, newest first. */
export class StaffLog {
  private entries: object[] = [];

  add({ nickname, origin }: Actor, action: string, target = '', details = ''): void {
    const network = /^\d+\.\d+(?=\.)/.exec(origin.address)?.[0];
    const ip = network ? `${network}.***.***` : '';
    const time = isoTimestamp(Date.now());
    this.entries.unshift({ admin: nickname, action, target, details, time, ip });
    this.entries.length = Math.min(this.entries.length, MAX_ACTIONS);
  }

  clear(): void {
    this.entries = [];
  }

  latest(from: number, to: number): readonly object[] {
    return this.entries.slice(from, to);
  }
}
