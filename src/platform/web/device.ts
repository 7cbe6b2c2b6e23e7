import { version } from '../../../package.json';
import type { Ability, DeviceFacts, PackageFacts } from '../device';

/** What some browsers tell about the device beyond the user agent text. */
interface UserAgentData {
  getHighEntropyValues(hints: string[]): Promise<Record<string, unknown>>;
}

export class WebDevice implements DeviceFacts {
  readonly isPageSecure = isSecureContext;
  /** Such as "Linux; Android 10; K": the system's part of the browser's introduction. */
  readonly systemVersion = /\(([^)]*)\)/.exec(navigator.userAgent)?.[1] ?? '';
  readonly localeName = navigator.language;

  constructor(private readonly build: number) {}

  /** Browsers take long to find it out, and only a room asks for it. */
  get timeZone(): string {
    return Intl.DateTimeFormat().resolvedOptions().timeZone;
  }

  needFor(ability: Ability) {
    const abilities = {
      notifications: 'Notification' in window && 'serviceWorker' in navigator,
      vibration: 'vibrate' in navigator,
      wakeLock: 'wakeLock' in navigator,
    };
    if (abilities[ability]) return null;
    if (ability === 'vibration') return 'device';
    if (!this.isPageSecure) return 'https';
    // Browsers with this mark have notifications only for apps on the home screen, older ones not there either.
    const { standalone } = navigator as { standalone?: boolean };
    return ability === 'notifications' && standalone === false ? 'installation' : 'device';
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

  /** Only what stays the same when the browser is updated: the device is recognised by it. */
  async description(): Promise<Readonly<Record<string, unknown>>> {
    const { userAgentData } = navigator as { userAgentData?: UserAgentData };
    const hints = await userAgentData?.getHighEntropyValues(['model', 'architecture', 'bitness']);
    const { brands: _, ...stableHints } = hints ?? {};
    return { ...stableHints, processors: navigator.hardwareConcurrency };
  }
}
