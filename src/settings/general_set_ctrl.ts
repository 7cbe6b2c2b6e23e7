import { makeAutoObservable } from 'mobx';
import type { LanguageCode } from '../i18n/translations';
import type { Box, BoxValue } from '../platform/boxes';
import { DEFAULT_BOX } from '../platform/boxes';
import { platform } from '../platform/platform';
import { fromArgb, type HexColor, toArgb } from '../ui/colors';

export const SETTINGS_BOX = 'general_settings_box';

const POLICIES = ['all', 'members', 'none'] as const;
const AUDIO_MODES = ['voice', 'music', 'default'] as const;
const LANGUAGES = ['ar', 'en', 'fr'] as const satisfies readonly LanguageCode[];

/** Who may send the user private messages. */
export type PrivatePolicy = (typeof POLICIES)[number];
export type AudioProcessingMode = (typeof AUDIO_MODES)[number];

const BLACK: HexColor = '#000000';
export const MIN_FONT_SIZE = 11;
export const MAX_FONT_SIZE = 24;
const DEFAULT_FONT_SIZE = 18;

// What older versions gave a user who had chosen no style.
const OLD_FONT_SIZE = 33;
const OLD_TEXT_COLOR = 0xffd81b60;

// Each set once its change to an older box has been made.
const FONT_SIZE_MIGRATED = 'r29r1CanonicalFontSizeMigrated';
const MESSAGE_DEFAULTS_MIGRATED = 'r23WebMessageDefaultsMigrated';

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
] as const satisfies readonly (keyof GeneralSetCtrl)[];

type Key = (typeof KEYS)[number];

/** The settings that are on or off. */
export type SwitchSetting = Exclude<
  { [K in Key]: GeneralSetCtrl[K] extends boolean ? K : never }[Key],
  'hidePhotos'
>;

/**
 * The user's personal choices. A change counts for the whole app at once; only `save` keeps it for
 * the next start.
 */
export class GeneralSetCtrl {
  /** The one instance of the app; it holds the defaults until the stored values are loaded. */
  static readonly current = new GeneralSetCtrl();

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

  /** The flag that older versions had for chat media and profile photos together. */
  get hidePhotos(): boolean {
    return this.hideChatMedia || this.hideProfileImages;
  }

  setFontSize(size: number): void {
    this.fontSize = Math.min(Math.max(size, MIN_FONT_SIZE), MAX_FONT_SIZE);
  }

  /** Puts the defaults back, in memory only. */
  reset(): void {
    const fresh = new GeneralSetCtrl();
    for (const key of KEYS) {
      if (key !== 'hidePhotos') Object.assign(this, { [key]: fresh[key] });
    }
    this.nameColor = '#000000DD';
    this.welcomeText = 'أهلاً وسهلاً';
  }

