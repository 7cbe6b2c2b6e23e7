import { timeSince } from '../platform/clock';
import { platform } from '../platform/platform';
import { isJsonObject, objectOf, pickText } from '../text/lenient_json';
import { fetchPublicConfig } from './public_config';

const CACHE_MS = 300_000;

/** How users can reach support; "" for a channel that doesn't exist. */
export interface SupportContacts {
  readonly email: string;
  readonly whatsapp: string;
  readonly telegram: string;
  readonly facebook: string;
  readonly instagram: string;
}

export class SupportContactsCache {
  private contacts: SupportContacts | null = null;
  private loadedAt = Number.NEGATIVE_INFINITY;

  /** Loads the contacts. If that fails, resolves with the last known ones, or null if there are none. */
  async load(): Promise<SupportContacts | null> {
    if (!this.contacts || timeSince(platform.clock, this.loadedAt) >= CACHE_MS) {
      try {
        this.contacts = readContacts(await fetchPublicConfig());
      } catch {
        // The next load tries again or, if there are known contacts, the next one after `CACHE_MS`.
      }
      this.loadedAt = platform.clock.now();
    }
    return this.contacts;
  }
}

export const supportContacts = new SupportContactsCache();

function readContacts(config: unknown): SupportContacts {
  const top = objectOf(config);
  const root = isJsonObject(top.data) ? top.data : top;
  const sections = [root.support, root.contacts, root.socials, root].map(objectOf);
  const pick = (...keys: string[]) =>
    sections.map((section) => pickText(section, ...keys)).find(Boolean) ?? '';
  return {
    email: pick('email', 'support_email', 'supportEmail'),
    whatsapp: pick('whatsapp', 'support_whatsapp', 'supportWhatsapp'),
    telegram: pick('telegram', 'support_telegram', 'supportTelegram'),
    facebook: pick('facebook', 'support_facebook', 'supportFacebook'),
    instagram: pick('instagram', 'support_instagram', 'supportInstagram'),
  };
}
