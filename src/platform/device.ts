/** Information about the installed app, part of the data by which servers recognize the device. */
export interface PackageFacts {
  readonly packageName: string;
  readonly version: string;
  readonly buildNumber: string;
  /** The store that installed the app; "" if the device doesn't know it. */
  readonly installerStore: string;
  readonly buildSignature: string;
}

/** Features that apps can't use on every device. */
export type DeviceFeature = 'notifications' | 'vibration' | 'wakeLock';

export interface DeviceFacts {
  /**
   * Whether the app was loaded over HTTPS or from this device. Otherwise browsers block encryption, the
   * microphone, the camera and more.
   */
  readonly isPageSecure: boolean;
  /**
   * What is missing to use the feature: null if it is available, 'device' if it can't be used on this
   * device at all.
   */
  requirementFor(feature: DeviceFeature): 'https' | 'installation' | 'device' | null;
  readonly systemVersion: string;
  /** The device's language and region, such as "ar-EG". */
  readonly localeName: string;
  readonly timeZone: string;
  packageFacts(): Promise<PackageFacts>;
  /** The device's properties. Unknown values are left out. */
  description(): Promise<Readonly<Record<string, unknown>>>;
}
