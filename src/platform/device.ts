/** Facts of the device and of the installed app that identify this installation. */
export interface PackageFacts {
  readonly packageName: string;
  readonly version: string;
  readonly buildNumber: string;
  /** "" where the device knows none. */
  readonly installerStore: string;
  readonly buildSignature: string;
}

/** What not every device lets an app do. */
export type Ability = 'notifications' | 'vibration' | 'wakeLock';

export interface DeviceFacts {
  /**
   * Whether the app came over HTTPS, or from this machine. Browsers keep encryption, the microphone,
   * the camera and more from any other page.
   */
  readonly isPageSecure: boolean;
  /** What would have to change first: null where the device can do it, 'device' where nothing helps. */
  needFor(ability: Ability): 'https' | 'installation' | 'device' | null;
  readonly systemVersion: string;
  /** Language and region, such as "ar-EG". */
  readonly localeName: string;
  readonly timeZone: string;
  packageFacts(): Promise<PackageFacts>;
  /** The device's description of itself; what it doesn't know is missing. */
  description(): Promise<Readonly<Record<string, unknown>>>;
}
