import { makeAutoObservable } from 'mobx';
import type { LanguageCode } from '../i18n/translations';
import type { BoxValue, StorageBox } from '../platform/device_storage';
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

/** What a stored value says; undefined when it says nothing. */
type Reader<Value> = (value: unknown) => Value | undefined;

const booleanOf: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);

/** What is stored, in the order in which it is written, and how each is read again. */
const READERS = {
  lang: oneOf(LANGUAGES),
  fontSize: fontSizeOf,
  fontBold: booleanOf,
  fontItalic: booleanOf,
  nameColor: colorOf,
  useCustomNameColor: booleanOf,
  textColor: colorOf,
  pmPolicy: oneOf(POLICIES),
  denyCalls: booleanOf,
  denyVideoCalls: booleanOf,
  autoAcceptCameraWatch: booleanOf,
  roomWakeLock: booleanOf,
  // Read before the two that it stands for.
  hidePhotos: null,
  hideChatMedia: booleanOf,
  hideProfileImages: booleanOf,
  showMessageTime: booleanOf,
  showUserStatus: booleanOf,
  showJoinLeave: booleanOf,
  showSystemMessages: booleanOf,
  autoScroll: booleanOf,
  vibration: booleanOf,
  privateNotifications: booleanOf,
  audioProcessingMode: oneOf(AUDIO_MODES),
  hideMicControlsOnAcquire: booleanOf,
  muteVoiceNoti: booleanOf,
  muteVipEnterSound: booleanOf,
  hidePopup: booleanOf,
  muteNameMentions: booleanOf,
  forwardToPhone: booleanOf,
  dropCallOnMic: booleanOf,
  mutePmNotifications: booleanOf,
  mutePmBadges: booleanOf,
  autoWelcome: booleanOf,
  welcomeText: textOf,
} satisfies { readonly [Name in Setting]: Reader<PersonalSettings[Name]> | null };

const SETTINGS = Object.keys(READERS) as Setting[];

/** All that the class below holds, but what follows from it. */
export type Setting = {
  [Name in keyof PersonalSettings]: PersonalSettings[Name] extends BoxValue ? Name : never;
}[Exclude<keyof PersonalSettings, 'audioConstraints'>];

/** The settings that are on or off. */
export type SwitchSetting = Exclude<
  { [Name in Setting]: PersonalSettings[Name] extends boolean ? Name : never }[Setting],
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
    this.fontSize = withinLimits(size);
  }

  /** Puts the defaults back, in memory only. */
  reset(): void {
    const defaults = new PersonalSettings();
    for (const name of SETTINGS) if (READERS[name]) Object.assign(this, { [name]: defaults[name] });
    this.nameColor = '#000000DD';
    this.welcomeText = 'أهلاً وسهلاً';
  }

  /** Takes over what the box holds; what it lacks or holds wrongly keeps its value. */
  restore(box: StorageBox): void {
    const hidePhotos = box.read('hidePhotos') === true;
    this.hideChatMedia = hidePhotos;
    this.hideProfileImages = hidePhotos;
    for (const name of SETTINGS) this.restoreSetting(name, box);
  }

  /** What another page saves holds here, too: saving here would undo it otherwise. */
  follow(box: StorageBox): void {
    for (const name of SETTINGS) box.onChangeElsewhere(name, () => this.restoreSetting(name, box));
  }

  private restoreSetting(name: Setting, box: StorageBox): void {
    const value = READERS[name]?.(box.read(name));
    if (value !== undefined) Object.assign(this, { [name]: value });
  }

  /** Stores every setting, each once the one before is on the device. Resolves with whether that keeps them. */
  async save(): Promise<boolean> {
    const box = await platform.storage.open(SETTINGS_BOX);
    for (const name of SETTINGS) await box.write(name, this.toStoredValue(name));
    return box.isPersistent;
  }

  async saveAudioProcessingModeQuietly(mode: AudioProcessingMode): Promise<void> {
    this.audioProcessingMode = mode;
    const box = await platform.storage.open(SETTINGS_BOX);
    await box.write('audioProcessingMode', mode);
  }

  private toStoredValue(name: Setting): BoxValue {
    return name === 'nameColor' || name === 'textColor' ? toArgb(this[name]) : this[name];
  }

  /** What to ask of the microphone when it is opened. */
  get audioConstraints(): Readonly<Record<string, boolean>> {
    if (this.audioProcessingMode === 'default') return {};
    const isVoice = this.audioProcessingMode === 'voice';
    return { echoCancellation: isVoice, noiseSuppression: isVoice, autoGainControl: isVoice };
  }
}

/** The user's settings; the defaults until the stored ones are loaded. */
export const personalSettings = new PersonalSettings();

export async function loadPersonalSettings(): Promise<void> {
  const box = await platform.storage.open(SETTINGS_BOX);
  personalSettings.restore(box);
  personalSettings.follow(box);
}

function oneOf<Choice extends string>(choices: readonly Choice[]): Reader<Choice> {
  return (value) => choices.find((choice) => choice === value);
}

function textOf(value: unknown): string | undefined {
  return value === undefined ? undefined : String(value);
}

function numberOf(value: unknown): number | undefined {
  const text = String(value ?? '').trim();
  return text === '' || !Number.isFinite(Number(text)) ? undefined : Number(text);
}

function fontSizeOf(value: unknown): number | undefined {
  const size = numberOf(value);
  return size === undefined ? undefined : withinLimits(size);
}

function withinLimits(size: number): number {
  return Math.min(Math.max(size, MIN_FONT_SIZE), MAX_FONT_SIZE);
}

function colorOf(value: unknown): HexColor | undefined {
  const argb = numberOf(value);
  return argb === undefined ? undefined : fromArgb(argb);
}
