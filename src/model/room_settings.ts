import type { RoomLock } from './directory';

/** Who is allowed to do something. `members` includes the admins. */
export type Policy = 'everybody' | 'members' | 'admins' | 'nobody';

/** The settings of a room as last reported by its server. */
export interface RoomSettings {
  readonly nameAr: string;
  readonly nameEn: string;
  readonly capacity: number;
  readonly number: string;
  readonly welcomeText: string;
  /** The color as received from the server; may be invalid. */
  readonly color: string;
  /** With `fourSeats`, everybody may speak and there is no queue. */
  readonly talkPolicy: Policy | 'fourSeats';
  readonly guestTalkSeconds: number;
  readonly memberTalkSeconds: number;
  readonly adminTalkSeconds: number;
  readonly superAdminTalkSeconds: number;
  readonly masterTalkSeconds: number;
  readonly cameraPolicy: Policy;
  /** Who may watch the cameras of other members, with their permission. */
  readonly cameraViewPolicy: Policy;
  readonly privatePolicy: Policy;
  /**
   * Whether each group of smiles is allowed, in the order of the smile panel. The last two groups
   * share one setting. null if the server hasn't sent the setting.
   */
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

/** The settings that are assumed until the server has sent the actual ones. */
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
