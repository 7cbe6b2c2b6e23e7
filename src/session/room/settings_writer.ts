import type { RoomSettings } from '../../model/room_settings';
import { decodeEntities } from '../../text/html_pieces';
import { type Data, textOf } from '../../text/lenient';
import { LOCKS, TALK_POLICIES } from './settings_reader';

/** How a welcome keeps its lines. */
const LINE_BREAK = '↕↕↕';

const digit = (isOn: boolean) => (isOn ? '1' : '0');
const policy = (value: RoomSettings['talkPolicy']) => String(TALK_POLICIES.indexOf(value));
/** Whoever reads them as HTML takes no text for a tag; all else stays as it was typed. */
const withoutTags = (text: string) => text.replaceAll('<', '&lt;').replaceAll('>', '&gt;');
/** Older clients cut texts at these. */
const line = (text: string) => withoutTags(text.replace(/\*Sfile?|<Mv\(@\)Mv>/g, ' ').trim());
/** An address can say the same without brackets, and must keep its "&". */
const address = (text: string) => text.trim().replace(/[<>]/g, encodeURIComponent);

/** The settings are saved section by section: what each of them sends, named as it travels. */
const SECTIONS = {
  style_mob: ({ welcomeText, color }: RoomSettings) => {
    const welcome = withoutTags(welcomeText.trim()).replaceAll('\n', LINE_BREAK);
    const style = color.toLowerCase();
    return {
      titel_2: welcome,
      title_2: welcome,
      style_mob: style,
      style_room: style,
      color_1: style,
    };
  },
  voice: (settings: RoomSettings) => ({
    talk_setting: policy(settings.talkPolicy),
    talk_1: String(settings.guestTalkSeconds),
    talk_2: String(settings.memberTalkSeconds),
    talk_3: String(settings.adminTalkSeconds),
    talk_4: String(settings.superAdminTalkSeconds),
    talk_5: String(settings.masterTalkSeconds),
  }),
  webcam: ({ cameraPolicy, cameraViewPolicy }: RoomSettings) => ({
    cam_set1: policy(cameraPolicy),
    cam_set2: policy(cameraViewPolicy),
  }),
  emoticons: ({ smileGroupsAllowed, smilesAllowed }: RoomSettings) => ({
    ...Object.fromEntries(smileGroupsAllowed.map((isOn, i) => [`sml_${i + 1}`, digit(isOn)])),
    sml_allow: digit(smilesAllowed),
  }),
  private: ({ privatePolicy, warningsBlocked }: RoomSettings) => ({
    private_set: policy(privatePolicy),
    alertset: digit(warningsBlocked),
  }),
  advanced: (settings: RoomSettings) => ({
    master_add: digit(settings.canAddMasters),
    master_set: digit(settings.masterSettingsEnabled),
    disable_user1: line(settings.description),
    url_setting: address(settings.externalImageUrl),
    room_look_set: String(LOCKS.indexOf(settings.lock)),
    room_look_msg: line(settings.lockMessage),
  }),
} satisfies Record<string, (settings: RoomSettings) => Data>;

export type SettingsSection = keyof typeof SECTIONS;

export function writeSection(section: SettingsSection, settings: RoomSettings): Data {
  return SECTIONS[section](settings);
}

/** One setting alone, by the name under which it travels. */
export function writeSetting(key: string, settings: RoomSettings): string {
  const sections: readonly ((settings: RoomSettings) => Data)[] = Object.values(SECTIONS);
  return textOf(sections.map((write) => write(settings)[key]).find((value) => value !== undefined));
}

/** A text of the settings as somebody typed it. */
export function asTyped(text: string): string {
  return decodeEntities(text.replace(/↕↕↕|<br>/g, '\n'));
}
