/** Facts about the device and the installed app that identify this installation. */
export interface PackageFacts {
  readonly packageName: string;
  readonly version: string;
  readonly buildNumber: string;
  /** "" if the device doesn't know it. */
  readonly installerStore: string;
  readonly buildSignature: string;
}

/** Features that not every device offers to apps. */
export type DeviceFeature = 'notifications' | 'vibration' | 'wakeLock';

export interface DeviceFacts {
  /**
   * Whether the app was loaded over HTTPS or from this device. Otherwise browsers block encryption,
   * the microphone, the camera and more.
   */
  readonly isPageSecure: boolean;
  /** What the feature still needs: null if it is available, 'device' if nothing on this device would help. */
  requirementFor(feature: DeviceFeature): 'https' | 'installation' | 'device' | null;
  readonly systemVersion: string;
  /** Language and region, such as "ar-EG". */
  readonly localeName: string;
  readonly timeZone: string;
  packageFacts(): Promise<PackageFacts>;
  /** The device's description of itself. Unknown values are missing. */
  description(): Promise<Readonly<Record<string, unknown>>>;
}
