/*
 * Defines the settings of a room, their defaults and the two operations that read and change them.
 * An update names one section and brings a patch. The sender's authority is checked first, then
 * readPatch tests each value against the rules of that section, and only a fully valid patch
 * reaches the room, which pushes the new settings to its members.
 */
import { forMember, type Operations, oneOf, Refusal, Reply, record, text } from './requests';
import { holds } from './rights';
import type { Member } from './room';

/**
 * Works for a single digit only: choice(3) accepts '0' to '3', but choice(10) would accept just
 * '0' and '1'.
 */
const choice = (max: number) => new RegExp(`^[0-${max}]$`);
const yesNo = choice(1);
const seconds = /^\d{1,4}$/;
/**
 * Accepts six hex digits after a #, a bare '1', or nothing at all.
 */
const colour = /^(#[0-9a-fA-F]{6}|1)?$/;
/**
 * The s flag lets the dot match line breaks, so any text passes and only MAX_LENGTH limits it.
 */
const line = /^.*$/su;
const MAX_LENGTH = 500;

/** What an administrator may change, section by section, and what each value must look like. */
const SECTIONS = {
  advanced: {
    master_add: yesNo,
    master_set: yesNo,
    disable_user1: line,
    url_setting: line,
    room_look_set: choice(2),
    room_look_msg: line,
  },
  private: { private_set: choice(3), alertset: yesNo },
  emoticons: {
    sml_1: yesNo,
    sml_2: yesNo,
    sml_3: yesNo,
    sml_4: yesNo,
    sml_5: yesNo,
    sml_allow: yesNo,
  },
  webcam: { cam_set1: choice(3), cam_set2: choice(3) },
  voice: {
    talk_setting: choice(4),
    talk_1: seconds,
    talk_2: seconds,
    talk_3: seconds,
    talk_4: seconds,
    talk_5: seconds,
  },
  style_mob: {
    titel_2: line,
    title_2: line,
    style_mob: colour,
    style_room: colour,
    color_1: colour,
  },
} as const;

type Sections = typeof SECTIONS;
/**
 * The union of the keys of all sections. RoomSettings requires each of them, so a key added to
 * SECTIONS does not compile until DEFAULT_SETTINGS has it too.
 */
type Key = { [S in keyof Sections]: keyof Sections[S] }[keyof Sections];
export type RoomSettings = Record<Key, string>;

const SECTION_NAMES = Object.keys(SECTIONS) as (keyof Sections)[];

export const DEFAULT_SETTINGS: RoomSettings = {
  master_add: '0',
  master_set: '0',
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

/** The checked changes of one section: all of the patch or, with a wrong value in it, nothing. */
function readPatch(section: keyof Sections, patch: Record<string, unknown>): Partial<RoomSettings> {
  const rules: Record<string, RegExp> = SECTIONS[section];
  return Object.fromEntries(
    Object.entries(patch).map(([key, value]) => {
      // Clients may send true for '1' and false for '0'; null becomes the empty string.
      const setting = typeof value === 'boolean' ? Number(value) : (value ?? '');
      const found = text(MAX_LENGTH)(setting, key).trim();
      // Without the hasOwn check, a key such as 'constructor' would find an inherited function
      // without a test method and end in a TypeError instead of a Refusal.
      if (!Object.hasOwn(rules, key) || !rules[key]?.test(found)) {
        throw new Refusal('BAD_SETTING', `${key}: not a valid setting`);
      }
      return [key, found];
    }),
  );
}

function mayChangeSettings({ authority }: Member): boolean {
  return ['owner', 'master'].includes(authority.source) || holds(authority, 'roomSettings');
}

export const settings: Operations = {
  ROOM_SETTINGS_GET: forMember(
    {},
    ({ room, member }) => new Reply('ROOM_SETTINGS_STATE', room.stateFor(member)),
  ),

  ROOM_SETTINGS_UPDATE: forMember(
    { kind: oneOf(...SECTION_NAMES), patch: record(20_000) },
    ({ room, member }, { kind, patch }) => {
      if (!mayChangeSettings(member)) {
        throw new Refusal('FORBIDDEN', 'Only masters and owners change the settings');
      }
      room.changeSettings(readPatch(kind, patch));
      return { room: room.settingsMap() };
    },
  ),
};