  /** Takes over what the box holds; what it lacks or holds wrongly keeps its value. */
  restore(box: Box): void {
    this.lang = oneOf(LANGUAGES, box.read('lang'), this.lang);
    this.restoreFontSize(box);
    this.nameColor = color(box.read('nameColor'), this.nameColor);
    this.textColor = color(box.read('textColor'), this.textColor);
    this.replaceOldMessageDefaults(box);

    const policy = box.read('pmPolicy');
    this.pmPolicy = oneOf(POLICIES, policy === 'staff' ? 'members' : policy, 'all');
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

  /** Older versions counted the size in another unit, up to more than twice as large. */
  private restoreFontSize(box: Box): void {
    const size = number(box.read('fontSize')) ?? this.fontSize;
    const canonical = box.read(FONT_SIZE_MIGRATED) === true;
    this.setFontSize(!canonical && size > MAX_FONT_SIZE ? size / 2.2 : size);
    if (canonical) return;
    keep(box, 'fontSize', this.fontSize);
    keep(box, FONT_SIZE_MIGRATED, true);
  }

  /** Who never chose a style gets today's default in place of the large pink of older versions. */
  private replaceOldMessageDefaults(box: Box): void {
    if (box.read(MESSAGE_DEFAULTS_MIGRATED) === true) return;
    const size = number(box.read('fontSize')) ?? OLD_FONT_SIZE;
    const textColor = number(box.read('textColor')) ?? OLD_TEXT_COLOR;
    if (size === OLD_FONT_SIZE && textColor === OLD_TEXT_COLOR) {
      this.fontSize = DEFAULT_FONT_SIZE;
      this.textColor = BLACK;
      keep(box, 'fontSize', this.fontSize);
      keep(box, 'textColor', toArgb(this.textColor));
    }
    keep(box, MESSAGE_DEFAULTS_MIGRATED, true);
  }

  private isSwitch(key: Key): key is SwitchSetting {
    return key !== 'hidePhotos' && typeof this[key] === 'boolean';
  }

  private stored(key: Key): BoxValue {
    return key === 'nameColor' || key === 'textColor' ? toArgb(this[key]) : this[key];
  }

  /** Loads the stored settings. */
  static async bootPersistent(): Promise<void> {
    GeneralSetCtrl.current.restore(await platform.boxes.open(SETTINGS_BOX));
  }

  static currentRoomTextSize(): number {
    return GeneralSetCtrl.current.fontSize;
  }

  /** The colour of the user's own name in the chat, null while they have chosen none. */
  static customNameColor(): HexColor | null {
    const { useCustomNameColor, nameColor } = GeneralSetCtrl.current;
    return useCustomNameColor ? nameColor : null;
  }

  static audioProcessingModeValue(): AudioProcessingMode {
    return GeneralSetCtrl.current.audioProcessingMode;
  }

  /** What to ask of the microphone when it is opened. */
  static currentAudioConstraints(): Readonly<Record<string, boolean>> {
    const mode = GeneralSetCtrl.current.audioProcessingMode;
    if (mode === 'default') return {};
    const speech = mode === 'voice';
    return { echoCancellation: speech, noiseSuppression: speech, autoGainControl: speech };
  }

  static autoScrollEnabled = () => GeneralSetCtrl.current.autoScroll;
  static privateNotificationsEnabled = () => GeneralSetCtrl.current.privateNotifications;
  static roomWakeLockEnabled = () => GeneralSetCtrl.current.roomWakeLock;
  static showUserStatusEnabled = () => GeneralSetCtrl.current.showUserStatus;
  static showSystemMessagesEnabled = () => GeneralSetCtrl.current.showSystemMessages;
  static showJoinLeaveEnabled = () => GeneralSetCtrl.current.showJoinLeave;
  static showMessageTimeEnabled = () => GeneralSetCtrl.current.showMessageTime;
  static muteGeneralSoundsEnabled = () => GeneralSetCtrl.current.muteVoiceNoti;
  static autoAcceptCameraWatchEnabled = () => GeneralSetCtrl.current.autoAcceptCameraWatch;
  static hideGeneralPopupsEnabled = () => GeneralSetCtrl.current.hidePopup;
  static denyCallsEnabled = () => GeneralSetCtrl.current.denyCalls;
  static denyVideoCallsEnabled = () => GeneralSetCtrl.current.denyVideoCalls;
  static mutePrivateBadgesEnabled = () => GeneralSetCtrl.current.mutePmBadges;
  static hideMicControlsOnAcquireEnabled = () => GeneralSetCtrl.current.hideMicControlsOnAcquire;
  static hideProfileImagesEnabled = () => GeneralSetCtrl.current.hideProfileImages;
  static hideChatMediaEnabled = () => GeneralSetCtrl.current.hideChatMedia;

  /** Empties the row of recent smiles; a box that cannot be changed keeps it. */
  static async clearRecentEmojis(): Promise<void> {
    try {
      const box = await platform.boxes.open(DEFAULT_BOX);
      await box.remove('kestro_room_recent_emojis_v2');
    } catch {}
  }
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

/** Writes a migrated value; one that doesn't reach the device is migrated again at the next start. */
function keep(box: Box, key: string, value: BoxValue): void {
  box.write(key, value).catch(() => {});
}
