import { version } from '../../../package.json';
import type { DeviceFacts, DeviceFeature, PackageFacts } from '../device';

/** Device information that some browsers provide in addition to the user agent string. */
interface UserAgentData {
  getHighEntropyValues(hints: string[]): Promise<Record<string, unknown>>;
}

export class WebDevice implements DeviceFacts {
  readonly isPageSecure = isSecureContext;
  /** The system's part of the user agent string, such as "Linux; Android 10; K". */
  readonly systemVersion = /\(([^)]*)\)/.exec(navigator.userAgent)?.[1] ?? '';
  readonly localeName = navigator.language;

  constructor(private readonly build: number) {}

  /** Determined only when needed, because this takes browsers a long time. */
  get timeZone(): string {
    return Intl.DateTimeFormat().resolvedOptions().timeZone;
  }

  requirementFor(feature: DeviceFeature) {
    const isSupported = {
      notifications: 'Notification' in window && 'serviceWorker' in navigator,
      vibration: 'vibrate' in navigator,
      wakeLock: 'wakeLock' in navigator,
    };
    if (isSupported[feature]) return null;
    if (feature === 'vibration') return 'device';
    if (!this.isPageSecure) return 'https';
    // Browsers with the `standalone` property support notifications only in apps on the home screen, and
    // older versions not even there.
    const { standalone } = navigator as { standalone?: boolean };
    return feature === 'notifications' && standalone === false ? 'installation' : 'device';
  }

  async packageFacts(): Promise<PackageFacts> {
    return {
      packageName: 'kestro.chat.web',
      version,
      buildNumber: String(this.build),
      installerStore: '',
      buildSignature: '',
    };
  }

  /** Contains only properties that survive browser updates, because they are used to recognize the device. */
  async description(): Promise<Readonly<Record<string, unknown>>> {
    const { userAgentData } = navigator as { userAgentData?: UserAgentData };
    const hints = await userAgentData?.getHighEntropyValues(['model', 'architecture', 'bitness']);
    const { brands: _, ...stableHints } = hints ?? {};
    return { ...stableHints, processors: navigator.hardwareConcurrency };
  }
}
