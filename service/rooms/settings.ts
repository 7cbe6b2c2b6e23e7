import { text } from '../protocol/fields';
import { Refusal } from '../protocol/refusal';
import { ADMIN_RANK, MEMBER_RANK, OWNER_RANK } from './rights';

const digitUpTo = (max: number) => new RegExp(`^[0-${max}]$`);
const flag = digitUpTo(1);
const seconds = /^\d{1,4}$/;
const color = /^(#[0-9a-fA-F]{6}|1)?$/;
const anyText = /^.*$/su;
/** Clients allow 4096 characters. Some of them are escaped, and take four characters each. */
const MAX_LENGTH = 16_384;

/** The settings that an administrator may change, by section, each with a pattern for its valid values. */
const SECTIONS = {
  advanced: {
    master_add: flag,
    master_set: flag,
    disable_user1: anyText,
    url_setting: anyText,
    room_look_set: digitUpTo(2),
    room_look_msg: anyText,
  },
  private: { private_set: digitUpTo(3), alertset: flag },
  emoticons: {
    sml_1: flag,
    sml_2: flag,
    sml_3: flag,
    sml_4: flag,
    sml_5: flag,
    sml_allow: flag,
  },
  webcam: { cam_set1: digitUpTo(3), cam_set2: digitUpTo(3) },
  voice: {
    talk_setting: digitUpTo(4),
    talk_1: seconds,
    talk_2: seconds,
    talk_3: seconds,
    talk_4: seconds,
    talk_5: seconds,
  },
  style_mob: {
    titel_2: anyText,
    title_2: anyText,
    style_mob: color,
    style_room: color,
    color_1: color,
  },
} as const;

type Sections = typeof SECTIONS;
type Key = { [S in keyof Sections]: keyof Sections[S] }[keyof Sections];

/** The settings as clients read and change them: a short string for each key. */
export type SettingValues = Record<Key, string>;
export type SettingsSection = keyof Sections;
export const sectionOf = (key: string): SettingsSection | undefined =>
  SETTINGS_SECTIONS.find((section) => Object.hasOwn(SECTIONS[section], key));
export const SETTINGS_SECTIONS = Object.keys(SECTIONS) as SettingsSection[];

const DEFAULTS: SettingValues = {
  master_add: '1',
  master_set: '1',
  disable_user1: '',
  url_setting: '',
  room_look_set: '0',
  room_look_msg: '',
  private_set: '0',
  alertset: '0',
  sml_1: '1',
  sml_2: '1',
  sml_3: '1',
  sml_4: '1',
  sml_5: '1',
  sml_allow: '1',
  cam_set1: '0',
  cam_set2: '0',
  talk_setting: '0',
  talk_1: '400',
  talk_2: '400',
  talk_3: '400',
  talk_4: '400',
  talk_5: '400',
  titel_2: '',
  title_2: '',
  style_mob: '#808080',
  style_room: '#808080',
  color_1: '#808080',
};

/** Who may do something in a room. */
export type Policy = 'everybody' | 'members' | 'admins' | 'nobody';
const POLICIES: readonly (Policy | undefined)[] = ['everybody', 'members', 'admins', 'nobody'];
const policyOf = (value: string): Policy => POLICIES[Number(value)] ?? 'everybody';

export function allows(policy: Policy, rank: number): boolean {
  const lowest = { everybody: 0, members: MEMBER_RANK, admins: ADMIN_RANK, nobody: Infinity };
  return rank >= lowest[policy];
}

/** Like `allows`, but the owner may use the mic and the camera even if nobody else may. */
export const allowsMicOrCamera = (policy: Policy, rank: number): boolean =>
  rank >= OWNER_RANK || allows(policy, rank);

export type RoomLock = 'open' | 'closed' | 'door';
const LOCKS: readonly (RoomLock | undefined)[] = ['open', 'closed', 'door'];

export class RoomSettings {
  private readonly values: SettingValues;

  constructor(values: Partial<SettingValues> = {}) {
    this.values = { ...DEFAULTS, ...values };
  }

  get canMastersAddMasters(): boolean {
    return this.values.master_add === '1';
  }

  get canMastersChangeSettings(): boolean {
    return this.values.master_set === '1';
  }

  get hasFourSeats(): boolean {
    return this.values.talk_setting === '4';
  }

  get talkPolicy(): Policy {
    return policyOf(this.values.talk_setting);
  }

  get cameraPolicy(): Policy {
    return policyOf(this.values.cam_set1);
  }

  /** Who may ask to watch a camera. Its owner still decides. */
  get cameraWatchPolicy(): Policy {
    return policyOf(this.values.cam_set2);
  }

  get privatePolicy(): Policy {
    return policyOf(this.values.private_set);
  }

  get warningsBlocked(): boolean {
    return this.values.alertset === '1';
  }

  get lock(): RoomLock {
    return LOCKS[Number(this.values.room_look_set)] ?? 'open';
  }

  get lockMessage(): string {
    return this.values.room_look_msg;
  }

  /** The time limit for a turn at the mic in seconds; 0 for no limit. */
  talkSeconds(rank: number): number {
    const { talk_1, talk_2, talk_3, talk_4, talk_5 } = this.values;
    return Number([talk_1, talk_2, talk_3, talk_4, talk_5][Math.min(rank, 4)]);
  }

  /** Changes the settings of one section. If one value is invalid, nothing changes. */
  change(section: SettingsSection, patch: Record<string, unknown>): void {
    const rules: Record<string, RegExp> = SECTIONS[section];
    const changes = Object.entries(patch).map(([key, value]) => {
      const raw = typeof value === 'boolean' ? Number(value) : (value ?? '');
      const normalized = text(MAX_LENGTH)(raw, key).trim();
      if (!Object.hasOwn(rules, key) || !rules[key]?.test(normalized)) {
        throw new Refusal('BAD_SETTING', `${key}: not a valid setting`);
      }
      return [key, normalized];
    });
    Object.assign(this.values, Object.fromEntries(changes));
  }

  toJSON(): SettingValues {
    return this.values;
  }
}
