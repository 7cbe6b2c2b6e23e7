/*
 * Turns the contacts, which are free text, into links that can be opened. Each contact is trimmed
 * and passed to the converter for its channel, and a contact without a usable link is dropped. The
 * WhatsApp and Telegram converters accept a full web address too and hand it to the general web
 * converter.
 */
import type { SupportContacts } from '../../remote/support_contacts';
import { digitsOnly } from '../../text/digits';

export type ChannelName = keyof SupportContacts;

/** A way to contact support. */
export interface SupportChannel {
  readonly name: ChannelName;
  /** The contact as shown to the user. */
  readonly value: string;
  readonly uri: string;
}

/**
 * The order here is the order on the screen. A new contact field appears only once it has an entry
 * in this list.
 */
const CHANNELS: readonly (readonly [ChannelName, (contact: string) => string | null])[] = [
  ['email', (address) => `mailto:${address}`],
  ['whatsapp', whatsappUri],
  ['telegram', telegramUri],
  ['facebook', webUri],
  ['instagram', webUri],
];

/** The contacts that can be converted to a link. */
export function supportChannels(contacts: SupportContacts): readonly SupportChannel[] {
  return CHANNELS.flatMap(([name, linkTo]) => {
    const value = contacts[name].trim();
    // A blank contact stops here as an empty string, so the converters never see one. Null and an
    // empty string both drop the channel.
    const uri = value && linkTo(value);
    return uri ? [{ name, value, uri }] : [];
  });
}

function whatsappUri(contact: string): string | null {
  if (isWebAddress(contact)) return webUri(contact);
  const digits = digitsOnly(contact);
  return digits && `https://wa.me/${digits}`;
}

function telegramUri(contact: string): string | null {
  return webUri(isWebAddress(contact) ? contact : `t.me/${contact.replace(/^(@|t\.me\/)/, '')}`);
}

function webUri(contact: string): string | null {
  const address = isWebAddress(contact) ? contact : `https://${contact}`;
  return URL.canParse(address) ? address : null;
}

function isWebAddress(contact: string): boolean {
  return /^https?:\/\//.test(contact);
}
