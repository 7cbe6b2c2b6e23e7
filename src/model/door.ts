import type { Named } from './nicknames';

/** A person who is waiting at the door of the room. */
export interface DoorRequest extends Named {
  readonly requestId: string;
  readonly nameId: number;
  readonly avatarIcon: string;
  readonly ip: string;
  readonly deviceKey: string;
  readonly cpu: string;
  readonly message: string;
}
