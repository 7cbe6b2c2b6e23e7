import { makeAutoObservable } from 'mobx';
import type { LanguageCode } from '../i18n/translations';
import type { Box, BoxValue } from '../platform/boxes';
import { platform } from '../platform/platform';
import { fromArgb, type HexColor, toArgb } from '../ui/colors';
import { SETTINGS_BOX } from './initial_language';

const POLICIES = ['all', 'members', 'none'] as const;
const AUDIO_MODES = ['voice', 'music', 'default'] as const;
const LANGUAGES = ['ar', 'en', 'fr'] as const satisfies readonly LanguageCode[];

/** Who may send the user private messages. */
type PrivatePolicy = (typeof POLICIES)[number];
export type AudioProcessingMode = (typeof AUDIO_MODES)[number];

const BLACK: HexColor = '#000000';
export const MIN_FONT_SIZE = 11;
export const MAX_FONT_SIZE = 24;
const DEFAULT_FONT_SIZE = 18;

/** The stored settings, in the order in which they are written. */
const KEYS = [
  'lang',
  'fontSize',
  'fontBold',
  'fontItalic',
  'nameColor',
  'useCustomNameColor',
  'textColor',
  'pmPolicy',
  'denyCalls',
  'denyVideoCalls',
  'autoAcceptCameraWatch',
  'roomWakeLock',
  'hidePhotos',
  'hideChatMedia',
  'hideProfileImages',
  'showMessageTime',
  'showUserStatus',
  'showJoinLeave',
  'showSystemMessages',
  'autoScroll',
  'vibration',
  'privateNotifications',
  'audioProcessingMode',
  'hideMicControlsOnAcquire',
  'muteVoiceNoti',
  'muteVipEnterSound',
  'hidePopup',
  'muteNameMentions',
  'forwardToPhone',
  'dropCallOnMic',
  'mutePmNotifications',
  'mutePmBadges',
  'autoWelcome',
  'welcomeText',
] as const satisfies readonly (keyof PersonalSettings)[];

type Key = (typeof KEYS)[number];

/** The settings that are on or off. */
export type SwitchSetting = Exclude<
  { [K in Key]: PersonalSettings[K] extends boolean ? K : never }[Key],
  'hidePhotos'
>;

/**
 * The user's personal choices. A change counts for the whole app at once; only `save` keeps it for
 * the next start.
 */
export class PersonalSettings {
  lang: LanguageCode = 'ar';

  // How the user's own messages look.
  fontSize = DEFAULT_FONT_SIZE;
  fontBold = false;
  fontItalic = false;
  nameColor: HexColor = BLACK;
  useCustomNameColor = false;
  textColor: HexColor = BLACK;

  // Who may reach the user.
  pmPolicy: PrivatePolicy = 'all';
  denyCalls = false;
  denyVideoCalls = false;
  autoAcceptCameraWatch = false;

  // What the room shows.
  roomWakeLock = true;
  hideChatMedia = false;
  hideProfileImages = false;
  showMessageTime = true;
  showUserStatus = true;
  showJoinLeave = true;
  showSystemMessages = true;
  autoScroll = true;
  hidePopup = false;

  // Alerts and sound.
  vibration = false;
  privateNotifications = true;
  audioProcessingMode: AudioProcessingMode = 'voice';
  hideMicControlsOnAcquire = false;
  muteVoiceNoti = false;
  muteVipEnterSound = false;
  muteNameMentions = false;
  forwardToPhone = false;
  dropCallOnMic = false;
  mutePmNotifications = false;
  mutePmBadges = false;

  autoWelcome = false;
  welcomeText = 'اهلا وسهلا نورتونا';

  constructor() {
    makeAutoObservable(this);
  }

  /** Stored beside the two that it stands for, and in their place where they are missing. */
  get hidePhotos(): boolean {
    return this.hideChatMedia || this.hideProfileImages;
  }

  setFontSize(size: number): void {
    this.fontSize = Math.min(Math.max(size, MIN_FONT_SIZE), MAX_FONT_SIZE);
  }

  /** Puts the defaults back, in memory only. */
  reset(): void {
    const fresh = new PersonalSettings();
    for (const key of KEYS) {
      if (key !== 'hidePhotos') Object.assign(this, { [key]: fresh[key] });
    }
    this.nameColor = '#000000DD';
    this.welcomeText = 'أهلاً وسهلاً';
  }

  /** Takes over what the box holds; what it lacks or holds wrongly keeps its value. */
  restore(box: Box): void {
    this.lang = oneOf(LANGUAGES, box.read('lang'), this.lang);
    this.setFontSize(number(box.read('fontSize')) ?? this.fontSize);
    this.nameColor = color(box.read('nameColor'), this.nameColor);
    this.textColor = color(box.read('textColor'), this.textColor);
    this.pmPolicy = oneOf(POLICIES, box.read('pmPolicy'), 'all');
    this.audioProcessingMode = oneOf(AUDIO_MODES, box.read('audioProcessingMode'), 'voice');

    const hidePhotos = box.read('hidePhotos') === true;
    this.hideChatMedia = hidePhotos;
    this.hideProfileImages = hidePhotos;
    for (const key of KEYS) {
      const value = box.read(key);
      if (this.isSwitch(key) && typeof value === 'boolean') this[key] = value;
    }

    const welcomeText = box.read('welcomeText');
    if (welcomeText !== undefined) this.welcomeText = String(welcomeText);
  }

  /** Stores every setting, each once the one before is on the device. */
  async save(): Promise<void> {
    const box = await platform.boxes.open(SETTINGS_BOX);
    for (const key of KEYS) await box.write(key, this.stored(key));
  }

  async saveAudioProcessingModeQuietly(mode: AudioProcessingMode): Promise<void> {
    this.audioProcessingMode = mode;
    const box = await platform.boxes.open(SETTINGS_BOX);
    await box.write('audioProcessingMode', mode);
  }

  private isSwitch(key: Key): key is SwitchSetting {
    return key !== 'hidePhotos' && typeof this[key] === 'boolean';
  }

  private stored(key: Key): BoxValue {
    return key === 'nameColor' || key === 'textColor' ? toArgb(this[key]) : this[key];
  }

  /** What to ask of the microphone when it is opened. */
  get audioConstraints(): Readonly<Record<string, boolean>> {
    if (this.audioProcessingMode === 'default') return {};
    const speech = this.audioProcessingMode === 'voice';
    return { echoCancellation: speech, noiseSuppression: speech, autoGainControl: speech };
  }
}

/** The user's settings; the defaults until the stored ones are loaded. */
export const personalSettings = new PersonalSettings();

export async function loadPersonalSettings(): Promise<void> {
  personalSettings.restore(await platform.boxes.open(SETTINGS_BOX));
}

function oneOf<Choice extends string>(
  choices: readonly Choice[],
  value: unknown,
  otherwise: Choice,
): Choice {
  return choices.find((choice) => choice === value) ?? otherwise;
}

function number(value: unknown): number | undefined {
  const text = String(value ?? '').trim();
  return text === '' || !Number.isFinite(Number(text)) ? undefined : Number(text);
}

function color(value: unknown, otherwise: HexColor): HexColor {
  const argb = number(value);
  return argb === undefined ? otherwise : fromArgb(argb);
}
