/** Somebody who waits at the door of the room. */
export interface DoorRequest {
  readonly requestId: string;
  readonly nameId: number;
  readonly nickname: string;
  readonly avatarIcon: string;
  readonly ip: string;
  readonly deviceKey: string;
  readonly cpu: string;
  readonly message: string;
}
