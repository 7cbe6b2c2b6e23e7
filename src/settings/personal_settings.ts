import { makeAutoObservable } from 'mobx';
import type { LanguageCode } from '../i18n/translations';
import type { StorageArea, StoredValue } from '../platform/device_storage';
import { platform } from '../platform/platform';
import { limitFontSize } from '../text/font_size';
import { fromArgb, type HexColor, toArgb } from '../ui/colors';
import { SETTINGS_AREA } from './initial_language';

const POLICIES = ['all', 'members', 'none'] as const;
const AUDIO_MODES = ['voice', 'music', 'default'] as const;
const LANGUAGES = ['ar', 'en', 'fr'] as const satisfies readonly LanguageCode[];

/** Who may send private messages to the user. */
type PrivatePolicy = (typeof POLICIES)[number];
export type AudioProcessingMode = (typeof AUDIO_MODES)[number];

const BLACK: HexColor = '#000000';
const DEFAULT_FONT_SIZE = 18;

/** Converts a stored value; returns undefined if it is invalid. */
type Reader<Value> = (value: unknown) => Value | undefined;

const booleanOf: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined);

/** A reader for each stored setting, in the order in which the settings are written. */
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
  // Read by `restore`, before the two settings that it combines.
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

/** The names of all stored settings. */
export type Setting = {
  [Name in keyof PersonalSettings]: PersonalSettings[Name] extends StoredValue ? Name : never;
}[Exclude<keyof PersonalSettings, 'audioConstraints'>];

/** The names of the settings that can be switched on and off. */
export type SwitchSetting = Exclude<
  { [Name in Setting]: PersonalSettings[Name] extends boolean ? Name : never }[Setting],
  'hidePhotos'
>;

/**
 * The user's personal settings. A change applies to the whole app immediately, but only `save`
 * keeps it for the next start.
 */
export class PersonalSettings {
  lang: LanguageCode = 'ar';

  // The style of the user's own messages.
  fontSize = DEFAULT_FONT_SIZE;
  fontBold = false;
  fontItalic = false;
  nameColor: HexColor = BLACK;
  useCustomNameColor = false;
  textColor: HexColor = BLACK;

  // Who may contact the user.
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

  /**
   * Whether any photos are hidden. The stored value is the default for the two settings that this
   * one combines.
   */
  get hidePhotos(): boolean {
    return this.hideChatMedia || this.hideProfileImages;
  }

  setFontSize(size: number): void {
    this.fontSize = limitFontSize(size);
  }

  /** Restores the defaults without saving them. */
  reset(): void {
    const defaults = new PersonalSettings();
    for (const name of SETTINGS) if (READERS[name]) Object.assign(this, { [name]: defaults[name] });
    this.nameColor = '#000000DD';
    this.welcomeText = 'أهلاً وسهلاً';
  }

  /**
   * Loads the stored settings. Missing and invalid ones keep their current value, except the two
   * that `hidePhotos` combines, which get the stored value of `hidePhotos`.
   */
  restore(area: StorageArea): void {
    const hidePhotos = area.read('hidePhotos') === true;
    this.hideChatMedia = hidePhotos;
    this.hideProfileImages = hidePhotos;
    for (const name of SETTINGS) this.restoreSetting(name, area);
  }

  /** Adopts settings saved in another tab, which the next `save` here would otherwise overwrite. */
  follow(area: StorageArea): void {
    for (const name of SETTINGS)
      area.onChangeElsewhere(name, () => this.restoreSetting(name, area));
  }

  private restoreSetting(name: Setting, area: StorageArea): void {
    const value = READERS[name]?.(area.read(name));
    if (value !== undefined) Object.assign(this, { [name]: value });
  }

  /** Saves the settings one after another. Resolves with true if the device stores them permanently. */
  async save(): Promise<boolean> {
    const area = await platform.storage.open(SETTINGS_AREA);
    for (const name of SETTINGS) await area.write(name, this.toStoredValue(name));
    return area.isPersistent;
  }

  async saveAudioProcessingMode(mode: AudioProcessingMode): Promise<void> {
    this.audioProcessingMode = mode;
    const area = await platform.storage.open(SETTINGS_AREA);
    await area.write('audioProcessingMode', mode);
  }

  private toStoredValue(name: Setting): StoredValue {
    return name === 'nameColor' || name === 'textColor' ? toArgb(this[name]) : this[name];
  }

  /** The constraints for opening the microphone. */
  get audioConstraints(): Readonly<Record<string, boolean>> {
    if (this.audioProcessingMode === 'default') return {};
    const isVoice = this.audioProcessingMode === 'voice';
    return { echoCancellation: isVoice, noiseSuppression: isVoice, autoGainControl: isVoice };
  }
}

/** The user's settings. They have default values until `loadPersonalSettings` has finished. */
export const personalSettings = new PersonalSettings();

export async function loadPersonalSettings(): Promise<void> {
  const area = await platform.storage.open(SETTINGS_AREA);
  personalSettings.restore(area);
  personalSettings.follow(area);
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
  return size === undefined ? undefined : limitFontSize(size);
}

function colorOf(value: unknown): HexColor | undefined {
  const argb = numberOf(value);
  return argb === undefined ? undefined : fromArgb(argb);
}
