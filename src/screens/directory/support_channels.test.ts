/*
 * Checks how written contacts become links and in which order the channels are listed. The cases
 * cover surrounding spaces, phone numbers with punctuation or Arabic digits, handles, full web
 * addresses and texts that give no link.
 */
import { expect, test } from 'vitest';
import { supportChannels } from './support_channels';

const NO_CONTACTS = { email: '', whatsapp: '', telegram: '', facebook: '', instagram: '' };

// An undefined link means that the channel is left out. For example, "soon" has no digits to call,
// and "no link" has a space, which a host name can't contain.
test.each([
  ['email', ' help@example.com ', 'mailto:help@example.com'],
  ['whatsapp', '+963 11-222', 'https://wa.me/96311222'],
  ['whatsapp', '+٩٦٣ ١١', 'https://wa.me/96311'],
  ['whatsapp', 'https://example.com/chat', 'https://example.com/chat'],
  ['whatsapp', 'soon', undefined],
  ['telegram', '@kestro', 'https://t.me/kestro'],
  ['telegram', 't.me/kestro', 'https://t.me/kestro'],
  ['telegram', 'https://example.com/t', 'https://example.com/t'],
  ['facebook', 'example.com/kestro', 'https://example.com/kestro'],
  ['instagram', 'http://example.com/k', 'http://example.com/k'],
  ['instagram', 'no link', undefined],
  ['instagram', ' ', undefined],
])('converts the %s contact "%s" to a link, if possible', (name, contact, uri) => {
  expect(supportChannels({ ...NO_CONTACTS, [name]: contact })[0]?.uri).toBe(uri);
});

test('lists the support channels in a fixed order', () => {
  // The keys are in the reverse of the expected order, so the test would fail if the result
  // followed the input.
  const contacts = { instagram: 'i', facebook: 'f', telegram: 't', whatsapp: '1', email: 'e' };
  expect(supportChannels(contacts).map(({ name }) => name)).toEqual([
    'email',
    'whatsapp',
    'telegram',
    'facebook',
    'instagram',
  ]);
});
