import type { RoomLock } from './directory';

/** Who may do something; members count in the admins. */
export type Policy = 'everybody' | 'members' | 'admins' | 'nobody';

/** The settings of a room as its server told them last. */
export interface RoomSettings {
  readonly nameAr: string;
  readonly nameEn: string;
  readonly capacity: number;
  readonly number: string;
  readonly welcomeText: string;
  /** As told: it may be no colour. */
  readonly color: string;
  /** With four seats everybody may talk, and nobody queues. */
  readonly talkPolicy: Policy | 'fourSeats';
  readonly guestTalkSeconds: number;
  readonly memberTalkSeconds: number;
  readonly adminTalkSeconds: number;
  readonly superAdminTalkSeconds: number;
  readonly masterTalkSeconds: number;
  readonly cameraPolicy: Policy;
  /** Who may watch others, if these let them. */
  readonly cameraViewPolicy: Policy;
  readonly privatePolicy: Policy;
  /** By the group's place in the smile panel; null where only others are told. */
  readonly smileGroupsAllowed: readonly (boolean | null)[];
  readonly smilesAllowed: boolean;
  readonly canAddMasters: boolean;
  readonly masterSettingsEnabled: boolean;
  readonly lock: RoomLock;
  readonly lockMessage: string;
  readonly externalImageUrl: string;
  readonly description: string;
  readonly warningsBlocked: boolean;
}

/** What a room allows before it has told anything. */
export const DEFAULT_ROOM_SETTINGS: RoomSettings = {
  nameAr: '',
  nameEn: '',
  capacity: 0,
  number: '',
  welcomeText: '',
  color: '',
  talkPolicy: 'everybody',
  guestTalkSeconds: 0,
  memberTalkSeconds: 0,
  adminTalkSeconds: 0,
  superAdminTalkSeconds: 0,
  masterTalkSeconds: 0,
  cameraPolicy: 'everybody',
  cameraViewPolicy: 'everybody',
  privatePolicy: 'everybody',
  smileGroupsAllowed: [true, true, true, true, true],
  smilesAllowed: true,
  canAddMasters: false,
  masterSettingsEnabled: false,
  lock: 'open',
  lockMessage: '',
  externalImageUrl: '',
  description: '',
  warningsBlocked: false,
};
