/** Somebody who waits at the door of the room. */
export interface DoorRequestEntry {
  readonly requestId: string;
  readonly nameId: number;
  readonly nickname: string;
  /** Avatar icon code. */
  readonly icon: string;
  readonly ip: string;
  readonly deviceKey: string;
  readonly cpu: string;
  readonly message: string;
}
