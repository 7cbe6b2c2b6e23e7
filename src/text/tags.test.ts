/*
 * Writes tags and reads them back, checking that values survive separators and quotes, and that
 * malformed input gives a usable value instead of an error.
 */
import { expect, test } from 'vitest';
import { readNoticeTag, tagValue, withTagEntry, writeNoticeTag, writeTag } from './tags';

test('any value comes back from a tag', () => {
  const thumb = "https://x.example/a b.png?q=1;media:video&n='محمد'";
  const tag = writeTag({ v2msg: 'm1', media: 'image', legacy: undefined, title: '', thumb });
  // The undefined and empty entries are left out, and the ";" within the address is encoded, as it
  // would otherwise end the entry.
  expect(tag).toMatch(/^v2msg:m1;media:image;thumb:[^;:' ]+$/);
  expect(tagValue(tag, 'thumb')).toBe(thumb);
  expect(tagValue(tag, 'media')).toBe('image');
  expect(tagValue(tag, 'title')).toBe('');
});

test('a value that was never encoded, and half an emoji, are no error', () => {
  expect(tagValue('thumb:100%;x', 'thumb')).toBe('100%');
  // `encodeURIComponent` throws on half a surrogate pair, so U+FFFD replaces it first.
  expect(tagValue(writeTag({ title: 'a\ud83d' }), 'title')).toBe('a\ufffd');
});

test('an entry is replaced, not repeated', () => {
  const bound = withTagEntry('client:c1', 'dm', 7);
  const sent = withTagEntry(bound, 'dmstatus', 'sent');
  expect(withTagEntry(sent, 'dmstatus', 'read')).toBe('client:c1;dm:7;dmstatus:read');
  expect(withTagEntry('', 'dm', 7)).toBe('dm:7');
});

test('a notice names its people, whatever they are called', () => {
  const notice = { sender: "a=b;c'", target: 'علي', event: 'owner_write_lock' };
  expect(readNoticeTag(writeNoticeTag(notice))).toEqual(notice);
  expect(writeNoticeTag({ sender: '' })).toBe('');
  // "junk" has no "=" and "=x" no key, so both are dropped.
  expect(readNoticeTag('notice: alert = 1 ;junk;=x;alert=0;sender=%')).toEqual({
    alert: '0',
    sender: '%',
  });
  expect(readNoticeTag('v2msg:notice:sender=a')).toEqual({});
});
